#include "player/settings/motionselectcombownd.h"

#include "base/program.h"

namespace MOTIONSELECTCOMBOWND1 {
namespace {

enum Icon { kAtRest, kChosen, kIconCount };

} // namespace

XS_MOTIONSELECTCOMBOWND::XS_MOTIONSELECTCOMBOWND() {
    AddCallback(WM_CREATE, &XS_MOTIONSELECTCOMBOWND::Fill);
}

void XS_MOTIONSELECTCOMBOWND::Init(HINSTANCE instance, int table) {
    table_ = table;
    Register(instance, kIconCount);
    AddIcon(GetLanguageModule(), u"ICON_0_MOTIONSELECTCOMBOWND1");
    AddIcon(GetLanguageModule(), u"ICON_1_MOTIONSELECTCOMBOWND1");
}

void XS_MOTIONSELECTCOMBOWND::Fill() {
    const MOTION_TABLE& motions = GetMotionTable(table_);
    for (int line = 0; line < motions.GetOrderCount(); ++line)
        AddItem(motions.GetEntryTitle(motions.GetOrderEntry(line)), kAtRest, kChosen);
    if (motions.GetOrderCount() > 0)
        SetCurSel(0);
}

bool XS_MOTIONSELECTCOMBOWND::SelectMotion(uint32_t id, uint8_t mw, uint8_t inf) {
    const MOTION_TABLE& motions = GetMotionTable(table_);
    const int line = motions.GetEntryOrderIndex(motions.FindMotion(id, mw, inf));
    if (line != -1)
        SetCurSel(line);
    return line != -1;
}

bool XS_MOTIONSELECTCOMBOWND::GetSelectedMotion(int* table, int* slot) const {
    *table = table_;
    *slot = GetMotionTable(table_).GetOrderEntry(GetCurSel());
    return *slot != -1;
}

} // namespace MOTIONSELECTCOMBOWND1
