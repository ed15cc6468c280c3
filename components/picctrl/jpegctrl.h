#pragma once
// The JPEG codec that `picctrl` hands out. Pixels are red, green, blue, top row first, without
// padding. Usable from several threads at once.

namespace JPEGCTRL1 {

class JpegCtrl {
public:
    /// Each out may be null.
    virtual bool GetSize(const void* jpeg, int length, int* width, int* height) = 0;
    /// False for a grey picture, or one of another size; the pixels may then be partly written.
    virtual bool Decode(const void* jpeg, int length, void* pixels, int width, int height) = 0;
    /// False when the picture does not fit into `capacity` bytes.
    virtual bool Encode(const void* pixels, int width, int height, void* jpeg, int capacity,
                        int* size, int quality) = 0;

protected:
    ~JpegCtrl() = default;
};

} // namespace JPEGCTRL1

extern "C" {
JPEGCTRL1::JpegCtrl* CreateInstance();
void DeleteInstance(JPEGCTRL1::JpegCtrl* instance);
}
