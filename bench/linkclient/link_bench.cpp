// The robot link against the bare work below it: commands, pictures and the way to a connection.

#include <arpa/inet.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>

#include <fstream>
#include <sstream>

#include "bench/ratio.h"
#include "platform/core/process.h"
#include "platform/core/shared_block.h"
#include "platform/files/paths.h"
#include "platform/files/registry.h"
#include "platform/media/jpeg.h"
#include "platform/net/socket.h"
#include "protocol/link/link_settings.h"
#include "protocol/link/state_block.h"
#include "standin/camera.h"
#include "standin/robot.h"
#include "tests/linkclient/observer.h"
#include "tests/support/own_folders.h"

namespace {

// Numbers that no other server or stand-in is likely to use.
const uint32_t kOwnNumber = uint32_t(getpid()) % 250;
const uint32_t kRobotAddress = 0x7F000201 + kOwnNumber, kHere = 0x7F000001;
const uint16_t kImagePort = uint16_t(30'000 + kOwnNumber);
const std::string kRobot = platform::addressText(kRobotAddress);

// --- a bare ping-pong through one process between two others -----------------------------------

/// Passes each packet on and its answer back, or answers it when there is nobody behind.
void relay(int front, int behind) {
    char packet[128];
    while (recv(front, packet, sizeof packet, 0) > 0) {
        if (behind >= 0) {
            send(behind, packet, sizeof packet, 0);
            if (recv(behind, packet, sizeof packet, 0) <= 0)
                break;
        }
        send(front, packet, sizeof packet, 0);
    }
    _exit(0);
}

class PingPong {
public:
    PingPong() {
        int first[2], second[2];
        if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, first) ||
            socketpair(AF_UNIX, SOCK_SEQPACKET, 0, second))
            abort();
        for (const auto& [front, behind] : {std::pair(first[1], second[0]), {second[1], -1}})
            if (fork() == 0) {
                for (const int other : {first[0], first[1], second[0], second[1]})
                    if (other != front && other != behind)
                        close(other);
                relay(front, behind);
            }
        end_ = first[0];
        for (const int other : {first[1], second[0], second[1]})
            close(other);
    }
    ~PingPong() {
        close(end_);
        while (wait(nullptr) > 0) {
        }
    }
    void play(int rounds) {
        char packet[128] = {};
        for (int i = 0; i < rounds; ++i)
            if (send(end_, packet, sizeof packet, 0) < 0 ||
                recv(end_, packet, sizeof packet, 0) < 0)
                abort();
    }

private:
    int end_;
};

// --- the link ----------------------------------------------------------------------------------

platform::Process robot;

void require(bool ok, const char* what) {
    if (ok)
        return;
    fprintf(stderr, "link_bench: %s\n", what);
    robot.kill();
    exit(1);
}

void connect(CLUMEX& link, Observer& observer) {
    require(link.Connect(kRobot.c_str(), "owner", "pass") >= 0, "no server");
    require(observer.waitFor(kLinkConnect), "no connection");
}

/// Sends pictures as the robot does, each when the last has reached all clients.
class Camera {
public:
    Camera() {
        require(socket_.open({kRobotAddress, 0}) == 0, "no robot address");
        constexpr size_t kPart = 1400;
        const auto frame = standin::takeFrame({}, 1);
        const size_t count = (frame.size() + kPart - 1) / kPart;
        for (size_t at = 0; at < frame.size(); at += kPart) {
            const Bytes part = Bytes(frame).subspan(at, std::min(kPart, frame.size() - at));
            ByteWriter out;
            out.u32(0).u32(0).u32(0).u32(htonl(uint32_t(kImageHeaderSize + part.size())));
            out.u32(0).u32(0).u16(htons(uint16_t(count))).u16(0).u32(0).bytes(part);
            datagrams_.push_back(out.data());
        }
    }
    void send() {
        for (const auto& datagram : datagrams_)
            socket_.send({kHere, kImagePort}, datagram);
    }

private:
    platform::UdpSocket socket_;
    std::vector<std::vector<uint8_t>> datagrams_;
};

void benchPictures(CLUMEX& link, Observer& observer, int rounds) {
    constexpr int kPictures = 20;
    const auto photo = standin::takePhoto({});
    std::vector<uint8_t> pixels(standin::kPictureWidth * standin::kPictureHeight * 3), copy;
    Camera camera;
    bench::compare(
        "20 pictures to two clients, against decoding them twice", rounds,
        [&] {
            for (int i = 0; i < kPictures; ++i) {
                camera.send();
                require(observer.waitFor(kLinkImageUpdate), "a picture was lost");
                copy.resize(size_t(observer.notices.back().lParam));
                link.ImageGetData(copy.data(), int(copy.size()));
                require(platform::decodeJpeg(copy, pixels), "a picture was damaged");
            }
        },
        [&] {
            for (int i = 0; i < 2 * kPictures; ++i) {
                copy = photo;
                platform::decodeJpeg(copy, pixels);
            }
        });
}

