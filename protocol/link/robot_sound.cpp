#include "protocol/link/robot_sound.h"

#include <algorithm>

#include "audio/pcm/wavefilereader.h"

namespace lumex {

std::optional<RobotSound> readRobotSound(const std::string& path) {
    WAVEFILEREADER file;
    int channels = 0, rate = 0, bits = 0;
    if (!file.Open(WSTRING::ConstructFromAnsi(path.c_str())))
        return {};
    file.GetFormat(&channels, &rate, &bits);
    const bool wide = rate == 16000 && bits == 16;
    if (channels != 1 || (!wide && !(rate == 8000 && bits == 8)))
        return {};
    RobotSound sound{wide ? 3 : 15, {}};
    if (!file.ReadRaw(int(std::min<int64_t>(file.GetFrameCount(), INT32_MAX)), sound.samples))
        return {};
    return sound;
}

} // namespace lumex
