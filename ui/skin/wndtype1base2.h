#pragma once
// Windows that show an off-screen surface: plain ones, those in the shape of a picture, and the one
// top-level window of the program.

#include "base/handle.h"
#include "ui/core/wndctrl1.h"
#include "ui/graphics/graphtext1.h"

/// A window with a surface of its client size. What is on the surface is the owner's affair;
/// painting only shows it.
class XS_VIDEOWND_wndtype1base2 : public XS_WNDCTRL_wndctrl1 {
public:
    XS_VIDEOWND_wndtype1base2();

    /// Copies the surface to a device context.
    virtual void Draw(HDC target);
    /// Shows the surface within a region.
    virtual void RedrawClipped(const REGIONOBJ& region);
    /// Shows all of it when the window is visible; also outside a paint message.
    virtual void Redraw();

    XS_VIDEO_video3& GetSurface() { return *surface_; }

protected:
    /// Whether the parent shows through where the surface is transparent.
    void setSurfaceKind(XS_VIDEO_video3::Kind kind);

private:
    void fitSurface();
    void onPaint();
    void onErase() { SetResult(1); } // nothing to erase: the surface covers all

    HANDLE_handle2<XS_VIDEO_video3> surface_;
    XS_VIDEO_video3::Kind kind_ = XS_VIDEO_video3::Kind::Opaque;
};
using XS_VIDEOWND_wndtype1base1 = XS_VIDEOWND_wndtype1base2;

/// A window that takes its size, and if wanted its shape, from a picture.
class XS_IMAGEBASE_wndtype1base2 : public XS_VIDEOWND_wndtype1base2 {
public:
    XS_IMAGEBASE_wndtype1base2();

    using XS_VIDEOWND_wndtype1base2::Create;
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                int controlId);
    bool CreateWnd(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                   int controlId) {
        return Create(exStyle, style, x, y, parent, controlId);
    }

    /// Size and shape of the window stay.
    void SetImageOnly(IMAGEREF image);
    /// The window takes the size of the picture, and its shape when asked for.
    void SetImageWithRegion(IMAGEREF image, bool useRegion);
    IMAGEREF GetImage() const { return image_.ref(); }
    /// The picture, at the top left corner of the surface.
    void DrawBackground();

protected:
    bool createWithPicture(uint32_t exStyle, const char16_t* title, uint32_t style, int x, int y,
                           const WndParent& parent, int controlId);

private:
    void applyShape();

    ui::Image image_;
    bool useRegion_ = false;
};

/// The main window of the program, as others know it.
class XS_WNDMAIN_wndmain1 {
public:
    /// 0 before it exists and after it is destroyed.
    static HWND GetMainWindowHandle() { return mainWindow_; }

protected:
    static inline HWND mainWindow_ = 0;
};

/// The one top-level window. Dragging its picture, outside all children, moves it.
class XS_MAINVIDEOWND_wndtype1base2 : public XS_IMAGEBASE_wndtype1base2,
                                      public XS_WNDMAIN_wndmain1 {
public:
    XS_MAINVIDEOWND_wndtype1base2();

    /// In the middle of the screen.
    bool CreateMain(uint32_t exStyle, const char16_t* title, uint32_t style);

private:
    void onCreate() { mainWindow_ = GetHwnd(); }
    void onDestroy() { mainWindow_ = 0; }
    void beginMove();
    void move();
    void endMove();

    bool isMoving_ = false;
    POINT grip_; ///< from the window's corner to the pointer
};

class XS_MAINSKINWND_wndtype1base2 : public XS_MAINVIDEOWND_wndtype1base2 {
public:
    void SetSkinImage(IMAGEREF image) { SetImageWithRegion(image, true); }
};
