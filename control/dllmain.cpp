#include "control/dllmain.h"

#include <algorithm>
#include <new>

#include "base/program.h"

namespace DLLMAIN1 {

namespace {

template <class T>
void put(T* out, const T& value) {
    if (out)
        *out = value;
}

void copyText(char16_t* out, int size, const WSTRING& text) {
    const auto part = text.view().substr(0, size_t(size) - 1);
    *std::ranges::copy(part, out).out = 0;
}

} // namespace

void KOVACTRL::Initialize(int patternModelCount, KOVA_HOST_CALLBACK callback, void* user) {
    core_.Initialize(GetInstanceHandle(), patternModelCount, callback, user);
}

// --- the robot's state -------------------------------------------------------------------------

bool KOVACTRL::setObjectMode(int object, bool on) {
    int number = 0; // nobody waits for its end
    return core_.SetRobotObjectMode(&number, object, on ? 0 : 1);
}

void KOVACTRL::GetRobotStatus(int* status, int* detail) {
    put(status, reports().status);
    put(detail, reports().statusDetail);
}

void KOVACTRL::GetConnectedHost(char16_t* out) {
    if (out)
        copyText(out, kHostTextSize, core_.connectedHost());
}

int KOVACTRL::GetSemanticValue(int index) {
    const auto& values = reports().values;
    return size_t(index) < values.size() ? values[size_t(index)] : 0;
}

void KOVACTRL::GetSemantic3612State(bool* active, int* a, int* b) {
    put(active, reports().activity.active);
    put(a, reports().activity.a);
    put(b, reports().activity.b);
}

bool KOVACTRL::GetHeadPosition(double* x, double* y) {
    ROBOT_PART_STATE::HeadRange range;
    const bool known = core_.parts().GetHeadRange(&range);
    int pan = 0, tilt = 0;
    core_.parts().GetHeadAngle(&pan, &tilt);
    const auto part = [known](int value, int low, int high) {
        return known && high > low ? std::clamp(2.0 * (value - low) / (high - low) - 1, -1.0, 1.0)
                                   : 0.0;
    };
    put(x, -part(pan, range.panMin, range.panMax));
    put(y, part(tilt, range.tiltMin, range.tiltMax));
    return known;
}

void KOVACTRL::GetHeadAngle(int* pan, int* tilt) {
    int angles[2];
    core_.parts().GetHeadAngle(&angles[0], &angles[1]);
    put(pan, angles[0]);
    put(tilt, angles[1]);
}

bool KOVACTRL::GetHeadRange(int* panMin, int* panMax, int* tiltMin, int* tiltMax) {
    ROBOT_PART_STATE::HeadRange range;
    if (!core_.parts().GetHeadRange(&range))
        return false;
    put(panMin, range.panMin);
    put(panMax, range.panMax);
    put(tiltMin, range.tiltMin);
    put(tiltMax, range.tiltMax);
    return true;
}

int KOVACTRL::GetSwitchStates(char* out) {
    if (out)
        std::ranges::copy(reports().switches, out);
    return int(reports().switches.size());
}

bool KOVACTRL::GetBatteryLevel(double* level) {
    int percent = 0;
    const bool known = core_.GetNotifiedBatteryLevel(&percent);
    put(level, percent * 0.01);
    return known;
}

bool KOVACTRL::Connect(int requestCode, const char16_t* host, const char16_t* user,
                       const char16_t* password, int* error) {
    int code = 0;
    const bool connects = machines().Connect(requestCode, host, user, password, &code);
    put(error, connects ? 0 : code == kLumexNoServer ? 1 : 2);
    return connects;
}

// --- camera ------------------------------------------------------------------------------------

bool KOVACTRL::ImageSetWindowHandle(HWND view, HWND second) {
    view_ = view;
    secondView_ = second;
    return core_.ImageSetWindowHandle(view, second);
}

void KOVACTRL::GetImageWindowHandle(HWND* view, HWND* second) {
    put(view, view_);
    put(second, secondView_);
}

bool KOVACTRL::GetImageFrame(void** data, int* width, int* height) {
    const CameraData& camera = core_.camera();
    put(data, static_cast<void*>(const_cast<uint8_t*>(camera.pixels().GetData())));
    put(width, camera.size().cx);
    put(height, camera.size().cy);
    return true;
}

bool KOVACTRL::GetImageJpeg(void** data, int* size, int* width, int* height) {
    const auto& jpeg = core_.camera().jpeg();
    if (jpeg.empty())
        return false;
    GetImageFrame(nullptr, width, height);
    put(data, static_cast<void*>(const_cast<uint8_t*>(jpeg.data())));
    put(size, int(jpeg.size()));
    return true;
}

const char* KOVACTRL::GetRecognitionImage(int* width, int* height) {
    const CameraData& camera = core_.camera();
    put(width, camera.patternSize().cx);
    put(height, camera.patternSize().cy);
    return camera.pattern().empty() ? nullptr : camera.pattern().data();
}

const char* KOVACTRL::CopyRecognitionImage(char* out, int max) {
    const auto& pattern = core_.camera().pattern();
    if (pattern.empty())
        return nullptr;
    std::copy_n(pattern.data(), std::clamp(max, 0, int(pattern.size())), out);
    return pattern.data();
}

int KOVACTRL::GetMarkEntries(MarkEntry* out, int count) {
    const int copied = std::clamp(count, 0, GetMarkCount());
    std::copy_n(core_.camera().marks().data(), copied, out);
    return copied;
}

// --- sound and movement ------------------------------------------------------------------------

bool KOVACTRL::AudioOutSendData(int channels, const float* const* samples, int count) {
    if (!remote().IsFunctionRunning())
        speaker().SendData(channels, samples, count);
    return true;
}

bool KOVACTRL::SetPostureDefault(int requestCode) {
    constexpr int kPostures[] = {0, 1, 2, 3, 7, 7}; // by status
    const int status = reports().status;
    return SetPosture(requestCode, status < int(std::size(kPostures)) ? kPostures[status] : 2);
}

bool KOVACTRL::MoveHead(int requestCode, double x, double y, int speed) {
    ROBOT_PART_STATE::HeadRange range;
    if (!core_.parts().GetHeadRange(&range))
        return false;
    const auto angle = [](double part, int low, int high) {
        return low + int((high - low) * (std::clamp(part, -1.0, 1.0) + 1) / 2);
    };
    return ChangeHeadAngle(requestCode, angle(-x, range.panMin, range.panMax),
                           angle(y, range.tiltMin, range.tiltMax), speed);
}

// --- pattern cards -----------------------------------------------------------------------------

PatternModel* KOVACTRL::findModel(int index) {
    auto& models = reports().models;
    return size_t(index) < models.size() ? &models[size_t(index)] : nullptr;
}

bool KOVACTRL::VPRTrainModel(int model, int id) {
    constexpr int kPolicy = 1;
    if (!findModel(model) || !core_.VPRTrainModel(model, id, kPolicy))
        return false;
    core_.VPRQueryModel(model);
    return true;
}

bool KOVACTRL::VPRRemoveModel(int model, int id) {
    if (!findModel(model) || !core_.VPRRemoveModel(model, id))
        return false;
    *findModel(model) = {PatternModel::kRemoved, false};
    core_.VPRQueryModel(model);
    return true;
}

bool KOVACTRL::VPRGetImage(int model, int id, char16_t* path) {
    WSTRING found;
    if (!findModel(model) || !core_.VPRGetImage(model, id, &found))
        return false;
    if (path)
        copyText(path, kPathTextSize, found);
    return true;
}

bool KOVACTRL::GetVPRModel(int index, int* id, bool* used) {
    const PatternModel* model = findModel(index);
    if (!model)
        return false;
    put(id, model->id);
    put(used, model->used);
    return true;
}

// --- joints ------------------------------------------------------------------------------------

void KOVACTRL::GetPartArraySizes(int* jointCount, int* angleCount) {
    put(jointCount, int(core_.parts().jointIds().size()));
    put(angleCount, int(core_.parts().jointAngles().size()));
}

bool KOVACTRL::GetPartArrays(int* joints, int jointCount, float* angles, int angleCount) {
    const ROBOT_PART_STATE& parts = core_.parts();
    if (jointCount != int(parts.jointIds().size()) || angleCount != int(parts.jointAngles().size()))
        return false;
    std::ranges::copy(parts.jointIds(), joints);
    std::ranges::copy(parts.jointAngles(), angles);
    return true;
}

} // namespace DLLMAIN1

extern "C" {

KOVACONTROL_DLL1::KOVA_INTERFACE* CreateInstance() {
    return new (std::nothrow) DLLMAIN1::KOVACTRL;
}

bool DeleteInstance(KOVACONTROL_DLL1::KOVA_INTERFACE* instance) {
    auto* own = dynamic_cast<DLLMAIN1::KOVACTRL*>(instance);
    delete own;
    return own != nullptr;
}
}
