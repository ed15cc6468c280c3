#pragma once

#include <memory>

#include "platform/window/drawing/device_context.h"

namespace model3d {
class Texture;
class View;
} // namespace model3d

/// The robot as a figure in a child window. Copies of an object show one view, which goes with the
/// last of them.
///
/// Results: 0, or -1 a file cannot be read, -4 no window, -5 no model, -7 no such joint or part.
/// Angles are degrees. The nose points towards -z and the left side towards +x; the floor reaches 8
/// units each way. Before `Create3D` has succeeded, values are kept and nothing is drawn. Outs may
/// be null.
class CKOVA3D {
public:
    using TextureHandle = std::shared_ptr<const model3d::Texture>;

    CKOVA3D();
    CKOVA3D(const CKOVA3D&) = default;
    CKOVA3D& operator=(const CKOVA3D&) = default;
    virtual ~CKOVA3D();

    /// Makes the child window and loads the model; a null folder is the current one.
    int Create3D(uint32_t modelFlags, const char* dataFolder, HWND parent, const RECT& place,
                 COLORREF background, COLORREF grid);
    /// Model and texts are drawn only while this is set.
    int Show(int show);
    /// Writes nothing.
    void GetVersion(char*);

    // --- joints and colours ---
    int HomePosition();
    /// About x, then y, then z; x lifts the nose.
    int RotateBody(float x, float y, float z, int redraw);
    int GetBodyAngle(float* x, float* y, float* z);
    int RotateJoint(int id, float angle, int redraw);
    /// Unknown ids are skipped.
    int RotateJoint(const int* ids, const float* angles, int count, int redraw);
    int SetColor(int id, COLORREF colour, int redraw);
    /// Also for parts whose colour goes only with an angle.
    int SetColor(int id, COLORREF colour, float angle, int redraw);
    /// 0 for a part that has none.
    COLORREF GetColor(int id);

    // --- walking: the figure stays in the middle, and the floor moves ---
    /// 0 to 7; it sets the height of the track.
    void Set3DPosture(int posture);
    /// `speed` in fiftieths of a unit a second.
    int MoveKOVAAnimation(int moving, float speed);
    /// Degrees a second, to the left; or so many degrees at once.
    int RotateKOVAAnimation(float rate, int atOnce);
    /// Starts the timers of the movement; with repeats below 0 they run until they are stopped.
    int PlayAnimation(int repeats, int, uint32_t delayMs);
    int StopAnimation();
    int ClearTrack(int resetPosition);
    /// 1 shows the track, 0 changes nothing, all else hides it.
    int DrawTrack(int value);

    // --- camera, light and textures; each setter redraws ---
    int MoveCamera(float x, float y);
    /// Below 0: the camera stands before the figure.
    int ZoomCamera(float distance);
    int RotateCamera(float a, float b);
    int GetCameraPos(float* x, float* y, float* distance);
    int GetCameraAngle(float* a, float* b);
    void SetLight(COLORREF first, COLORREF second, COLORREF ambient);
    /// From any thread: the file may lie on a drive that is out of reach. What cannot be read
    /// counts as no texture, and is empty.
    static TextureHandle LoadTexture(const char* path);
    void SetFloorTexture(TextureHandle texture);
    void SetFloorTexture(const char* path);
    /// The library has a floor as 1 and a background as 2.
    void SetFloorTexture(int resource);
    void DeleteFloorTexture();
    void SetBackTexture(TextureHandle texture);
    void SetBackTexture(const char* path);
    void SetBackTexture(int resource);
    void DeleteBackTexture();

    // --- where the figure stands ---
    void SetLocalRotationX(float angle, int redraw);
    void SetLocalRotationY(float angle, int redraw);
    void SetLocalRotationZ(float angle, int redraw);
    void SetLocalRotation(float x, float y, float z, int redraw);
    void SetLocalTransfer(float x, float y, float z, int redraw);
    void GetLocalRotation(float* x, float* y, float* z);
    void GetLocalTransfer(float* x, float* y, float* z);

    // --- further figures, 0 to 9; other numbers are ignored ---
    void ShowCopyModel(int copy, int show, int redraw);
    int IsShowCopyModel(int copy);
    void SetCopyModelRotationX(int copy, float angle, int redraw);
    void SetCopyModelRotationY(int copy, float angle, int redraw);
    void SetCopyModelRotationZ(int copy, float angle, int redraw);
    void SetCopyModelRotation(int copy, float x, float y, float z, int redraw);
    void SetCopyModelTransfer(int copy, float x, float y, float z, int redraw);
    void GetCopyModelRotation(int copy, float* x, float* y, float* z);
    void GetCopyModelTransfer(int copy, float* x, float* y, float* z);

    // --- a text over the picture; changes show with the next one ---
    int IsShowDrawText2D();
    void ShowDrawText2D(int show);
    /// 1 when it was made.
    int CreateDrawText2DSurface(int width, int height);
    void SetDrawText2DString(const char* text);
    void SetDrawText2DFont(HFONT font);
    void SetDrawText2DColor(COLORREF colour);
    void SetDrawText2DBackColor(COLORREF colour);
    void SetDrawText2DBackTransparent(int transparent);
    void SetDrawText2DDrawArea(int x, int y, int width, int height);

    // --- a text in the scene, which faces the camera ---
    int IsShowDrawText3D();
    void ShowDrawText3D(int show);
    int CreateDrawText3DSurface(int width, int height);
    void SetDrawText3DString(const char* text);
    void SetDrawText3DFont(HFONT font);
    void SetDrawText3DColor(COLORREF colour);
    void SetDrawText3DBackColor(COLORREF colour);
    void SetDrawText3DBackTransparent(int transparent);
    void SetDrawText3DBasePoint(float x, float y, float z);
    /// The base point lies x from its left edge and y below its top.
    void SetDrawText3DDrawArea(float x, float y, float width, float height);

private:
    std::shared_ptr<model3d::View> view_;
};
