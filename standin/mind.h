#pragma once
// What the stand-in does of its own accord: its errands, its battery, and how it passes the time.

#include <functional>
#include <optional>
#include <random>

#include "standin/body.h"

namespace standin {

struct Pet;

class Mind {
public:
    using Done = std::function<void(bool succeeded)>;

    explicit Mind(Pet& pet);

    void step(double seconds);
    /// Drops what it is about; somebody else has the say.
    void interrupt();
    void feelPat();

    // Errands. `done` is not called for one that is interrupted.
    void goHome(Done done);
    void fetchBone(Done done);
    bool isGoingHome() const;
    Move leavingStation();
    /// To the bone when that is in view, else to the ball. It keeps the toy in sight.
    Move approach();

    bool holdsBone() const;
    void holdBone(bool holds);
    int battery() const;
    void setBattery(double level);
    void setMood(int mood);
    void setActivity(int kind, int pastime = 0);
    void reportMood();
    void reportActivity();

private:
    void useBattery(double seconds);
    void chooseDeed();
    void lookAround();
    void stroll();
    void playBall();
    void playBone();
    void rest();
    void then(std::function<void()> work);
    void lookAt(Look look, double seconds);
    void playOneOf(std::initializer_list<std::string_view> titles);
    Move goTo(Thing::Kind toy, double shortOf);
    double draw(double low, double high);

    Pet& pet_;
    std::mt19937 random_;
    double battery_ = 87;
    bool chargesByChoice_ = false; ///< then it leaves the station by itself
    int mood_, kind_, pastime_;
};

} // namespace standin
