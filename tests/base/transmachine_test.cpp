#include "base/transmachine.h"

#include <gtest/gtest.h>

#include <string>

namespace {

enum : int { IDLE, BUSY, CLOSING, STATES };
enum : int { EV_START = 10, EV_NOTE, EV_END };

/// Writes down which handler ran, in which state and with which data.
class Door {
public:
    Door() : machine(this, -1) {
        static constexpr TRANS_ROW<Door> kIdle[] = {
            {EV_START, BUSY, &Door::begin},
            {EV_START, CLOSING, &Door::second},
        };
        machine.SetStateCount(STATES);
        machine.AddRows(IDLE, kIdle);
        machine.AddRow(CLOSING, EV_NOTE, CLOSING, &Door::note);
        machine.AddRow(CLOSING, EV_END, IDLE);
    }

    TRANS_MACHINE<Door> machine;
    std::string log;

private:
    void write(const char* what) {
        log += what + std::to_string(machine.GetState()) + ":" + std::to_string(machine.GetData()) +
               " ";
    }
    void begin() {
        write("begin");
        EXPECT_TRUE(machine.PostEvent(EV_NOTE, 7));
        EXPECT_TRUE(machine.PostEvent(EV_NOTE));
        EXPECT_TRUE(machine.PostEvent(EV_END));
        EXPECT_TRUE(machine.PostEvent(99));
    }
    void second() { write("second"); }
    void note() { write("note"); }
};

} // namespace

TEST(TransMachine, RunsAllMatchingRowsThenWhatTheyPosted) {
    Door door;
    EXPECT_FALSE(door.machine.PostEvent(EV_NOTE, 3)) << "no row: nothing changes";
    EXPECT_TRUE(door.machine.PostEvent(EV_START, 5));
    EXPECT_EQ(door.log, "begin0:5 second0:5 note2:7 note2:-1 ");
    EXPECT_EQ(door.machine.GetState(), IDLE);

    door.log.clear();
    door.machine.PostEvent(EV_START);
    EXPECT_TRUE(door.log.starts_with("begin0:-1 ")) << "without data those of the last event stay";
}

TEST(TransMachine, RefusesARequestThatComesTooLateOnlyWhenItHadToWait) {
    struct Shop {
        Shop() {
            machine.SetStateCount(STATES);
            machine.AddRow(IDLE, EV_START, BUSY, &Shop::serve);
            machine.AddRow(BUSY, EV_END, IDLE);
        }
        void serve() { EXPECT_TRUE(machine.PostRequest(EV_START, 2, &Shop::refuse)); }
        void refuse() { refused.push_back(machine.GetData()); }
        TRANS_MACHINE<Shop> machine{this};
        std::vector<int> refused;
    } shop;
    EXPECT_TRUE(shop.machine.PostRequest(EV_START, 1, &Shop::refuse));
    EXPECT_EQ(shop.refused, std::vector{2});
    EXPECT_FALSE(shop.machine.PostRequest(EV_START, 3, &Shop::refuse));
    EXPECT_EQ(shop.refused, std::vector{2});
}
