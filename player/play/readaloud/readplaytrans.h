#pragma once

#include "player/play/readaloud/readtrans.h"
#include "player/play/sequencetrans.h"

namespace READPLAYTRANS2 {

/// Reads out the plans, or plays an item in their place. A start while it runs begins anew.
class READPLAY_TRANS final : public PLAYCTRLTRANSUNIT1::BASE_TRANS {
public:
    void Init(const PlayServices& services);

    void Start() { StartItem(kNoItem); }
    void StartItem(int item);
    void Step();
    WSTRING GetTitle() const { return read_.IsIdle() ? sequence_.GetTitle() : read_.GetTitle(); }

private:
    void OnStart() override;
    void OnStep() override { postIf(read_.IsIdle() && sequence_.IsIdle(), EV_FINISHED); }
    void OnStop() override;

    READTRANS2::READ_TRANS read_;
    SEQUENCETRANS2::SEQENCE_TRANS sequence_;
    int item_ = kNoItem;
};

} // namespace READPLAYTRANS2
