#pragma once

#include "player/motions/motion_table.h"
#include "ui/controls/basiccontrols.h"

namespace MOTIONSELECTCOMBOWND1 {

/// A drop-down list of the motions of one table. The first is chosen when it is made.
class XS_MOTIONSELECTCOMBOWND : public COMBOWND2::XS_COMBOWND {
public:
    XS_MOTIONSELECTCOMBOWND();

    /// Before `Create`.
    void Init(HINSTANCE instance, int table);
    /// False, with the choice unchanged, for a motion that the table does not have.
    bool SelectMotion(uint32_t id, uint8_t mw, uint8_t inf);
    /// False when none is chosen.
    bool GetSelectedMotion(int* table, int* slot) const;

private:
    void Fill();

    int table_ = kMotionTableTts;
};

} // namespace MOTIONSELECTCOMBOWND1
