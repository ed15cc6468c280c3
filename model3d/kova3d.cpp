#include "model3d/kova3d.h"

#include "model3d/texture.h"
#include "model3d/view.h"
#include "platform/core/clock.h"
#include "platform/text/unicode.h"

using namespace model3d;

namespace {

constexpr uint8_t kColoured = JointRecord::Coloured | JointRecord::AlsoColoured;

void split(Vector value, float* x, float* y, float* z) {
    for (const auto& [out, part] : {std::pair{x, value.x}, {y, value.y}, {z, value.z}})
        if (out)
            *out = float(part);
}

/// Within -180 to 180, where half a turn keeps its sign.
void setAngle(double& kept, float angle) {
    if (!std::isfinite(angle))
        return;
    kept = std::remainder(angle, 360.0);
    if (std::abs(kept) == 180)
        kept = std::copysign(kept, angle);
}

Instance* copyOf(View& view, int copy) {
    return size_t(copy) < Scene::kCopies ? &view.scene.copies[size_t(copy)] : nullptr;
}

Result paint(Scene& scene, int id, uint8_t flags, COLORREF colour) {
    if (!scene.figure)
        return kNoModel;
    Material* material = scene.figure->materialOf(id, flags);
    if (!material)
        return kNoSuchPart;
    material->diffuse = material->emissive = colourOf(colour);
    return kOk;
}

} // namespace

CKOVA3D::CKOVA3D() : view_(std::make_shared<View>()) {}

CKOVA3D::~CKOVA3D() = default;

int CKOVA3D::Create3D(uint32_t modelFlags, const char* dataFolder, HWND parent, const RECT& place,
                      COLORREF background, COLORREF grid) {
    view_->modelFlags = modelFlags;
    view_->scene.background = background;
    view_->scene.gridColour = grid;
    return view_->create(dataFolder, parent, place);
}

int CKOVA3D::Show(int show) {
    view_->scene.original.isShown = show;
    view_->redraw();
    return kOk;
}

void CKOVA3D::GetVersion(char*) {}

// --- joints and colours -------------------------------------------------------------------------

int CKOVA3D::HomePosition() {
    if (!view_->scene.figure)
        return kNoModel;
    view_->scene.figure->goHome();
    view_->scene.original.rotation = view_->scene.original.offset = {};
    view_->redraw();
    return kOk;
}

int CKOVA3D::RotateBody(float x, float y, float z, int redraw) {
    view_->redraw(redraw);
    return view_->scene.figure ? view_->scene.figure->turnBody({x, y, z}) : kNoSuchPart;
}

int CKOVA3D::GetBodyAngle(float* x, float* y, float* z) {
    split(view_->scene.figure ? view_->scene.figure->bodyAngles() : Vector{}, x, y, z);
    return kOk;
}

int CKOVA3D::RotateJoint(int id, float angle, int redraw) {
    view_->redraw(redraw);
    return view_->scene.figure ? view_->scene.figure->turnJoint(id, angle) : kNoSuchPart;
}

int CKOVA3D::RotateJoint(const int* ids, const float* angles, int count, int redraw) {
    if (!view_->scene.figure)
        return kNoModel;
    for (int i = 0; i < count; ++i)
        view_->scene.figure->turnJoint(ids[i], angles[i]);
    view_->redraw(redraw);
    return kOk;
}

int CKOVA3D::SetColor(int id, COLORREF colour, int redraw) {
    view_->redraw(redraw);
    return paint(view_->scene, id, kColoured, colour);
}

int CKOVA3D::SetColor(int id, COLORREF colour, float angle, int redraw) {
    const Result result =
        paint(view_->scene, id, kColoured | JointRecord::ColouredWithAngle, colour);
    return result == kOk ? RotateJoint(id, angle, redraw) : result;
}

COLORREF CKOVA3D::GetColor(int id) {
    auto& figure = view_->scene.figure;
    const Material* material =
        figure ? figure->materialOf(id, kColoured | JointRecord::ColouredWithAngle) : nullptr;
    return material ? colorRefOf(material->diffuse) : 0;
}

// --- walking ------------------------------------------------------------------------------------

void CKOVA3D::Set3DPosture(int posture) {
    constexpr double kHeights[2][8] = {{0, -0.09, 0, -0.04, 0, -0.09, -0.09, -0.09},
                                       {0.14, 0.05, 0.14, 0.1, 0.14, 0.05, 0.05, 0.05}};
    if (size_t(posture) >= std::size(kHeights[0]) || !view_->scene.figure)
        return;
    view_->scene.bodyHeight = kHeights[view_->modelFlags == 1][posture];
    view_->scene.movement.lastTick = GetTickCount();
}

