#pragma once
// Our robot, built of rounded boxes around the bones of partinfo/figure.h.

#include "model3d/figure.h"
#include "partinfo/figure.h"

namespace model3d::maker {

using partinfo::Offset;
using Rgb = uint32_t; ///< 0xRRGGBB

Colour rgb(Rgb colour);
/// From the robot's millimetres to the model's axes and units.
Vector inModel(Offset offset);

/// Parts that join one mesh, in the robot's millimetres.
class Parts {
public:
    enum class Finish {
        Matt,
        Outlined, ///< with a dark line around it, from wherever it is seen
        Glowing,
    };
    struct Box {
        Offset middle, half, rounding;
        double taper = 1; ///< how wide its top is, against its bottom
        double lean = 0;  ///< degrees about the axis that points ahead
    };

    explicit Parts(Mesh& mesh) : mesh_(mesh) {}
    void box(const Box& box, Rgb colour, Finish finish = Finish::Matt);
    void ball(Offset middle, double radius, Rgb colour, Finish finish = Finish::Matt);

private:
    void add(const Box& box, const Material& material, bool insideOut);

    Mesh& mesh_;
};

enum class Eyes { Open, Happy, Closed };

constexpr int kRightEyeId = 1106, kLeftEyeId = 1107;

/// Frames and joint records from one tree: record i belongs to frame i.
struct RobotModel {
    explicit RobotModel(Eyes eyes = Eyes::Open);

    /// What hangs on a joint of the part table; -1 for the body.
    Parts partsOf(int slot);
    std::string modelFile() const;
    std::string jointFile() const;

    Model model;

private:
    int addFrame(int parent, const std::string& name, Offset origin, JointRecord record = {});
    void addJoints(int parentSlot, int parentFrame);
    void shapeBody();
    void shapeHead(Eyes eyes);
    void shapeLeg(int leg);

    std::vector<JointRecord> records_{1};
    std::array<int, partinfo::kJointCount + 1> frames_{}; ///< the body's, then by slot
};

} // namespace model3d::maker
