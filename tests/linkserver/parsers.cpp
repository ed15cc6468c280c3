#include "tests/linkserver/parsers.h"

#include <memory>

#include "linkserver/main_frame.h"

namespace {

// Events that touch their bytes and keep nothing.
struct Listener : CSessionSocket::Events,
                  CCommandSocket::Events,
                  CMessageSocket::Events,
                  CSemanticsInSocket::Events,
                  CSensorSocket::Events,
                  CMMFTPClient::Events {
    uint64_t sum = 0;
    bool ended = false;

    void OnConnected(int) override {}
    void OnOwnerInfoRequest(int error) override { ended |= error != 0; }
    void OnLoginResult(int code) override { ended |= code != 0; }
    void OnServiceStatus(int error, int) override { ended |= error != 0; }
    void OnServiceOpenResult(int error, int) override { ended |= error != 0; }
    void OnKeepAlive(uint32_t value) override { sum += value; }
    void OnProductInfo(const uint8_t info[16], const uint8_t mac[17]) override {
        sum += info[15] + mac[16];
    }
    void OnSessionLost() override { ended = true; }
    void OnCommandDropped(uint32_t) override {}
    void OnCommandSocketLost() override { ended = true; }
    void OnMessage(const MESSAGE_RECORD& record) override { sum += record.words[3]; }
    void OnMessageSocketLost() override { ended = true; }
    void OnSemantics(const SEMANTICS_RECORD& record) override { sum += record.further3; }
    void OnSemanticsSocketLost() override { ended = true; }
    void OnSensorReport(uint32_t, const std::vector<uint32_t>& ids) override {
        for (const uint32_t id : ids)
            sum += id;
    }
    void OnSensorData(const std::vector<SENSOR_DATA_RECORD>& records) override {
        for (const auto& record : records)
            sum += record.value;
    }
    void OnStructure(const std::vector<int>& words) override { sum += words.size(); }
    void OnSensorError(int) override { ended = true; }
    void OnSensorSocketClosed() override { ended = true; }
    void OnUploadGreeting() override {}
    void OnUploadLoggedIn() override {}
    void OnTransferResult(int code) override { ended |= code != 0; }
    void OnProgress(int) override {}
    void OnUploadGoodbye() override { ended = true; }
    void OnUploadLost() override { ended = true; }
};

/// As a socket does it: all that is left, until nothing more is used.
void feed(RobotChannel& channel, const Listener& listener, Bytes bytes) {
    while (!bytes.empty() && !listener.ended) {
        const size_t used = channel.receive(bytes);
        if (used == 0)
            return;
        bytes = bytes.subspan(std::min(used, bytes.size()));
    }
}

template <class Channel, class... Arguments>
void readChannel(Bytes bytes, Arguments&&... arguments) {
    Listener listener;
    const auto channel = std::make_shared<Channel>(listener, std::forward<Arguments>(arguments)...);
    feed(*channel, listener, bytes);
}

/// Each datagram has its length in front.
template <class Read>
void eachDatagram(Bytes bytes, Read read) {
    ByteReader in(bytes);
    while (in.left() >= 2) {
        const size_t size = in.u16();
        read(in.bytes(std::min(size, in.left())));
    }
}

void readRequests(Bytes bytes) {
    static ServerDialogs dialogs;
    static CMainFrame frame(dialogs);
    static const bool made = frame.create();
    static const HWND client = [] {
        RegisterClass({.name = u"FuzzClient", .proc = DefWindowProc});
        return CreateWindowEx(0, u"FuzzClient", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr,
                              nullptr);
    }();
    if (!made)
        abort();
    ByteReader in(bytes);
    while (in.left() >= 6) {
        const uint32_t kind = in.u32();
        const size_t size = in.u16();
        frame.serve(client, kind, in.bytes(std::min(size, in.left())));
    }
    platform::pumpWaiting();
}

constexpr Parser kParsers[] = {
    {"session", [](Bytes bytes) { readChannel<CSessionSocket>(bytes, RobotValues()); }},
    {"command", [](Bytes bytes) { readChannel<CCommandSocket>(bytes); }},
    {"message", [](Bytes bytes) { readChannel<CMessageSocket>(bytes); }},
    {"semantics", [](Bytes bytes) { readChannel<CSemanticsInSocket>(bytes); }},
    {"sensor", [](Bytes bytes) { readChannel<CSensorSocket>(bytes); }},
    {"upload", [](Bytes bytes) { readChannel<CMMFTPClient>(bytes, uint16_t(0)); }},
    {"image",
     [](Bytes bytes) {
         CITPChannel channel;
         eachDatagram(bytes, [&](Bytes datagram) { channel.receive(datagram); });
     }},
    {"microphone",
     [](Bytes bytes) {
         CATPChannel channel;
         eachDatagram(bytes, [&](Bytes datagram) { channel.receive(datagram); });
     }},
    {"request", readRequests},
};

} // namespace

std::span<const Parser> parsers() {
    return kParsers;
}
