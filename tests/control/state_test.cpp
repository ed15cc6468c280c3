// What the robot tells: events for the host, and what the host may ask for afterwards.

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <numeric>

#include "control/link_event.h"
#include "control/robot_part_state.h"
#include "linkclient/lumex.h"
#include "platform/media/jpeg.h"
#include "tests/control/rig.h"

using KOVACONTROL_DLL1::KOVA_INTERFACE;

namespace {

struct Connected : testing::Test, Rig {
    Connected() {
        connect();
        events();
    }
};

/// A member pointer to a virtual function holds its place in the table.
template <class Function>
int slotOf(Function function) {
    return int(std::bit_cast<std::array<uintptr_t, 2>>(function)[0] / sizeof(void*));
}

} // namespace

TEST(Interface, KeepsItsOrder) {
    EXPECT_EQ(slotOf(&KOVA_INTERFACE::Initialize), 0);
    EXPECT_EQ(slotOf(&KOVA_INTERFACE::StartRemoteControl), 20);
    EXPECT_EQ(slotOf(&KOVA_INTERFACE::GetMarkEntries), 37);
    EXPECT_EQ(slotOf(&KOVA_INTERFACE::AudioOutStart), 49);
    EXPECT_EQ(slotOf(&KOVA_INTERFACE::PlayMotion), 60);
    EXPECT_EQ(slotOf(&KOVA_INTERFACE::MoveHead), 75);
    EXPECT_EQ(slotOf(&KOVA_INTERFACE::GetPartArrays), 87);
}

TEST(Interface, DeletesOnlyItsOwn) {
    EXPECT_FALSE(DeleteInstance(nullptr));
    EXPECT_TRUE(DeleteInstance(CreateInstance()));
}

TEST_F(Connected, TellsWhatTheRobotPerceives) {
    const struct {
        int code;
        std::vector<int> values, extra;
        const char* events;
    } cases[] = {
        {0x10101, {}, {1}, "<28>"},
        {519, {}, {0, 5}, "<40=5>"},
        {526, {}, {}, "<55>"},
        {769, {0x10007, 90, 0, 4}, {3}, "<31=7> <41=3> <47=7>"},
        {2079, {324, 2, 0, 0}, {1}, "<32=1>"},
        {2079, {324, 5, 0, 0}, {}, "<32>"},
        {2568, {0, 77}, {}, ""},
        {2574, {42}, {}, "<62>"},
        {3605, {2}, {}, "<36>"},
        {3612, {1, 4, 9}, {}, "<43>"},
        {3612, {7}, {}, "<63>"},
        {5713, {0, 1, 600}, {}, "<29=1>"},
        {5713, {0, 4, 600}, {}, ""},
        {5713, {0, -1, 600}, {}, ""},
        {5697, {1 << 16 | 600}, {1}, "<30=1>"},
        {5697, {3 << 16 | 700}, {1}, "<30=1> <30=3>"},
        {5697, {3 << 16 | 700}, {1}, ""},
        {5697, {9 << 16}, {1}, ""},
        {6149, {}, {}, "<60>"},
        {4711, {}, {}, ""},
    };
    for (const auto& c : cases) {
        link.perceive(c.code, c.values, c.extra);
        EXPECT_EQ(events(), c.events) << c.code;
    }
    char switches[3];
    host->GetSwitchStates(switches);
    EXPECT_EQ(std::string(switches, 3), std::string("\0\1\0", 3));
    EXPECT_EQ(host->GetSemantic2079Mode(), 2);
    EXPECT_EQ(host->GetSemanticValue(1), 77);
    EXPECT_EQ(host->GetSemanticValue(8) + host->GetSemanticValue(-1), 0);
    EXPECT_EQ(host->GetSemantic2574Value(), 42);
    EXPECT_EQ(host->GetVolume(), 2);
    bool used = false;
    int id = 0, a = 0, b = 0;
    host->GetSemantic3612State(&used, &a, &b);
    EXPECT_EQ(std::tuple(used, a, b), std::tuple(true, 3, 8));
    EXPECT_TRUE(host->GetVPRModel(3, &id, &used));
    EXPECT_EQ(std::pair(id, used), std::pair(700, true));

    link.notify(kLinkDisconnect);
    EXPECT_EQ(host->GetSemantic2574Value(), -1);
    EXPECT_EQ(host->GetVolume(), 2);
    host->GetVPRModel(3, &id, nullptr);
    EXPECT_EQ(id, -2);
}

