#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "ui/skin/infownd1.h"

#include <gtest/gtest.h>

TEST(InformationLine, WhatHappenedFitsInBothLanguages) {
    constexpr int kTextFace = 150000, kHeight = 12, kWidth = 142;
    constexpr std::pair<int, int> kNotices[] = {
        {100123, 100124}, {100127, 100129}, {100131, 100133}, {100137, 100137}, {100140, 100141},
        {100155, 100161}, {100165, 100165}, {100168, 100169}, {100177, 100177}, {100182, 100182},
        {100184, 100185}, {152005, 152005}, {153001, 153003}, {154010, 154011}, {154013, 154014},
        {155008, 155014}, {170705, 170705}, {170803, 170803}, {170902, 170902}, {200507, 200508},
        {220000, 220011}};
    for (const std::string language : {"default", "Japan"}) {
        const auto* module = platform::ResourceModule::load(platform::shippedFolder() +
                                                            "Language/" + language + ".dll");
        ASSERT_TRUE(module);
        const auto& font = platform::Font::get({module->text(kTextFace), kHeight});
        for (const auto& [first, last] : kNotices)
            for (int id = first; id <= last; ++id)
                EXPECT_LE(font.width(INFOWND1::firstLineOf(module->text(id))), kWidth)
                    << language << id;
    }
}
