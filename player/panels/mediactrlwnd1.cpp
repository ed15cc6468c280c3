#include "player/panels/mediactrlwnd1.h"

#include "base/record.h"

namespace MEDIACTRLWND1 {
namespace {
constexpr int kPanelId = 100;
constexpr uint32_t kStateVersion = 1;
} // namespace

void XS_MEDIACTRLWND::Register(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner) {
    panel_.Setup(instance, services.database, services.robot, services.stream, owner);
    RegisterClass(instance, u"MediaCtrlWnd1");
}

void XS_MEDIACTRLWND::onCreate() {
    panel_.Create(0, kShownChild, 0, 0, this, kPanelId);
}

bool XS_MEDIACTRLWND::SaveState(FILEWRITER& writer) const {
    return writeFields(writer, kStateVersion) && panel_.SaveState(writer);
}

bool XS_MEDIACTRLWND::LoadState(FILEREADER& reader) {
    uint32_t version = 0;
    return readFields(reader, version) && version == kStateVersion && panel_.LoadState(reader);
}

PlaySelection XS_MEDIACTRLWND::GetPlaySelection() {
    PlaySelection chosen;
    panel_.GetSelection(&chosen.item, &chosen.firstBoundary, &chosen.secondBoundary,
                        &chosen.isSingle);
    return chosen;
}

} // namespace MEDIACTRLWND1