TEST_F(Connected, KnowsStatusHostAndBattery) {
    link.report(kStatusReport, 6 << 16 | '1');
    int status = 0, detail = 0;
    host->GetRobotStatus(&status, &detail);
    EXPECT_EQ(std::pair(status, detail), std::pair(5, 7));
    takeControl();
    events();
    host->SetPostureDefault(1);
    EXPECT_EQ(events(), "SetPosture:7");

    double level = 1;
    EXPECT_FALSE(host->GetBatteryLevel(&level));
    link.notify(kLinkBatteryLevel, 0, 87);
    EXPECT_TRUE(host->GetBatteryLevel(&level));
    EXPECT_DOUBLE_EQ(level, 0.87);
    // Another connection's news, and what concerns no machine.
    SendMessage(link.observer, kLinkBatteryLevel, WPARAM(FakeLink::kSlot + 1) << 16, 3);
    SendMessage(link.observer, kLinkDisconnect, WPARAM(FakeLink::kSlot + 1) << 16, 0);
    link.notify(kLinkServerLock, 0, 1);
    EXPECT_TRUE(host->GetBatteryLevel(&level));
    EXPECT_DOUBLE_EQ(level, 0.87);

    char16_t address[kHostTextSize];
    host->GetConnectedHost(address);
    EXPECT_EQ(std::u16string(address), u"robot");
    EXPECT_TRUE(link.asksForBattery);
    link.notify(kLinkClientUpdate, 0); // it leaves the robot to others
    host->GetConnectedHost(address);
    EXPECT_EQ(std::u16string(address), u"");
    EXPECT_FALSE(host->GetBatteryLevel(&level));
    EXPECT_FALSE(link.asksForBattery);
}

TEST(Host, IsTheOneThatItConnectedTo) {
    Rig rig;
    EXPECT_TRUE(rig.host->Connect(1, u"robot", nullptr, nullptr, nullptr));
    EXPECT_FALSE(rig.host->Connect(2, u"other", nullptr, nullptr, nullptr)) << "one at a time";
    rig.link.due.clear();
    rig.link.notify(kLinkClientUpdate, 1); // others use the robot already
    EXPECT_TRUE(rig.link.asksForBattery);
    char16_t address[kHostTextSize];
    rig.host->GetConnectedHost(address);
    EXPECT_EQ(std::u16string(address), u"robot");
}

TEST_F(Connected, TellsOneAfterTheOther) {
    onHostEvent = [this](int event, int, int, intptr_t) {
        if (event != kKovaSoundHeard)
            return;
        link.perceive(2310); // comes while the host still hears of the first
        log += "returned ";
    };
    link.perceive(769);
    EXPECT_EQ(events(), "<31> returned <41> <47> <48>");
}

// --- pattern cards -----------------------------------------------------------------------------

TEST_F(Connected, LearnsAndForgetsPatterns) {
    EXPECT_TRUE(host->VPRTrainModel(1, 600));
    EXPECT_TRUE(host->VPRRemoveModel(1, 600));
    EXPECT_FALSE(host->VPRQueryModel(4));
    EXPECT_EQ(events(), "VPRTrainModel:1,600,1 VPRQueryModel:1 VPRRemoveModel:1,600 "
                        "VPRQueryModel:1");
    int id = 0;
    host->GetVPRModel(1, &id, nullptr);
    EXPECT_EQ(id, -1);
    char16_t path[kPathTextSize];
    EXPECT_TRUE(host->VPRGetImage(1, 600, path));
    EXPECT_EQ(std::u16string(path), u"/patterns/1.bmp");
}

