#pragma once
// What the stand-in notices and tells: toys and cards that come into view, where things lie, and
// the values of its sensors.

#include <map>
#include <optional>

#include "standin/camera.h"
#include "standin/reports.h"

namespace standin {

struct Pet;

class Senses {
public:
    static constexpr int kCardSlots = 20;

    explicit Senses(Pet& pet) : pet_(pet) {}

    /// A new listener knows nothing yet.
    void beginReports();
    void endReports() { reporting_ = false; }
    void look();
    void reportSurroundings();
    /// The station's back and sides, and the point from which it goes in.
    void reportWayHome();

    /// False without a card in view.
    bool teachCard(uint32_t slot, uint16_t id);
    void forgetCard(uint32_t slot);
    void reportCardSlot(uint32_t slot);

    bool sees(Thing::Kind thing) const;
    Shot shot(SizeCode size) const;
    /// By sensor id, in the units of the part table.
    std::vector<int32_t> sensorValues() const;

private:
    struct TaughtCard {
        int slot;
        uint16_t id;
        int design;
        bool operator==(const TaughtCard&) const = default;
    };
    std::optional<TaughtCard> cardInView() const;
    Values placeValues(const Place& place, int last) const;
    void reportPlace(Report code, const Place& place, bool isThere = true);

    Pet& pet_;
    std::vector<TaughtCard> cards_; ///< the newest first; they outlast a connection
    bool reporting_ = false;

    // As last told.
    std::optional<TaughtCard> card_;
    bool ball_ = false, bone_ = false;
    Place place_;
    std::map<Report, std::optional<Values>> places_;
};

} // namespace standin
