#pragma once

#include "base/filequeue.h"
#include "ui/graphics/image_store.h"

namespace IMAGEREADCTRL1 {

/// Makes a thumbnail of a picture file, so that only small pictures reach the window and stay.
class IMAGEDATA {
public:
    /// `scale`: the screen's pixels for each one of the box.
    IMAGEDATA(SIZE box, double scale) : box_{int(box.cx * scale), int(box.cy * scale)} {}

    /// No larger than the box, in its own proportions; empty when the file is no picture.
    ui::Image Read(const char16_t* path) const;
    void Cancel() {} // one picture takes no time to speak of

private:
    SIZE box_;
};

/// Thumbnails, made in the background; it is constructed with their box and scale.
using IMAGEREADCTRL = FileQueue<IMAGEDATA>;

} // namespace IMAGEREADCTRL1