// --- camera ------------------------------------------------------------------------------------

namespace {

void addBlock(std::vector<uint8_t>& list, int stamp, uint32_t value, int type, int sizeKind,
              int subtype, std::vector<int16_t> points) {
    const auto put = [&list](const void* data, size_t size) {
        const auto* bytes = static_cast<const uint8_t*>(data);
        list.insert(list.end(), bytes, bytes + size);
    };
    put(&stamp, 4);
    put(&value, 4);
    for (const int byte : {type, int(points.size() * 2), sizeKind, subtype})
        list.push_back(uint8_t(byte));
    put(points.data(), points.size() * 2);
}

} // namespace

TEST_F(Connected, ShowsPicturesAndWhatIsInThem) {
    const std::vector<uint8_t> pixels(32 * 16 * 3, 200);
    link.picture = platform::encodeJpeg(pixels, 32, 16, 90);
    link.pictureStamp = 5000;
    addBlock(link.recognition, 5000, 0, 1, 1, 0x30, {51, 0});
    addBlock(link.recognition, 2999, 0, 1, 1, 0x31, {51, 0}); // too old
    addBlock(link.recognition, 7000, 0, 1, 2, 0x31, {0, 159});
    addBlock(link.recognition, 5000, 255u << 16, 3, 3, 0x46, {412, 0, 0, 318, 0, 0, 206, 159});
    addBlock(link.recognition, 5000, 1, 2, 3, 0x10, {0, 0, 412, 318});
    std::vector<int16_t> bits(34);
    bits[0] = 0x0180; // low byte first: point 0 and point 15
    addBlock(link.recognition, 5000, 0, 4, 0, 0x20, bits);
    link.recognised = 6;
    link.notify(kLinkImageUpdate, 0, LPARAM(link.picture.size()));
    EXPECT_EQ(events(), "<15>");

    void* data = nullptr;
    int width = 0, height = 0, size = 0;
    EXPECT_TRUE(host->GetImageFrame(&data, &width, &height));
    EXPECT_EQ(std::pair(width, height), std::pair(32, 16));
    EXPECT_NEAR(static_cast<uint8_t*>(data)[0], 200, 3);
    EXPECT_TRUE(host->GetImageJpeg(&data, &size, nullptr, nullptr));
    EXPECT_EQ(size_t(size), link.picture.size());

    MarkEntry marks[9]{};
    ASSERT_EQ(host->GetMarkCount(), 2);
    EXPECT_EQ(host->GetMarkEntries(marks, 9), 2);
    EXPECT_EQ(std::tuple(marks[0].x, marks[0].state), std::tuple(0.5, 1));
    EXPECT_EQ(std::tuple(marks[1].y, marks[1].state), std::tuple(1.0, 2));
    DetectedTarget target;
    host->GetDetectedTarget(&target);
    EXPECT_EQ(std::tuple(target.valid, target.kind, target.value, target.x[3]),
              std::tuple(1, 1, -1, 0.5));
    DetectedMark pair;
    host->GetDetectedMark(&pair);
    EXPECT_EQ(std::tuple(pair.valid, pair.flag, pair.y[1]), std::tuple(1, 1, 1.0));
    const char* pattern = host->GetRecognitionImage(&width, &height);
    ASSERT_TRUE(pattern);
    EXPECT_EQ(std::pair(width, height), std::pair(26, 20));
    EXPECT_EQ(std::accumulate(pattern, pattern + 520, 0), 2);
    EXPECT_TRUE(pattern[0] && pattern[15]);
}

