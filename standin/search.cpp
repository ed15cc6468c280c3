#include "standin/search.h"

#include <arpa/inet.h>
#include <unistd.h>

#include "standin/web.h"

namespace standin {
namespace {

constexpr char kGroup[] = "239.255.255.250";
constexpr uint16_t kSearchPort = 1900;

int joinGroup() {
    const int descriptor = bindDatagrams(kGroup, kSearchPort);
    const ip_mreq loopback{{inet_addr(kGroup)}, {htonl(INADDR_LOOPBACK)}};
    const int no = 0; // else it hears every network on which any other program has joined
    setsockopt(descriptor, IPPROTO_IP, IP_MULTICAST_ALL, &no, sizeof no);
    if (setsockopt(descriptor, IPPROTO_IP, IP_ADD_MEMBERSHIP, &loopback, sizeof loopback) == 0)
        return descriptor;
    close(descriptor);
    return -1;
}

} // namespace

SearchResponder::SearchResponder(Pet& pet, uint16_t webPort)
    : pet_(pet),
      webPort_(webPort),
      group_(joinGroup()),
      own_(bindDatagrams(pet.options.address, 0)) {
    if (isListening())
        pet_.loop.watch(group_, POLLIN, [this](short) { answer(); });
}

SearchResponder::~SearchResponder() {
    pet_.loop.unwatch(group_);
    close(group_);
    close(own_);
}

void SearchResponder::answer() {
    char buffer[2048];
    sockaddr_in asker{};
    socklen_t size = sizeof asker;
    const ssize_t got =
        recvfrom(group_, buffer, sizeof buffer, 0, reinterpret_cast<sockaddr*>(&asker), &size);
    const std::string question(buffer, size_t(std::max<ssize_t>(got, 0)));
    if (!question.starts_with("M-SEARCH ") || pet_.script.pacing.mute)
        return;
    const std::string wanted = headerOf(question, "st"), device = deviceName(pet_.options);
    for (const std::string& target :
         {std::string("upnp:rootdevice"), device, std::string(kDeviceType)}) {
        if (wanted != target && wanted != "ssdp:all")
            continue;
        const std::string text =
            "HTTP/1.1 200 OK\r\nCACHE-CONTROL: max-age=1800\r\nEXT:\r\nLOCATION: http://" +
            pet_.options.address + ":" + std::to_string(webPort_) + kDescriptionPath +
            "\r\nSERVER: Linux/1 UPnP/1.0 standin/1\r\nST: " + target + "\r\nUSN: " + device +
            (target == device ? "" : "::" + target) + "\r\n\r\n";
        sendDatagram(own_, ntohl(asker.sin_addr.s_addr), ntohs(asker.sin_port),
                     {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    }
}

} // namespace standin