int CKOVA3D::MoveKOVAAnimation(int moving, float speed) {
    view_->scene.movement.walk(moving, speed);
    return kOk;
}

int CKOVA3D::RotateKOVAAnimation(float rate, int atOnce) {
    if (atOnce)
        view_->scene.movement.turnAtOnce(rate);
    else
        view_->scene.movement.turn(rate);
    view_->redraw(atOnce);
    return kOk;
}

int CKOVA3D::PlayAnimation(int repeats, int, uint32_t delayMs) {
    view_->play(repeats, delayMs);
    return kOk;
}

int CKOVA3D::StopAnimation() {
    view_->stop();
    return view_->scene.figure ? kOk : kNoModel;
}

int CKOVA3D::ClearTrack(int resetPosition) {
    Movement& movement = view_->scene.movement;
    movement.track.clear();
    if (resetPosition == 1) {
        movement.place = {};
        movement.heading = 0;
        movement.lastTick = GetTickCount();
    }
    view_->redraw();
    return kOk;
}

int CKOVA3D::DrawTrack(int value) {
    if (value != 0)
        view_->scene.showsTrack = value == 1;
    return kOk;
}

// --- camera, light and textures -----------------------------------------------------------------

int CKOVA3D::MoveCamera(float x, float y) {
    view_->scene.camera.panX = x;
    view_->scene.camera.panY = y;
    view_->redraw();
    return kOk;
}

int CKOVA3D::ZoomCamera(float distance) {
    view_->scene.camera.distance = distance;
    view_->redraw();
    return kOk;
}

int CKOVA3D::RotateCamera(float a, float b) {
    view_->scene.camera.angleA = a;
    view_->scene.camera.angleB = b;
    view_->redraw();
    return kOk;
}

int CKOVA3D::GetCameraPos(float* x, float* y, float* distance) {
    const Camera& camera = view_->scene.camera;
    split({camera.panX, camera.panY, camera.distance}, x, y, distance);
    return kOk;
}

int CKOVA3D::GetCameraAngle(float* a, float* b) {
    split({view_->scene.camera.angleA, view_->scene.camera.angleB}, a, b, nullptr);
    return kOk;
}

void CKOVA3D::SetLight(COLORREF first, COLORREF second, COLORREF ambient) {
    view_->scene.lights = {first, second, ambient};
    view_->redraw();
}

CKOVA3D::TextureHandle CKOVA3D::LoadTexture(const char* path) {
    return path ? Texture::load(path) : nullptr;
}

void CKOVA3D::SetFloorTexture(TextureHandle texture) {
    view_->scene.floorTexture = std::move(texture);
    view_->redraw();
}

void CKOVA3D::SetFloorTexture(const char* path) {
    SetFloorTexture(LoadTexture(path));
}

void CKOVA3D::SetFloorTexture(int resource) {
    SetFloorTexture(TextureHandle(Texture::fromResource(resource)));
}

void CKOVA3D::DeleteFloorTexture() {
    SetFloorTexture(TextureHandle());
}

void CKOVA3D::SetBackTexture(TextureHandle texture) {
    view_->scene.backTexture = std::move(texture);
    view_->redraw();
}

void CKOVA3D::SetBackTexture(const char* path) {
    SetBackTexture(LoadTexture(path));
}

void CKOVA3D::SetBackTexture(int resource) {
    SetBackTexture(TextureHandle(Texture::fromResource(resource)));
}

void CKOVA3D::DeleteBackTexture() {
    SetBackTexture(TextureHandle());
}

// --- where the figure stands --------------------------------------------------------------------

void CKOVA3D::SetLocalRotationX(float angle, int redraw) {
    setAngle(view_->scene.original.rotation.x, angle);
    view_->redraw(redraw);
}

void CKOVA3D::SetLocalRotationY(float angle, int redraw) {
    setAngle(view_->scene.original.rotation.y, angle);
    view_->redraw(redraw);
}

void CKOVA3D::SetLocalRotationZ(float angle, int redraw) {
    setAngle(view_->scene.original.rotation.z, angle);
    view_->redraw(redraw);
}

void CKOVA3D::SetLocalRotation(float x, float y, float z, int redraw) {
    SetLocalRotationX(x, false);
    SetLocalRotationY(y, false);
    SetLocalRotationZ(z, redraw);
}

void CKOVA3D::SetLocalTransfer(float x, float y, float z, int redraw) {
    view_->scene.original.offset = {x, y, z};
    view_->redraw(redraw);
}

void CKOVA3D::GetLocalRotation(float* x, float* y, float* z) {
    split(view_->scene.original.rotation, x, y, z);
}

void CKOVA3D::GetLocalTransfer(float* x, float* y, float* z) {
    split(view_->scene.original.offset, x, y, z);
}