TEST_F(Connected, KeepsTheLastGoodPicture) {
    link.picture = platform::encodeJpeg(std::vector<uint8_t>(32 * 16 * 3), 32, 16, 90);
    link.notify(kLinkImageUpdate, 0, LPARAM(link.picture.size()));
    link.picture = platform::encodeJpeg(std::vector<uint8_t>(2049 * 16 * 3), 2049, 16, 10);
    link.notify(kLinkImageUpdate, 0, LPARAM(link.picture.size())); // larger than any camera's
    link.picture.assign(70'000, 9);
    addBlock(link.recognition, 0, 0, 1, 1, 0x30, {51, 0});
    link.recognition[9] = 200; // more than there is
    link.recognised = 1000;
    for (const int size : {500, -1, 70'000}) {
        link.notify(kLinkImageUpdate, 0, size);
        int width = 0, height = 0;
        void* data = nullptr;
        EXPECT_TRUE(host->GetImageFrame(&data, &width, &height));
        EXPECT_EQ(std::pair(width, height), std::pair(32, 16));
        EXPECT_EQ(host->GetMarkCount(), 0);
    }
}

// --- joints ------------------------------------------------------------------------------------

namespace {

int microRadians(double degrees) {
    return int(std::lround(degrees * 17453.2925));
}

} // namespace

TEST(Parts, FollowTheHead) {
    ROBOT_PART_STATE parts;
    int pan = 1, tilt = 1;
    parts.GetHeadAngle(&pan, &tilt);
    EXPECT_EQ(std::pair(pan, tilt), std::pair(0, 0));
    const struct {
        double neck;
        int status, low, high;
    } cases[] = {{0, 0, -7, 47}, {-40.1, 0, -37, 7}, {-70.1, 2, -15, -15}};
    for (const auto& c : cases) {
        const SensorRec neck{37, uint32_t(microRadians(c.neck)), 0, 0};
        parts.Update(&neck, 1);
        parts.SetStatusClass(c.status);
        ROBOT_PART_STATE::HeadRange range;
        ASSERT_TRUE(parts.GetHeadRange(&range));
        EXPECT_EQ(std::pair(range.tiltMin, range.tiltMax), std::pair(c.low, c.high)) << c.neck;
    }
    const SensorRec head[] = {
        {4, uint32_t(microRadians(-30.1)), 0, 0}, {3, 1'570'790, 0, 0}, {50, 1, 0, 0}};
    parts.Update(head, 3);
    parts.GetHeadAngle(&pan, &tilt);
    EXPECT_EQ(std::pair(pan, tilt), std::pair(-30, 19)) << "the neck counts";
    EXPECT_EQ(parts.GetKindValue(3), 89);
    EXPECT_EQ(parts.GetKindValue(50), 0);
    EXPECT_EQ(parts.jointAngles()[1], -30);
}

TEST(Parts, FeelWhereDownIs) {
    constexpr double kGravity = 9'806'650;
    const struct {
        double forward, aside;
        bool upsideDown;
        double pitch, roll;
    } cases[] = {{10, 30, false, -10, 30}, {-10, 30, true, 10, 150}, {40, -5, true, -140, -5}};
    for (const auto& c : cases) {
        ROBOT_PART_STATE parts;
        const auto sine = [](double degrees) {
            return uint32_t(int(kGravity * std::sin(degrees / 57.29579)));
        };
        const SensorRec old{0, uint32_t(-int(kGravity)), 0, 0};
        parts.Update(&old, 1);
        for (int i = 0; i < 5; ++i) { // these push the first one out
            const SensorRec now[] = {{0, sine(c.forward), 0, 0},
                                     {1, sine(c.aside), 0, 0},
                                     {2, uint32_t(c.upsideDown ? 1'000'000 : -1'000'000), 0, 0}};
            parts.Update(now, 3);
        }
        float pitch = 0, roll = 0;
        parts.GetBodyInclination(&pitch, &roll);
        EXPECT_NEAR(pitch, c.pitch, 0.01);
        EXPECT_NEAR(roll, c.roll, 0.01);
    }
}
