#include "linkserver/media/audio_channel.h"

#include <utility>

#include "linkserver/media/image_channel.h"

namespace {

constexpr int kDropped = 11;
constexpr int kBlock = 10;

} // namespace

int CATPChannel::openMicrophone(const platform::Endpoint& at, uint32_t robot) {
    if (microphone_.isOpen())
        close();
    microphone_.onDatagram = [this, robot](const platform::Endpoint& from, Bytes datagram) {
        if (from.address == robot)
            receive(datagram);
    };
    return openNear(microphone_, at, kLongestDatagram);
}

int CATPChannel::openSpeaker(const platform::Endpoint& at, const platform::Endpoint& robot) {
    if (speaker_.isOpen())
        close();
    robot_ = robot;
    return openNear(speaker_, at, kLongestDatagram);
}

void CATPChannel::close() {
    microphone_.close();
    speaker_.close();
}

bool CATPChannel::send(Bytes sound) {
    if (!speaker_.isOpen())
        return false;
    speaker_.send(robot_, sound); // as lost as any other datagram when it fails
    return true;
}

void CATPChannel::receive(Bytes datagram) {
    if (datagram.empty())
        return;
    if (std::exchange(lastSize_, datagram.size()) != datagram.size())
        steady_ = false;
    if (!steady_) {
        if (waited_ < kDropped) {
            ++waited_;
            block_.clear();
            gathered_ = 0;
            return;
        }
        waited_ = 0;
        steady_ = true;
    }
    block_.insert(block_.end(), datagram.begin(), datagram.end());
    if (++gathered_ < kBlock)
        return;
    gathered_ = 0;
    const auto block = std::exchange(block_, {});
    const auto deliver = onSound; // a client's answer may close this channel
    if (deliver)
        deliver(block);
}
