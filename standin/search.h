#pragma once
// Answers searches for devices (SSDP), on loopback alone.

#include "standin/pet.h"

namespace standin {

class SearchResponder {
public:
    SearchResponder(Pet& pet, uint16_t webPort);
    ~SearchResponder();
    SearchResponder(const SearchResponder&) = delete;
    SearchResponder& operator=(const SearchResponder&) = delete;

    bool isListening() const { return group_ >= 0 && own_ >= 0; }

private:
    void answer();

    Pet& pet_;
    uint16_t webPort_;
    int group_, own_; ///< questions come to the group, answers leave from the robot's address
};

} // namespace standin
