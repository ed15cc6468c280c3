#pragma once

#include "player/play/ttstrans.h"

namespace READTRANS2 {

/// One sentence for each calendar entry that still comes today or comes tomorrow, by their times;
/// else one that says that there is none.
STRINGLIST BuildReadList(const DATACTRL2::XS_DATACTRL& database);

/// Reads those sentences aloud.
class READ_TRANS final : public PLAYCTRLTRANSUNIT1::BASE_TRANS {
public:
    void Init(const PlayServices& services);

    /// While it reads, the sentence is finished first.
    void Start() { post(EV_START); }
    void Step();
    WSTRING GetTitle() const { return speech_.GetTitle(); }

private:
    void OnStart() override;
    void OnRestart() override { OnStart(); }
    void OnStep() override;
    void OnStop() override { speech_.Stop(); }

    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    TTSTRANS2::TTS_TRANS speech_;
    STRINGLIST sentences_;
    size_t next_ = 0;
};

} // namespace READTRANS2
