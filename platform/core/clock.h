#pragma once
// The one clock of the system. Ticks, system time and timers all read it, so that a test can run
// hours in milliseconds.

#include <atomic>
#include <cstdint>

namespace platform {

class Clock {
public:
    virtual ~Clock() = default;
    /// Microseconds since some fixed moment; never goes back.
    virtual int64_t steadyMicros() const = 0;
    /// UTC in 100 ns steps since 1601-01-01.
    virtual uint64_t fileTime() const = 0;
};

/// The machine's steady time in microseconds, whatever clock is in force: the same in all programs.
int64_t machineMicros();

/// The clock in force: the machine's own unless a test has set another.
const Clock& clock();

/// Null puts the machine's own clock back. The clock must outlive its use.
void setClock(const Clock* clock);
/// A clock that was moved by hand says so, which wakes the threads that wait for a timer.
void clockMoved();
/// True while the clock in force is not the machine's: nobody can wait for it by sleeping.
bool isClockReplaced();

/// Called on every change of the clock from now on, to wake threads that wait for a time.
void addClockListener(void (*listener)());

/// Stands still until it is moved; system time moves along.
class ManualClock : public Clock {
public:
    explicit ManualClock(uint64_t startFileTime = 127'000'000'000'000'000ull); // June 2003
    int64_t steadyMicros() const override;
    uint64_t fileTime() const override;
    void advance(int64_t milliseconds);

private:
    std::atomic<int64_t> micros_ = 0;
    uint64_t start_;
};

} // namespace platform

/// Milliseconds, wrapping after 49.7 days.
uint32_t GetTickCount();
