#pragma once

#include "player/play/base_trans.h"
#include "player/play/filetrans.h"

namespace FILELISTTRANS2 {

/// Plays files that are not in the library, one after the other.
class FILELIST_TRANS final : public PLAYCTRLTRANSUNIT1::BASE_TRANS {
public:
    void Init(const PlayServices& services, FILETRANS2::INTERFACECTRL* owner) {
        file_.Init(services, owner);
    }

    void Play(const STRINGLIST& paths);
    void Step();
    // Neither leaves the list, also while it repeats.
    void Next() { post(EV_NEXT); }
    void Previous() { post(EV_PREVIOUS); }
    void SetLoop(bool on) { loops_ = on; }
    WSTRING GetTitle() const;

private:
    void OnStart() override { playAt(0); }
    void OnStep() override;
    void OnStop() override { file_.Stop(); }
    void OnNext() override { skipTo(current_ + 1); }
    void OnPrevious() override { skipTo(current_ - 1); }

    bool has(int index) const { return index >= 0 && index < int(paths_.size()); }
    void playAt(int index);
    void skipTo(int index);

    FILETRANS2::FILE_TRANS file_;
    STRINGLIST paths_;
    int current_ = -1;
    bool loops_ = false;
};

} // namespace FILELISTTRANS2
