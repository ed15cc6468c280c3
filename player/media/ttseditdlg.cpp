#include "player/media/ttseditdlg.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "player/paths/limits.h"

namespace TTSEDITDLG1 {
namespace {
constexpr int kTextNoText = 165001;
constexpr int kSpeechId = 5534;
} // namespace

XS_TTSEDITDLG::XS_TTSEDITDLG() : MediaDialog(u"IDD_TTSEDITDLG1") {
    AddCommandCallback(kTextId, EN_CHANGE, &XS_TTSEDITDLG::updateButtons);
    AddCommandCallback(kListenId, BN_CLICKED, &XS_TTSEDITDLG::onListen);
}

void XS_TTSEDITDLG::Init(const char16_t* text, const char16_t* preset, StreamHandle& stream) {
    stream->GetVoicePresets(&presets_);
    stream_ = stream;
    text_ = text;
    preset_ = preset;
}

void XS_TTSEDITDLG::GetResult(WSTRING* text, WSTRING* preset) const {
    *text = text_;
    *preset = preset_;
}

void XS_TTSEDITDLG::onInit() {
    offerText(kTextId, text_);
    SendDlgItemMessage(GetHwnd(), kTextId, EM_LIMITBYTES, GetMaxSpeechTextLength(), 0);
    for (const VOICE_PRESET& preset : presets_)
        AddComboString(kVoiceId, preset.name);
    const int own = presets_.Find(preset_);
    SetComboSel(kVoiceId, own != -1 ? own : presets_.Find(presets_.GetDefaultName()));
    updateButtons();
}

void XS_TTSEDITDLG::updateButtons() {
    EnableItem(IDOK, hasText(kTextId));
    EnableItem(kListenId, hasText(kTextId));
}

void XS_TTSEDITDLG::readControls() {
    text_ = GetItemText(kTextId);
    if (!presets_.Get(GetComboSel(kVoiceId), &preset_, nullptr))
        preset_ = presets_.GetDefaultName();
}

void XS_TTSEDITDLG::onListen() {
    readControls();
    if (!text_.IsEmpty())
        stream_->SpeakText(kSpeechId, preset_, text_);
}

void XS_TTSEDITDLG::onOk() {
    readControls();
    if (requireText(kTextId, kTextNoText))
        accept();
}

} // namespace TTSEDITDLG1
