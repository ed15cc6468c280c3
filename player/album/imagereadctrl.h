#pragma once

#include "base/filequeue.h"
#include "ui/graphics/image_store.h"

namespace IMAGEREADCTRL1 {

/// Makes a thumbnail of a picture file, so that only small pictures reach the window and stay.
class IMAGEDATA {
public:
    explicit IMAGEDATA(SIZE box) : box_(box) {}

    /// No larger than the box, in its own proportions; empty when the file is no picture.
    ui::Image Read(const char16_t* path) const;
    void Cancel() {} // one picture takes no time to speak of

private:
    SIZE box_;
};

/// Thumbnails, made in the background; it is constructed with their box.
using IMAGEREADCTRL = FILE_QUEUE<IMAGEDATA>;

} // namespace IMAGEREADCTRL1
