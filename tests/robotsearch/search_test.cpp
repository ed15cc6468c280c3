#include "platform/net/socket.h"
#include "robotsearch/robotsearch.h"
#include "standin/robot.h"
#include "tests/support/http_server.h"
#include "tests/support/programs.h"
#include "tests/support/second_try.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::Contains;
using testing::Pair;
using testing::SizeIs;

namespace {

using Robots = std::vector<std::pair<std::string, std::string>>; // address and name

/// A program that runs on this machine may answer too, so no test counts on being alone.
Robots search() {
    setenv("QUILLON_SEARCH_FROM", "127.0.0.1", 1);
    RobotSearchEntry table[kMaxFoundRobots];
    const int count = SearchRobots(table);
    EXPECT_GE(count, 0);
    Robots robots;
    for (int i = 0; i < count; ++i)
        robots.emplace_back(table[i].address, table[i].name);
    return robots;
}

/// A search does not wait for a peer that a busy machine holds up, so it gets a few tries.
Robots searchFor(const testing::Matcher<Robots>& wanted) {
    Robots robots = search();
    for (int retries = 8; retries > 0 && !wanted.Matches(robots); --retries) {
        noteSecondTry("the search did not find what it should");
        robots = search();
    }
    EXPECT_THAT(robots, wanted);
    return robots;
}

std::string description(const HttpServer::Request&) {
    return HttpServer::answer("<root xmlns='urn:schemas-upnp-org:device-1-0'><device>"
                              "<friendlyName> Rex </friendlyName></device></root>");
}

/// Answers each question from many addresses, within the message loop of the search.
class Crowd {
public:
    Crowd() {
        member_.onDatagram = [this](const platform::Endpoint& asker, std::span<const uint8_t>) {
            for (const auto& [address, answer] : answers) {
                platform::UdpSocket socket;
                socket.open({*platform::parseAddress(address), 0});
                socket.send(asker,
                            {reinterpret_cast<const uint8_t*>(answer.data()), answer.size()});
            }
        };
        EXPECT_EQ(member_.joinGroup({*platform::parseAddress("239.255.255.250"), 1900},
                                    *platform::parseAddress("127.0.0.1")),
                  0);
    }
    void offer(const std::string& address, const std::string& location) {
        answers.emplace_back(address, "HTTP/1.1 200 OK\r\nlOcAtIoN:  " + location + " \r\n\r\n");
    }

    Robots answers;

private:
    platform::UdpSocket member_;
};

TEST(Search, FindsStandInsByNameAndSoDoesAnotherBrowser) {
    standin::Robot first({.address = "", .name = "ポチ & Co", .answersSearch = true});
    standin::Robot second({.address = "", .name = "Tama", .answersSearch = true});
    ASSERT_TRUE(first.start() && second.start());
    setenv("http_proxy", "http://127.0.0.1:9", 1); // nobody is there, and no robot is asked by it
    unsetenv("no_proxy");
    searchFor(AllOf(Contains(Pair(first.address(), "ポチ & Co")),
                    Contains(Pair(second.address(), "Tama"))));
    setenv("no_proxy", "*", 1);

    const std::string wanted =
        "http://" + first.address() + ":" + std::to_string(first.webPort()) + "/KOVA.XML";
    Helper browser({kDebianPython, GSSDP_PEER, "browse"});
    std::string found;
    do
        found = browser.readLine();
    while (!found.empty() && found != wanted);
    EXPECT_EQ(found, wanted);
}

TEST(Search, ListsADeviceOfAnotherMakeOnlyWithARobotsDescription) {
    const HttpServer server(description);
    for (const std::string path : {"/KOVA.XML", "/printer.xml"}) {
        Helper device({kDebianPython, GSSDP_PEER, "announce", server.address(path)});
        ASSERT_EQ(device.readLine(), "ready");
        searchFor(Contains(Pair("127.0.0.1", "Rex")).Times(path == "/KOVA.XML"));
    }
}

TEST(Search, IsNeitherLedAstrayNorHeldUp) {
    std::atomic<int> visits = 0;
    const HttpServer other([&](const auto& request) { return ++visits, description(request); },
                           "127.7.0.20");
    const HttpServer silent([](const auto& request) { return request.staySilent(), ""; },
                            "127.7.0.5");
    const HttpServer redirecting(
        [&](const auto&) {
            return HttpServer::answer("", "302 Found",
                                      "Location: " + other.address("/KOVA.XML") + "\r\n");
        },
        "127.7.0.6");
    const HttpServer sound(description, "127.7.0.10");

    Crowd crowd;
    crowd.answers = {{"127.7.0.1", ""},
                     {"127.7.0.1", std::string(9000, '\xFF')},
                     {"127.7.0.1", "HTTP/1.1 200 OK\r\nLOCATION:"}};
    crowd.offer("127.7.0.2", other.address("/KOVA.XML")); // begins with the sender's address
    crowd.offer("127.7.0.3", other.address("/KOVA.XML", "127.7.0.3:80@127.7.0.20"));
    crowd.offer("127.7.0.4", "file://127.7.0.4/KOVA.XML");
    crowd.offer("127.7.0.5", silent.address("/KOVA.XML"));
    crowd.offer("127.7.0.6", redirecting.address("/KOVA.XML"));
    crowd.offer("127.7.0.10", sound.address("/KOVA.XML"));
    for (int host = 40; host > 0; --host)
        crowd.offer("127.7.1." + std::to_string(host),
                    "http://127.7.1." + std::to_string(host) + ":1/KOVA.XML");

    const auto start = std::chrono::steady_clock::now();
    search();
    EXPECT_LT(std::chrono::steady_clock::now() - start,
              std::chrono::seconds(15)); // 3 on a quiet machine

    Robots robots = searchFor(AllOf(Contains(Pair("127.7.0.10", "Rex")), SizeIs(kMaxFoundRobots)));
    std::erase_if(robots, [](const auto& robot) { return !robot.first.starts_with("127.7."); });
    robots.resize(4);
    EXPECT_EQ(robots, (Robots{{"127.7.0.5", "127.7.0.5"},
                              {"127.7.0.6", "127.7.0.6"},
                              {"127.7.0.10", "Rex"},
                              {"127.7.1.1", "127.7.1.1"}}));
    EXPECT_EQ(visits, 0);
}

TEST(Search, FailsWhenNoQuestionCanBeSent) {
    setenv("QUILLON_SEARCH_FROM", "no address", 1);
    RobotSearchEntry table[kMaxFoundRobots];
    EXPECT_LT(SearchRobots(table), 0);
}

} // namespace
