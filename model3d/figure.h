#pragma once
// A model with its joints.

#include "model3d/model.h"

namespace model3d {

/// What the operations of the library answer.
enum Result : int {
    kOk = 0,
    kUnreadable = -1,
    kNoWindow = -4,
    kNoModel = -5,
    kNoSuchPart = -7,
};

inline constexpr char kModelFile[] = "GD000011.X", kJointFile[] = "JL000011.DAT";
constexpr int kBodyId = 1000;
constexpr size_t kJointFileHeader = 8;

/// The joint file is a row of these. It walks the frames of the model blindly, in their order.
struct JointRecord {
    enum Flags : uint8_t { Coloured = 1, AlsoColoured = 4, ColouredWithAngle = 8 };

    int32_t id = 0; ///< 0: a frame that is no joint
    char name[260] = {};
    int32_t sibling = kNone;        ///< the record of the next frame beside this one
    int32_t child = kNone;          ///< of the first frame inside it
    int32_t sameFrameChild = kNone; ///< of a further joint that moves the same frame
    float home = 0;                 ///< degrees
    uint8_t axisType = 0, flags = 0, padding[2] = {};
    float angle = 0; ///< in which the frame is modelled
    uint32_t unused = 0;
};
static_assert(sizeof(JointRecord) == 292);

class Figure {
public:
    /// None when one of its two files cannot be read. Textures come from that folder alone.
    static std::optional<Figure> load(const std::string& folder);
    /// None without a first record.
    static std::optional<Figure> join(Model model, std::string_view jointFile);

    /// Degrees; an angle that is no finite number is ignored, here and for the body.
    Result turnJoint(int id, float angle);
    Result turnBody(Vector angles);
    Vector bodyAngles() const { return bodyAngles_; }
    void goHome();

    /// The material of a part that has one of the flags; null for all others.
    Material* materialOf(int id, uint8_t flags);

    /// For each frame, with the body turned further and standing on its lowest point at `offset`.
    std::vector<Matrix> placements(Vector rotation, Vector offset);
    const Model& model() const { return model_; }

private:
    struct Joint {
        int id, frame, parent;
        float angle, home;
        uint8_t axisType, flags;
    };
    class Builder;

    Joint* find(int id);
    Result turn(Joint& joint, float angle);
    Frame& frameOf(const Joint& joint) { return model_.frames[size_t(joint.frame)]; }

    Model model_;
    std::vector<Joint> joints_;      ///< depth first
    std::vector<int> childrenFirst_; ///< the order in which they go home
    Matrix loadedBody_;
    Vector bodyAngles_;
};

} // namespace model3d