// --- further figures ----------------------------------------------------------------------------

void CKOVA3D::ShowCopyModel(int copy, int show, int redraw) {
    if (Instance* instance = copyOf(*view_, copy))
        instance->isShown = show;
    view_->redraw(redraw);
}

int CKOVA3D::IsShowCopyModel(int copy) {
    const Instance* instance = copyOf(*view_, copy);
    return instance && instance->isShown;
}

void CKOVA3D::SetCopyModelRotationX(int copy, float angle, int redraw) {
    if (Instance* instance = copyOf(*view_, copy))
        setAngle(instance->rotation.x, angle);
    view_->redraw(redraw);
}

void CKOVA3D::SetCopyModelRotationY(int copy, float angle, int redraw) {
    if (Instance* instance = copyOf(*view_, copy))
        setAngle(instance->rotation.y, angle);
    view_->redraw(redraw);
}

void CKOVA3D::SetCopyModelRotationZ(int copy, float angle, int redraw) {
    if (Instance* instance = copyOf(*view_, copy))
        setAngle(instance->rotation.z, angle);
    view_->redraw(redraw);
}

void CKOVA3D::SetCopyModelRotation(int copy, float x, float y, float z, int redraw) {
    SetCopyModelRotationX(copy, x, false);
    SetCopyModelRotationY(copy, y, false);
    SetCopyModelRotationZ(copy, z, redraw);
}

void CKOVA3D::SetCopyModelTransfer(int copy, float x, float y, float z, int redraw) {
    if (Instance* instance = copyOf(*view_, copy))
        instance->offset = {x, y, z};
    view_->redraw(redraw);
}

void CKOVA3D::GetCopyModelRotation(int copy, float* x, float* y, float* z) {
    if (Instance* instance = copyOf(*view_, copy))
        split(instance->rotation, x, y, z);
}

void CKOVA3D::GetCopyModelTransfer(int copy, float* x, float* y, float* z) {
    if (Instance* instance = copyOf(*view_, copy))
        split(instance->offset, x, y, z);
}

// --- a text over the picture --------------------------------------------------------------------

int CKOVA3D::IsShowDrawText2D() {
    return view_->scene.flatText.isShown;
}

void CKOVA3D::ShowDrawText2D(int show) {
    view_->scene.flatText.isShown = show;
}

int CKOVA3D::CreateDrawText2DSurface(int width, int height) {
    return view_->IsCreated() && view_->scene.flatText.setSize(width, height);
}

void CKOVA3D::SetDrawText2DString(const char* text) {
    view_->scene.flatText.text = platform::toWide(text ? text : "");
}

void CKOVA3D::SetDrawText2DFont(HFONT font) {
    if (font)
        view_->scene.flatText.font = font;
}

void CKOVA3D::SetDrawText2DColor(COLORREF colour) {
    view_->scene.flatText.colour = colour;
}

void CKOVA3D::SetDrawText2DBackColor(COLORREF colour) {
    view_->scene.flatText.backColour = colour;
}

void CKOVA3D::SetDrawText2DBackTransparent(int transparent) {
    view_->scene.flatText.isBackTransparent = transparent;
}

void CKOVA3D::SetDrawText2DDrawArea(int x, int y, int width, int height) {
    view_->scene.flatText.setArea({double(x), double(y), double(width), double(height)});
}

// --- a text in the scene ------------------------------------------------------------------------

int CKOVA3D::IsShowDrawText3D() {
    return view_->scene.sceneText.isShown;
}

void CKOVA3D::ShowDrawText3D(int show) {
    view_->scene.sceneText.isShown = show;
}

int CKOVA3D::CreateDrawText3DSurface(int width, int height) {
    return view_->IsCreated() && view_->scene.sceneText.setSize(width, height);
}

void CKOVA3D::SetDrawText3DString(const char* text) {
    view_->scene.sceneText.text = platform::toWide(text ? text : "");
}

void CKOVA3D::SetDrawText3DFont(HFONT font) {
    if (font)
        view_->scene.sceneText.font = font;
}

void CKOVA3D::SetDrawText3DColor(COLORREF colour) {
    view_->scene.sceneText.colour = colour;
}

void CKOVA3D::SetDrawText3DBackColor(COLORREF colour) {
    view_->scene.sceneText.backColour = colour;
}

void CKOVA3D::SetDrawText3DBackTransparent(int transparent) {
    view_->scene.sceneText.isBackTransparent = transparent;
}

void CKOVA3D::SetDrawText3DBasePoint(float x, float y, float z) {
    view_->scene.sceneTextPlace = {x, y, z};
}

void CKOVA3D::SetDrawText3DDrawArea(float x, float y, float width, float height) {
    view_->scene.sceneText.setArea({x, y, width, height});
}
