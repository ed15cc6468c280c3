#pragma once
// The robot's microphone and speaker: plain samples in datagrams, whose format only client and
// robot know.

#include <array>
#include <functional>

#include "platform/net/socket.h"
#include "protocol/wire/robot_protocol.h"

class CATPChannel {
public:
    static constexpr size_t kLongestDatagram = 2048;

    /// Ten datagrams that belong together.
    std::function<void(Bytes block)> onSound;

    /// Opening one side again closes both first.
    int openMicrophone(const platform::Endpoint& at, uint32_t robot);
    int openSpeaker(const platform::Endpoint& at, const platform::Endpoint& robot);
    void close();
    uint16_t microphonePort() const { return microphone_.port(); }
    bool isMicrophoneOpen() const { return microphone_.isOpen(); }
    bool isSpeakerOpen() const { return speaker_.isOpen(); }

    /// One datagram to the speaker. False when it is not open.
    bool send(Bytes sound);

    /// One datagram from the microphone, any bytes.
    void receive(Bytes datagram);

private:
    platform::UdpSocket microphone_, speaker_;
    platform::Endpoint robot_;

    // The stream counts as steady after twelve datagrams of one size.
    size_t lastSize_ = 0;
    bool steady_ = false;
    int waited_ = 0;
    int gathered_ = 0; ///< datagrams in the block
    std::vector<uint8_t> block_;
};