void printRatio(const char* what, double ours, double theirs) {
    bench::report("%-56s %8.3f times (%.3f ms against %.3f ms)\n", what, ours / theirs, ours * 1e3,
                  theirs * 1e3);
}

/// Every motion locks the robot and gives it free again, and each time all windows are told.
void benchWindows(CLUMEX& link, int others, int motions) {
    const auto play = [&] {
        return bench::seconds([&] {
            for (int i = 0; i < motions; ++i)
                require(link.PlayMotion(0x01001600, 0, 0, 0, 0) >= 0, "a motion was refused");
        });
    };
    require(link.ExternalControl(1), "no control");
    const double alone = play();
    std::vector<std::unique_ptr<Observer>> observers;
    std::vector<std::unique_ptr<CLUMEX>> links;
    for (int i = 0; i < others; ++i) {
        observers.push_back(std::make_unique<Observer>());
        links.push_back(std::make_unique<CLUMEX>(observers.back()->window));
        require(links.back()->Connect(kRobot.c_str(), "owner", "pass") >= 0 &&
                    observers.back()->waitFor(kLinkClientUpdate),
                "no place for another window");
    }
    const std::string what =
        "motions with " + std::to_string(others + 1) + " windows told, against one";
    printRatio(what.c_str(), play(), alone);
    require(link.InternalControl(1), "control stays");
}

double processorSeconds(uint32_t process) {
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string text;
    std::getline(file, text);
    std::istringstream fields(text.substr(text.rfind(')') + 2));
    std::string skipped;
    for (int i = 0; i < 11; ++i)
        fields >> skipped;
    double user = 0, system = 0;
    fields >> user >> system;
    return (user + system) / double(sysconf(_SC_CLK_TCK));
}

void measureProcessorShare(uint32_t server, int seconds) {
    Camera camera;
    const double before = processorSeconds(server);
    for (int i = 0; i < 30 * seconds; ++i) {
        camera.send();
        platform::pumpUntil([] { return false; }, 33);
    }
    bench::report("server at 30 pictures a second for two clients: %.1f %% of a processor\n",
                  (processorSeconds(server) - before) / seconds * 100);
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    const bool brief = bench::isBrief(argc, argv);
    platform::setRegistryText(platform::RegistryRoot::CurrentUser, lumex::kSettingsKey, "ITP_PORT",
                              std::to_string(kImagePort));
    PingPong bare;
    require(robot.start(platform::shippedFolder() + "standin",
                        {"--address", kRobot, "--web-port", "0", "--input", "no"}),
            "no stand-in");
    usleep(300'000);
    {
        Observer observer;
        CLUMEX link(observer.window);
        connect(link, observer);
        const int calls = brief ? 50 : 500;
        bench::compare(
            "a command and its answer, against a bare relay", brief ? 3 : 11,
            [&] {
                for (int i = 0; i < calls; ++i)
                    require(link.SendCmd(9, 1) == 0, "a command failed");
            },
            [&] { bare.play(calls); });

        require(link.ImageInit() == 0 && link.ImageOpen() == 0 && link.RequestNetService(2) == 1 &&
                    observer.waitForReport(2, 256),
                "no camera");
        platform::Process second;
        second.start(platform::shippedFolder() + "link_peer", {kRobot, "watch"});
        platform::SharedBlock state;
        state.open(kStateBlockName, sizeof(StateBlock));
        const auto& block = *static_cast<const StateBlock*>(state.data());
        require(platform::pumpUntil([&] { return block.slots[0].windowCount == 2; }, 10'000),
                "no second client");
        platform::pumpUntil([] { return false; }, 1000);
        benchPictures(link, observer, brief ? 3 : 15);
        uint32_t server = 0;
        GetWindowThreadProcessId(block.serverWindow, &server);
        measureProcessorShare(server, brief ? 1 : 5);
        second.kill();
        require(platform::pumpUntil([&] { return block.slots[0].windowCount == 1; }, 10'000),
                "the second client stays");

        benchWindows(link, brief ? 2 : 9, calls);
        require(platform::pumpUntil([&] { return block.slots[0].windowCount == 1; }, 10'000),
                "the other windows stay");

        link.Disconnect();
        observer.waitFor(kLinkDisconnect);
        std::vector<double> times;
        for (int i = 0; i < (brief ? 3 : 15); ++i) {
            times.push_back(bench::seconds([&] { connect(link, observer); }));
            link.Disconnect();
            observer.waitFor(kLinkDisconnect);
        }
        std::ranges::sort(times);
        const double trips = bench::seconds([&] { bare.play(12); });
        printRatio("connecting, against 12 bare round trips", times[times.size() / 2], trips);
    }
    robot.kill();
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    return 0;
}
