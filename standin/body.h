#pragma once
// The stand-in's body: where it stands, which posture it has, and which movement runs. Its time
// passes by `step`.

#include <deque>
#include <functional>
#include <optional>
#include <string>

#include "protocol/wire/robot_protocol.h"
#include "standin/lens.h"
#include "standin/limbs.h"
#include "standin/posture.h"

namespace standin {

/// One thing that the body does; moves wait for each other.
struct Move {
    double seconds = 0; ///< HUGE_VAL: until another move comes
    double speed = 0;   ///< millimetres a second
    double aside = 0;   ///< radians between heading and way
    double turning = 0; ///< radians a second
    /// It finds its way there, at `speed`, and stops `shortOf` before it, facing it. Without such a
    /// distance it takes the goal's heading.
    std::optional<Place> goal;
    double shortOf = 0;
    const partinfo::Motion* motion = nullptr;
    std::optional<Posture> posture;
    std::function<void()> midway, done; ///< not for a move that is cut short

    std::optional<uint32_t> command; ///< the number of the record that asked for it
    bool reportsStart = false;

    static Move play(std::string_view title);
    static Move take(Posture posture);
    static Move wait(double seconds);
    static Move goTo(Place goal, double shortOf = 0);
    bool walks() const { return speed != 0 || turning != 0; }
};

class Body {
public:
    class Listener {
    public:
        /// Once for a record, or twice for one that asks for it.
        virtual void completed(uint32_t command) = 0;
        virtual void postureChanged() = 0;
        virtual void motionBegan(const Move& move) = 0;
        virtual void bumped() = 0;

    protected:
        ~Listener() = default;
    };

    Body(Room& room, Listener& listener) : room_(room), listener_(listener) {}

    void add(Move move);
    /// Completes a record that runs beside the moves, after a time.
    void completeLater(const ROBOT_COMMAND_RECORD& record, double seconds);
    /// Everything that runs or waits counts as completed.
    void stop();
    /// At once, as when somebody picks it up.
    void setPosture(Posture posture);
    void setPlace(Place place) { place_ = place; }
    void step(double seconds);

    /// A kick or a header, which sends the ball off when it lies in reach.
    Move strike(const partinfo::Motion& motion, double angle);

    Place place() const { return place_; }
    Posture posture() const { return posture_; }
    bool isBusy() const { return !moves_.empty(); }
    bool isWalking() const { return isBusy() && moves_.front().walks(); }
    bool isStill() const { return !isWalking() && limbs.isStill(); }
    Sight sight() const;

    Limbs limbs;

private:
    struct Completion {
        double seconds;
        uint32_t command;
    };
    void begin();
    void end();
    void reachPosture(Posture posture);
    void perform(const partinfo::Motion& motion);
    bool advance(const Move& move, double seconds);
    bool followWay(const Move& move, double seconds);
    bool turnBy(double angle, double seconds);
    void walk(double direction, double distance);

    Room& room_;
    Listener& listener_;
    Place place_;
    Posture posture_ = Standing;
    std::deque<Move> moves_; ///< the first one runs
    double elapsed_ = 0;     ///< of that one; below 0 while the body gets up for it
    std::vector<Place> way_;
    bool blocked_ = false;
    std::vector<Completion> completions_;
};

} // namespace standin
