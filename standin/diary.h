#pragma once
// The stand-in's past. Every day follows from the seed and the start day alone, so that its file
// never changes. Dates are yyyymmdd.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace standin {

int calendarToday();
int dateAfter(int date, int days);
bool isDate(int date);

class Diary {
public:
    Diary(uint32_t seed, int startDay, int owners, int today);

    std::string dayList() const;
    /// Empty for a day on which it was not switched on.
    std::string dayFile(int date) const;
    std::string photoList() const;
    std::string albumPage() const;
    /// A JPEG picture by its listed name, or an owner's thumbnail; empty when there is none.
    std::string picture(const std::string& name) const;

private:
    struct Photo {
        char kind; ///< the first digit of its name
        int day;
        std::string name() const;
    };

    // Days count from the start day.
    double draw(int day, std::string_view what) const;
    int between(int day, std::string_view what, int low, int high) const;
    bool wasOn(int day) const;
    bool isAwayWeek(int day, std::string_view what) const;
    double liveliness(int day) const;
    int timeOf(int day, std::string_view what) const;
    std::string behaviours(int day) const;
    std::string recognitions(int day) const;
    std::vector<Photo> photos() const;

    uint32_t seed_;
    int startDay_, owners_;
    int lastDay_; ///< today
};

} // namespace standin
