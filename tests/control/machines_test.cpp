// What the component asks of the link client and tells its host, request by request.

#include <gtest/gtest.h>

#include "linkclient/lumex.h"
#include "tests/control/rig.h"

namespace {

using Step = void (*)(Rig&);

struct Scenario {
    const char* name;
    Step step;
    const char* events;
};

class Machines : public testing::TestWithParam<Scenario> {};

void remote(Rig& r) {
    r.connect();
    r.takeControl();
    r.events();
}
void connected(Rig& r) {
    r.connect();
    r.events();
}

const Scenario kScenarios[] = {
    // --- connection ---
    {"connects", [](Rig& r) { r.connect(); }, ""},
};

TEST_P(Machines, Go) {
    Rig rig;
    GetParam().step(rig);
    rig.settle();
    EXPECT_EQ(rig.events(), GetParam().events);
}

INSTANTIATE_TEST_SUITE_P(, Machines, testing::ValuesIn(kScenarios),
                         [](const auto& info) { return std::string(info.param.name); });

} // namespace
