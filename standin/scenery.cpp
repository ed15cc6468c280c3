#include "standin/scenery.h"

#include <random>

#include "standin/shapes.h"

namespace standin {
namespace {

constexpr Colour kWhite = 0xF7F3EA, kDark = 0x2F3843, kWood = 0xB9854F, kLightWood = 0xE0BC8A;
constexpr Colour kTeal = 0x3E9C9A, kBlue = 0x6488B4, kYellow = 0xF0BE4A, kRust = 0xD9744A;
constexpr Colour kLeaf = 0x4E9460, kSky = 0xA9D8F2, kPink = 0xF0468F;
constexpr Colour kCheerful[] = {kTeal, kYellow, kRust, kBlue, kWhite, kLeaf, 0x7A669E, kDark};
constexpr Point kUp{0, 0, 1};
constexpr double kWidth = kWalls.left - kWalls.right, kDepth = kWalls.front - kWalls.back;

struct Scenery {
    Faces flat;  ///< in the order of painting
    Faces solid; ///< furniture
};

// --- floor, ceiling and walls ------------------------------------------------------------------

void layFloor(Faces& faces) {
    Sheet floor(faces, {}, {1, 0, 0}, {0, 1, 0});
    std::minstd_rand random(7);
    constexpr double kBoard = 190, kLength = 1100, kJoint = 4;
    for (double y = kWalls.right; y < kWalls.left; y += kBoard)
        for (double x = kWalls.back - double(random() % 1000); x < kWalls.front; x += kLength) {
            const double light = 0.92 + double(random() % 100) / 900 + (x + y) / 60000;
            floor.box(x, y, kLength - kJoint, kBoard - kJoint, shaded(0xC9975F, light));
        }
    const std::pair<double, Colour> rings[] = {
        {760, 0x4F8F94}, {720, 0xEDE4D2}, {670, 0x7DB3B2}, {630, 0xEDE4D2}, {330, 0xE3D4B8}};
    for (const auto& [radius, colour] : rings)
        floor.oval({900, 60}, radius * 1.1, radius, colour);
    for (const double u : {0, 330}) // the sun through the window
        for (const double v : {0, 300})
            floor.shape({{1000 + u, 760 + v - (1 - u / 330) * 150},
                         {1300 + u, 900 + v - (1 - u / 330) * 150},
                         {1300 + u, 1170 + v - (1 - u / 330) * 150},
                         {1000 + u, 1030 + v - (1 - u / 330) * 150}},
                        0xFFF6D0, 0.3);
    floor.box(-1380, -1300, 420, 900, 0x8C9A6B); // the mat at the door
    floor.box(-1340, -1260, 340, 820, 0xA5B183);
    for (const Area& area : {kSofa, kSideTable, kOwner, kPlant, kShelf, kPouf, kCabinet, kToyChest})
        addShadow(faces, area);
    addShadow(faces, kTable, 0.6);

    Sheet ceiling(faces, {0, 0, kWalls.height}, {1, 0, 0}, {0, 1, 0});
    ceiling.box(kWalls.back, kWalls.right, kDepth, kWidth, 0xE9E5DC);
    for (const double radius : {1100, 850, 620, 420})
        ceiling.oval({650, 0}, radius, radius, 0xFFFCF0, 0.25);
}

Sheet wall(Faces& faces, Point corner, Point right, double length, Colour colour) {
    Sheet sheet(faces, corner, right, kUp);
    constexpr int kBands = 24;
    constexpr double kBand = kWalls.height / kBands;
    for (int band = 0; band < kBands; ++band)
        sheet.box(0, band * kBand, length, kBand + 2,
                  shaded(colour, 0.9 + 0.1 * std::sin(band * 2.6 / kBands)));
    for (const double width : {200, 110, 45})
        for (const double u : {0.0, length - width})
            sheet.box(u, 0, width, kWalls.height, 0x302820, 0.035);
    sheet.box(0, 0, length, 90, shaded(kWhite, 0.96));
    sheet.box(0, 90, length, 8, 0x302820, 0.15);
    sheet.box(0, kWalls.height - 60, length, 60, kWhite);
    return sheet;
}

void frame(Sheet& wall, double u, double v, double width, double height, Colour edge,
           Colour ground) {
    wall.box(u - 22, v - 42, width + 58, height + 60, 0x302820, 0.16);
    wall.box(u - 28, v - 28, width + 56, height + 56, edge);
    wall.box(u, v, width, height, ground);
}

void paintWindowWall(Faces& faces) {
    Sheet sheet = wall(faces, {kWalls.front, kWalls.left, 0}, {0, -1, 0}, kWidth, 0xEBDFC8);
    constexpr double u = 420, v = 620, width = 900, height = 1250;
    frame(sheet, u, v, width, height, kWhite, kSky);
    for (int band = 0; band < 6; ++band)
        sheet.box(u, v, width, 900 - band * 130, 0xFFFFFF, 0.1);
    sheet.disc({u + 690, v + 1040}, 90, 0xFFF3B8);
    for (const Sheet::Spot cloud : {Sheet::Spot{u + 200, v + 900}, {u + 640, v + 620}}) {
        sheet.line({cloud.u - 90, cloud.v}, {cloud.u + 110, cloud.v}, 70, 0xFFFFFF);
        sheet.disc({cloud.u, cloud.v + 35}, 60, 0xFFFFFF);
    }
    sheet.shape({{u, v}, {u + width, v}, {u + width, v + 130}, {u + 620, v + 230}, {u, v + 110}},
                0x9CCB86);
    sheet.box(u + 215, v, 36, 260, 0x8A6A48);
    sheet.disc({u + 170, v + 300}, 115, 0x5FA568);
    sheet.disc({u + 280, v + 350}, 130, 0x72B773);
    sheet.box(u + width / 2 - 16, v, 32, height, kWhite);
    sheet.box(u, v + 760, width, 28, kWhite);
    sheet.box(u - 70, v - 60, width + 140, 40, 0xFFFDF6);
    for (const double curtain : {u - 260, u + width - 10})
        for (int fold = 0; fold < 6; ++fold)
            sheet.box(curtain + fold * 45, 380, 46, 1620, shaded(kYellow, fold % 2 ? 0.88 : 1));
    sheet.line({u - 320, 2010}, {u + width + 320, 2010}, 26, kDark);

    frame(sheet, 2350, 1000, 900, 560, kLightWood, 0xF6D9B0); // over the sofa: hills at dusk
    sheet.disc({2980, 1340}, 110, kRust);
    sheet.shape({{2350, 1000}, {3050, 1000}, {2620, 1380}, {2350, 1180}}, kBlue);
    sheet.shape({{2600, 1000}, {3250, 1000}, {3250, 1130}, {3000, 1260}}, kTeal);
}

void paintShelfWall(Faces& faces) {
    Sheet sheet = wall(faces, {kWalls.back, kWalls.left, 0}, {1, 0, 0}, kDepth, 0xBFD3C4);
    constexpr Sheet::Spot clock{1100, 1000};
    sheet.oval({clock.u + 8, clock.v - 14}, 205, 205, 0x302820, 0.16);
    sheet.disc(clock, 200, kRust);
    sheet.disc(clock, 172, kWhite);
    for (int hour = 0; hour < 12; ++hour) {
        const Place mark = Place{clock.u, clock.v, radians(hour * 30)}.ahead(145);
        sheet.disc({mark.x, mark.y}, hour % 3 ? 6 : 12, kDark);
    }
    sheet.line(clock, {clock.u - 75, clock.v + 50}, 18, kDark);
    sheet.line(clock, {clock.u + 105, clock.v + 70}, 12, kDark);
    for (int flag = 0; flag < 16; ++flag) { // bunting
        const double u = 150 + flag * 240, v = 2050 - 190 * std::sin(flag % 8 * 0.39 + 0.2);
        sheet.shape({{u, v}, {u + 100, v - 210}, {u + 200, v}}, kCheerful[flag % 5]);
    }
}

void paintDoorWall(Faces& faces) {
    Sheet sheet = wall(faces, {kWalls.back, kWalls.right, 0}, {0, 1, 0}, kWidth, 0xE4D6BE);
    sheet.box(570, 0, 960, 2060, kWhite);
    sheet.box(630, 0, 840, 2000, kTeal);
    for (const double u : {730, 1090})
        for (const double v : {160, 1060}) {
            sheet.box(u, v, 280, 780, shaded(kTeal, 0.84));
            sheet.box(u + 18, v, 262, 762, shaded(kTeal, 1.08));
        }
    sheet.disc({1405, 980}, 36, kYellow);

    frame(sheet, 2250, 620, 460, 380, kRust, 0xFFFDF6); // a child has drawn the robot
    sheet.disc({2320, 930}, 40, kYellow);
    sheet.line({2420, 750}, {2540, 750}, 80, 0xB9C4CE);
    for (const double leg : {2405, 2450, 2510, 2555})
        sheet.line({leg, 720}, {leg - 6, 655}, 18, kDark);
    for (const double ear : {2535, 2595})
        sheet.shape({{ear, 880}, {ear + 44, 880}, {ear + 22, 940}}, 0xF5A04A);
    sheet.line({2575, 840}, {2600, 840}, 100, 0xB9C4CE);
    sheet.line({2570, 842}, {2610, 842}, 46, kDark);
    for (const double eye : {2570, 2610})
        sheet.disc({eye, 842}, 9, 0x8BE9E4);
    sheet.line({2385, 770}, {2345, 830}, 14, 0xF5A04A);

    sheet.line({1750, 1500}, {2150, 1500}, 40, kWood); // a coat and a scarf on their hooks
    sheet.shape({{1720, 820}, {2000, 820}, {1950, 1380}, {1860, 1490}, {1770, 1380}}, kYellow);
    sheet.box(1856, 820, 8, 600, shaded(kYellow, 0.75));
    for (int stripe = 0; stripe < 8; ++stripe)
        sheet.box(2050, 1420 - stripe * 70, 80, 71, stripe % 2 ? kWhite : kBlue);
}

void paintScreenWall(Faces& faces) {
    Sheet sheet = wall(faces, {kWalls.front, kWalls.right, 0}, {-1, 0, 0}, kDepth, 0xC5D2E0);
    frame(sheet, 1950, 540, 1000, 560, kDark, 0x2C86B8); // the television shows fish
    for (int band = 0; band < 5; ++band)
        sheet.box(1950, 1000 - band * 90, 1000, 100 + band * 90, 0x9FE3F0, 0.09);
    sheet.box(1950, 540, 1000, 60, 0xE8D49C);
    for (const double weed : {2040, 2100, 2820, 2870})
        sheet.oval({weed, 690}, 18, 120, kLeaf, 1, std::sin(weed) * 0.3);
    for (const Sheet::Spot fish : {Sheet::Spot{2300, 880}, {2600, 740}, {2700, 970}}) {
        sheet.shape(
            {{fish.u + 50, fish.v}, {fish.u + 135, fish.v - 45}, {fish.u + 135, fish.v + 45}},
            kYellow);
        sheet.oval(fish, 85, 48, 0xF5A04A);
        sheet.disc({fish.u - 45, fish.v + 10}, 9, kDark);
    }
    for (int i = 0; i < 3; ++i) {
        const double u = i == 2 ? 3450 : 950 + i * 420, v = 900 + i % 2 * 260;
        frame(sheet, u, v, 280, 360, kWhite, mixed(kCheerful[i], 0xFFFFFF, 0.6));
        sheet.line({u + 140, v + 30}, {u + 140, v + 220}, 12, kLeaf);
        for (int petal = 0; petal < 3; ++petal)
            sheet.oval({u + 140, v + 230}, 90, 30, kCheerful[i + 1], 1, radians(petal * 60));
        sheet.disc({u + 140, v + 230}, 28, kWhite);
    }
}

// --- furniture ---------------------------------------------------------------------------------

void addLegs(Faces& faces, const Area& area, double height, Colour colour) {
    for (const double x : {area.back + 50, area.front - 50})
        for (const double y : {area.right + 50, area.left - 50})
            addTurned(faces, {x, y}, {{0, 13}, {height, 23}}, colour);
}

void addSofa(Faces& faces) {
    const auto [back, front, right, left, height] = kSofa;
    addLegs(faces, kSofa, 100, kWood);
    addBlock(faces, {back + 20, front, right + 20, left - 20, 260}, 100, 15, shaded(kBlue, 0.9));
    addBlock(faces, {front - 220, front, right + 60, left - 60, height}, 250, 80, kBlue);
    for (const double arm : {right, left - 170})
        addBlock(faces, {back, front, arm, arm + 170, 540}, 100, 70, kBlue);
    const double seat = (left - right - 340) / 2;
    for (const double y : {right + 170, right + 170 + seat})
        addBlock(faces, {back - 10, front - 200, y, y + seat, 400}, 262, 55, shaded(kBlue, 1.15));
    addBlock(faces, {front - 400, front - 240, left - 560, left - 200, 720}, 390, 75, kYellow);
    addBlock(faces, {front - 400, front - 240, right + 220, right + 580, 700}, 390, 75, kWhite);
}

void addShelf(Faces& faces) {
    const auto [back, front, right, left, height] = kShelf;
    addBlock(faces, {back, front, left - 20, left, height}, 0, 0, shaded(kLightWood, 0.8));
    for (const double x : {back, (back + front) / 2 - 15, front - 30})
        addBlock(faces, {x, x + 30, right, left, height}, 0, 0, shaded(kLightWood, 1.1));
    std::minstd_rand random(3);
    for (double z = 60; z <= height; z += 360) {
        addBlock(faces, {back, front, right + 2, left, z}, z < 100 ? 0 : z - 30, 0, kLightWood);
        for (double x = back + 40; z < height && x < front - 110;) {
            const double width = 34 + double(random() % 36), tall = 190 + double(random() % 100);
            if (random() % 7 && std::abs(x + width / 2 - (back + front) / 2) > 50)
                addBlock(faces, {x, x + width - 3, right + 40, left - 30, z + tall}, z, 0,
                         shaded(kCheerful[random() % std::size(kCheerful)], 1.15));
            x += width;
        }
    }
}

void addPlant(Faces& faces) {
    const Place pot = kPlant.middle();
    addTurned(faces, pot, {{0, 120}, {290, 165}, {290, 180}, {340, 180}}, kRust);
    for (int leaf = 0; leaf < 22; ++leaf) {
        const double around = leaf * 2.4, lean = 0.12 + leaf % 5 * 0.13, reach = 900 - leaf * 26;
        const Point out{std::cos(around), std::sin(around), 0};
        const Point along = out * std::sin(lean) + kUp * std::cos(lean);
        for (const double side : {1, -1}) {
            Sheet sheet(faces, {pot.x, pot.y, 330}, kUp.cross(out) * side, along, 0.5);
            sheet.oval({0, reach - 130}, 68, 170, shaded(kLeaf, 0.75 + leaf % 4 * 0.13));
            sheet.box(-4, 0, 8, reach, shaded(kLeaf, 0.66));
        }
    }
}

void addStation(Faces& faces) {
    const double x = kDock.x, y = kDock.y;
    addBlock(faces, {x - 250, x + 170, y - 150, y + 150, 14}, 0, 8, 0x59636F);
    addBlock(faces, {x - 260, x - 160, y - 120, y + 120, 330}, 0, 40, kWhite);
    Sheet front(faces, {x - 159, y, 200}, {0, 1, 0}, kUp, 0.5);
    front.disc({0, 0}, 66, kDark);
    front.shape({{-28, -8}, {6, -8}, {12, 50}}, 0x8BE9E4);
    front.shape({{28, 8}, {-6, 8}, {-12, -50}}, 0x8BE9E4);
}

void addFurniture(Faces& faces) {
    addSofa(faces);
    addShelf(faces);
    addPlant(faces);
    addStation(faces);

    const Place lamp = kSideTable.middle();
    addLegs(faces, kSideTable, 410, kWood);
    addBlock(faces, kSideTable, 405, 10, kLightWood);
    addTurned(faces, lamp, {{440, 55}, {490, 80}, {560, 50}, {590, 14}, {680, 14}}, kTeal);

    addLegs(faces, kTable, 310, kWood);
    addBlock(faces, kTable, 305, 14, kLightWood);
    addTurned(faces, {800, -860}, {{340, 34}, {430, 44}}, kRust);
    addTurned(faces, {1120, -900}, {{340, 55}, {400, 110}}, kWhite);

    addTurned(faces, kPouf.middle(),
              {{0, 190}, {50, 222}, {150, 235}, {240, 222}, {285, 180}, {300, 100}}, kRust);

    addLegs(faces, kCabinet, 110, kDark);
    addBlock(faces, kCabinet, 110, 8, shaded(kWood, 1.05));
    Sheet doors(faces, {kCabinet.front, kCabinet.left + 1, 135}, {-1, 0, 0}, kUp, 0.3);
    for (int door = 0; door < 3; ++door) {
        doors.box(25 + door * 490, 0, 470, 235, door == 1 ? kYellow : kWhite);
        doors.disc({260.0 + door * 490, 180}, 14, kDark);
    }

    addBlock(faces, kToyChest, 0, 24, kBlue);
    for (int block = 0; block < 3; ++block) {
        const double y = kToyChest.right + 120 + block * 75, z = kToyChest.height + block % 2 * 130;
        addBlock(faces, {-1170, -1040, y, y + 130, z + 130}, z, 8, shaded(kCheerful[block], 1.1));
    }
    addTurned(faces, {650, 0}, {{1950, 240}, {2090, 170}, {2150, 8}, {2400, 8}}, 0xFFFBE8);
}

Scenery build() {
    Scenery scenery;
    layFloor(scenery.flat);
    for (const auto paintWall : {paintWindowWall, paintShelfWall, paintDoorWall, paintScreenWall})
        paintWall(scenery.flat);
    addFurniture(scenery.solid);
    return scenery;
}

// --- what moves and changes --------------------------------------------------------------------

/// An upright sheet through a thing that is always turned to the camera.
Sheet sheetAt(Faces& faces, const Thing& thing, const Lens& lens, double layer) {
    const double toEye = std::atan2(lens.eye.y - thing.place.y, lens.eye.x - thing.place.x);
    return {faces,
            {thing.place.x, thing.place.y, thing.height},
            {-std::sin(toEye), std::cos(toEye), 0},
            kUp,
            layer};
}

void addSphere(Faces& faces, Point middle, double radius, Colour colour, const Lens& lens) {
    constexpr int kSteps = 10;
    Sheet sheet(faces, middle, lens.left * -1, lens.up, radius / kSteps);
    for (int step = 0; step < kSteps; ++step) {
        const double part = double(step) / kSteps, shift = radius * part * 0.42;
        sheet.disc({-shift * 0.7, shift}, radius * (1 - part * 0.88),
                   mixed(shaded(colour, 0.76 + part * 0.45), 0xFFFFFF, part * part * part * 0.8));
    }
}

void addBone(Faces& faces, const Thing& bone, const Lens& lens) {
    for (double along = -0.7; along < 0.71; along += 0.1) {
        const Place at = bone.place.ahead(along * bone.radius);
        addSphere(faces, {at.x, at.y, bone.height}, 14, kPink, lens);
    }
    for (const double end : {-0.9, 0.9}) {
        const Place at = bone.place.ahead(end * bone.radius);
        for (const double z : {-9, 11})
            addSphere(faces, {at.x, at.y, bone.height + z}, 17, 0xF2EEE8, lens);
    }
}

void addCard(Sheet sheet, const Thing& card, int design) {
    const double r = card.radius, cell = r * 0.32;
    for (const double side : {-1, 1})
        sheet.line({side * r * 0.8, 6 - card.height}, {side * r * 0.3, r}, 11, kWood);
    sheet.box(-r, -r, 2 * r, 2 * r, 0xFDFDFA);
    std::mt19937 random{uint32_t(design)};
    for (int row = 0; row < 5; ++row)
        for (int column = 0; column < 3; ++column)
            if (random() % 2)
                for (const int mirrored : {column, 4 - column})
                    sheet.box((mirrored - 2.5) * cell, (row - 2.5) * cell, cell, cell, kDark);
}

/// Sits on the floor with crossed legs. The sheet's origin is the middle of the face.
void addOwner(Sheet sheet, int who) {
    constexpr struct {
        Colour skin, hair, jumper;
    } kOwners[] = {
        {0xF3C9A5, 0x5A3826, kRust}, {0xC88F66, 0x26211F, kTeal}, {0xF6D5B8, 0xD9D6D2, 0x7A669E}};
    const auto [skin, hair, jumper] = kOwners[who];
    if (who == 0)
        sheet.line({0, 10}, {0, -50}, 250, hair);
    if (who == 2)
        sheet.disc({0, 135}, 52, shaded(hair, 0.9));
    sheet.oval({0, 22}, 114, 116, hair);
    sheet.line({0, -90}, {0, -160}, 62, shaded(skin, 0.88));
    sheet.line({0, -285}, {0, -460}, 270, jumper);
    sheet.oval({0, -156}, 44, 24, shaded(skin, 0.88));
    for (const double side : {-1, 1}) {
        sheet.line({side * 50, -560}, {side * 205, -570}, 135, 0x3F5577);
        sheet.line({side * 205, -585}, {side * -30, -612}, 92, shaded(0x3F5577, 1.1 + side * 0.08));
        sheet.oval({side * -85, -625}, 52, 32, kYellow);
    }
    sheet.line({-112, -225}, {-185, -390}, 76, shaded(jumper, 0.88)); // one hand on the knee,
    sheet.line({-185, -390}, {-170, -480}, 68, shaded(jumper, 0.88));
    sheet.disc({-166, -515}, 36, skin);
    sheet.line({112, -225}, {205, -320}, 76, shaded(jumper, 0.88)); // the other waves
    sheet.line({205, -320}, {245, -200}, 68, shaded(jumper, 0.94));
    sheet.oval({256, -148}, 36, 46, skin, 1, -0.25);

    sheet.oval({0, -4}, 96, 106, skin);
    sheet.oval({-38, 78}, 72, 36, hair, 1, 0.45);
    sheet.oval({52, 80}, 56, 30, hair, 1, -0.6);
    sheet.oval({0, -48}, 32, 24, 0xA8443C);
    sheet.box(-36, -44, 72, 24, skin);
    for (const double side : {-1, 1}) {
        sheet.oval({side * 60, -32}, 19, 13, mixed(skin, 0xE8705E, 0.35));
        if (who == 2) { // glasses
            sheet.disc({side * 38, 4}, 31, kDark);
            sheet.disc({side * 38, 4}, 26, mixed(skin, 0xFFFFFF, 0.4));
        }
        sheet.oval({side * 38, 4}, 9, 13, 0x2A211E);
    }
}

Area around(const Thing& thing) {
    const double x = thing.place.x, y = thing.place.y, r = thing.radius * 0.7;
    return {x - r, x + r, y - r, y + r, 0};
}

Scenery thingsOf(const Room& room, const Lens& lens) {
    Scenery out;
    const auto& [ball, bone, face, card, station] = room.things;
    for (const Thing* thing : {&ball, &bone, &card})
        if (thing->isThere)
            addShadow(out.flat, around(*thing));
    if (ball.isThere)
        addSphere(out.solid, {ball.place.x, ball.place.y, ball.height}, ball.radius, kPink, lens);
    if (bone.isThere)
        addBone(out.solid, bone, lens);
    if (card.isThere)
        addCard(sheetAt(out.solid, card, lens, 0.1), card, room.card);
    if (face.isThere)
        addOwner(sheetAt(out.solid, face, lens, 0.3), room.owner);

    const Place lamp = kSideTable.middle();
    const size_t shade = out.solid.size();
    addTurned(out.solid, lamp, {{650, 170}, {880, 105}}, 0xC9B592);
    if (!room.lampLit)
        return out;
    for (size_t i = shade; i < out.solid.size(); ++i)
        out.solid[i].colour = 0xFFF7C8;
    Sheet wall(out.flat, {kWalls.front, lamp.y, 780}, {0, -1, 0}, kUp);
    for (const double radius : {440, 350, 270})
        wall.oval({0, 0}, radius, radius, 0xFFF3B0, 0.2);
    return out;
}

} // namespace

void paintRoom(Canvas& canvas, const Room& room) {
    static const Scenery fixed = build();
    const Scenery things = thingsOf(room, canvas.lens());
    for (const Scenery* scenery : {&fixed, &things})
        for (const Face& face : scenery->flat)
            canvas.paint(face);
    for (const Face& face : fixed.solid)
        if (isTurnedTo(face, canvas.lens().eye))
            canvas.paintSolid(face);
    for (const Face& face : things.solid)
        canvas.paintSolid(face);
}

} // namespace standin
