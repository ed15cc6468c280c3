#include "robotsearch/robotsearch.h"

#include "platform/core/messages.h"
#include "platform/net/http.h"
#include "platform/net/socket.h"
#include "platform/text/unicode.h"
#include "platform/xml/tree.h"

#include <algorithm>
#include <cstdlib>
#include <future>
#include <list>
#include <map>

namespace {

using Locations = std::map<uint32_t, std::string>; // of the descriptions, by the robot's address

constexpr platform::Endpoint kSsdpGroup = {0xEFFFFFFA, 1900}; // 239.255.255.250
constexpr std::string_view kQuestion = "M-SEARCH * HTTP/1.1\r\n"
                                       "HOST: 239.255.255.250:1900\r\n"
                                       "MAN: \"ssdp:discover\"\r\n"
                                       "MX: 1\r\n"
                                       "ST: upnp:rootdevice\r\n\r\n";

/// Datagrams get lost, so the question goes out twice. A device may wait for MX seconds with its
/// answer.
constexpr int kWaitAfterQuestionMs[] = {200, 1200};
constexpr std::chrono::milliseconds kWaitForDescriptions{1200};
constexpr uint64_t kLargestDescription = 64 << 10;

std::string_view trimmed(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

/// Empty when there is none.
std::string_view headerOf(std::string_view answer, std::string_view name) {
    while (!answer.empty()) {
        const std::string_view line = answer.substr(0, answer.find('\n'));
        answer.remove_prefix(std::min(line.size() + 1, answer.size()));
        const size_t colon = line.find(':');
        if (colon != line.npos && platform::equalsNoCase(trimmed(line.substr(0, colon)), name))
            return trimmed(line.substr(colon + 1));
    }
    return {};
}

/// Anybody can answer; nobody may send us to another host.
bool isRobotsOwnDescription(std::string_view location, uint32_t sender) {
    const std::string site = "http://" + platform::addressText(sender);
    if (!location.ends_with("/KOVA.XML") ||
        !platform::equalsNoCase(location.substr(0, site.size()), site))
        return false;
    location.remove_prefix(site.size());
    if (location.starts_with(':'))
        location.remove_prefix(location.find_first_not_of("0123456789", 1));
    return location.starts_with('/');
}

void noteAnswer(Locations& robots, uint32_t sender, std::string_view answer) {
    const std::string_view location = headerOf(answer, "LOCATION");
    if (!answer.starts_with("HTTP/") || !isRobotsOwnDescription(location, sender))
        return;
    robots.emplace(sender, location);
    if (robots.size() > kMaxFoundRobots)
        robots.erase(std::prev(robots.end()));
}

std::vector<uint32_t> addressesToAskFrom() {
    const char* chosen = std::getenv("QUILLON_SEARCH_FROM");
    if (!chosen || !*chosen)
        return platform::localAddresses();
    const auto address = platform::parseAddress(chosen);
    return address ? std::vector{*address} : std::vector<uint32_t>();
}

/// None when no question could be sent.
std::optional<Locations> askTheNetwork() {
    Locations robots;
    std::list<platform::UdpSocket> sockets;
    for (const uint32_t address : addressesToAskFrom()) {
        platform::UdpSocket& socket = sockets.emplace_back();
        socket.onDatagram = [&](const platform::Endpoint& from, std::span<const uint8_t> bytes) {
            noteAnswer(robots, from.address,
                       {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
        };
        if (socket.open({address, 0}) != 0 || !socket.sendGroupsFrom(address))
            sockets.pop_back();
    }

    bool hasAsked = false;
    for (const int waitMs : kWaitAfterQuestionMs) {
        for (platform::UdpSocket& socket : sockets)
            hasAsked |= socket.send(
                kSsdpGroup, {reinterpret_cast<const uint8_t*>(kQuestion.data()), kQuestion.size()});
        if (hasAsked)
            platform::pumpUntil([] { return false; }, waitMs);
    }
    return hasAsked ? std::optional(robots) : std::nullopt;
}

/// Empty when there is none to be had.
std::string fetchName(const std::string& location, platform::HttpProgress* progress) {
    platform::HttpRequest request;
    request.address = location;
    request.route = platform::HttpRoute::Direct;
    request.redirectLimit = 0;
    request.sizeLimit = kLargestDescription;
    std::string body;
    if (platform::fetchToMemory(request, body, progress).error != platform::HttpError::None)
        return {};
    const auto document = platform::parseXml(body);
    if (!document)
        return {};
    const platform::XmlNode* node = &*document;
    for (const std::u16string_view name : {u"root", u"device", u"friendlyName", u"#text"}) {
        const auto child = std::ranges::find(node->children, name, &platform::XmlNode::localName);
        if (child == node->children.end())
            return {};
        node = &*child;
    }
    return std::string(trimmed(platform::toUtf8(node->text)));
}

struct Robot {
    std::string name, address;
};

/// Side by side, so that one silent robot costs the others nothing.
std::vector<Robot> askForNames(const Locations& locations) {
    platform::HttpProgress progress;
    std::map<uint32_t, std::future<std::string>> names;
    for (const auto& [address, location] : locations)
        names[address] = std::async(std::launch::async, fetchName, location, &progress);

    const auto deadline = std::chrono::steady_clock::now() + kWaitForDescriptions;
    for (const auto& [address, name] : names)
        name.wait_until(deadline);
    progress.cancel = true;

    std::vector<Robot> robots;
    for (auto& [address, name] : names) {
        Robot& robot = robots.emplace_back(name.get(), platform::addressText(address));
        if (robot.name.empty())
            robot.name = robot.address;
    }
    return robots;
}

} // namespace

int SearchRobots(RobotSearchEntry table[kMaxFoundRobots]) {
    const auto locations = askTheNetwork();
    if (!locations)
        return -1;
    thread_local std::vector<Robot> robots;
    robots = askForNames(*locations);
    for (size_t i = 0; i < robots.size(); ++i)
        table[i] = {robots[i].name.c_str(), robots[i].address.c_str()};
    return int(robots.size());
}
