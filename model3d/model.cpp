#include "model3d/model.h"

#include <algorithm>

namespace model3d {

Colour colourOf(COLORREF colour) {
    return {GetRValue(colour) / 255.0, GetGValue(colour) / 255.0, GetBValue(colour) / 255.0};
}

COLORREF colorRefOf(Colour colour) {
    const auto byte = [](double part) { return unsigned(std::clamp(part, 0.0, 1.0) * 255 + 0.5); };
    return RGB(byte(colour.x), byte(colour.y), byte(colour.z));
}

Model::Model() : frames(1) {
    frames[0].name = "D3DFile_Root";
}

int Model::addFrame(int parent, std::string name) {
    const int index = int(frames.size());
    frames.push_back({std::move(name), {}, {}, parent});
    int* link = &frames[size_t(parent)].firstChild;
    while (*link != kNone)
        link = &frames[size_t(*link)].nextSibling;
    return *link = index;
}

std::vector<Matrix> Model::placements() const {
    std::vector<Matrix> all;
    for (const Frame& frame : frames)
        all.push_back(frame.parent == kNone ? frame.matrix
                                            : frame.matrix * all[size_t(frame.parent)]);
    return all;
}

} // namespace model3d
