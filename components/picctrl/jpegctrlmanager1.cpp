#include "components/picctrl/jpegctrlmanager1.h"

#include "base/dll.h"
#include "base/lock.h"
#include "components/picctrl/jpegctrl.h"

#include <memory>
#include <mutex>

namespace JPEGCTRLMANAGER1 {

using JPEGCTRL1::JpegCtrl;

class DLLCONTROL : public XS_DLL_dllcontrol1 {
public:
    bool LoadAndBind(const char16_t* path) {
        if (!Load(path))
            return false;
        create_ = GetProc<decltype(create_)>(u"CreateInstance");
        delete_ = GetProc<decltype(delete_)>(u"DeleteInstance");
        if (create_ && delete_)
            return true;
        Unload();
        return false;
    }
    JpegCtrl* CreateCodec() { return create_(); }
    void DeleteCodec(JpegCtrl* codec) { delete_(codec); }

private:
    JpegCtrl* (*create_)() = nullptr;
    void (*delete_)(JpegCtrl*) = nullptr;
};

namespace {

DLLCONTROL component;
XS_CRITICALSECTION_criticalsection1 JPEG_LOCK; // loading alone: the codec takes several callers

struct DeleteCodec {
    void operator()(JpegCtrl* codec) const { component.DeleteCodec(codec); }
};

/// Null when there is no component.
std::unique_ptr<JpegCtrl, DeleteCodec> codec() {
    const std::scoped_lock lock(JPEG_LOCK);
    if (!component.IsLoaded() && !component.LoadAndBind(u"picctrl.dll"))
        return nullptr;
    return std::unique_ptr<JpegCtrl, DeleteCodec>(component.CreateCodec());
}

} // namespace
} // namespace JPEGCTRLMANAGER1

using JPEGCTRLMANAGER1::codec;

bool ReadJpegSize(const void* jpeg, int length, SIZE* out) {
    const auto coder = codec();
    return coder && coder->GetSize(jpeg, length, &out->cx, &out->cy);
}

bool DecodeJpegBuffer(const void* jpeg, int length, MEMBUF* out, SIZE* outSize, int longestSide) {
    if (!out)
        return false;
    const auto coder = codec();
    SIZE size;
    if (!coder || !coder->GetSize(jpeg, length, &size.cx, &size.cy) || size.cx > longestSide ||
        size.cy > longestSide)
        return false;
    const size_t bytes = size_t(size.cx) * size_t(size.cy) * 3;
    if (out->GetSize() != bytes)
        out->Allocate(bytes);
    if (!coder->Decode(jpeg, length, out->GetData(), size.cx, size.cy))
        return false;
    if (outSize)
        *outSize = size;
    return true;
}

bool EncodeJpegBuffer(MEMBUF* out, const void* pixels, int width, int height, int quality) {
    constexpr size_t kHeaders = 1000;
    const auto coder = codec();
    if (!coder || width < 1 || height < 1)
        return false;
    MEMBUF jpeg(size_t(width) * size_t(height) * 3 + kHeaders);
    int size = 0;
    if (!coder->Encode(pixels, width, height, jpeg.GetData(), int(jpeg.GetSize()), &size, quality))
        return false;
    if (out) {
        out->Free();
        out->Append(jpeg.GetData(), size_t(size));
    }
    return true;
}
