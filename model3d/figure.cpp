#include "model3d/figure.h"

#include <algorithm>
#include <cstring>
#include <map>

#include "model3d/texture.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace model3d {
namespace {

constexpr uint64_t kLargestFile = 32 << 20;
constexpr int kDeepest = 200;

/// Types from 6 on follow the angle of the parent joint, for two joints on one frame.
std::optional<Vector> axisOf(uint8_t type, double parentDegrees) {
    const double c = std::cos(radians(parentDegrees)), s = std::sin(radians(parentDegrees));
    const Vector axes[] = {
        {1, 0, 0},  {-1, 0, 0},  {0, 1, 0},  {0, -1, 0},  {0, 0, 1},  {0, 0, -1},  // 0
        {c, s, 0},  {c, -s, 0},  {c, 0, s},  {c, 0, -s},  {s, c, 0},  {-s, c, 0},  // 6
        {0, c, s},  {0, c, -s},  {s, 0, c},  {-s, 0, c},  {0, s, c},  {0, -s, c},  // 12
        {-c, s, 0}, {-c, -s, 0}, {-c, 0, s}, {-c, 0, -s}, {s, -c, 0}, {-s, -c, 0}, // 18
        {0, -c, s}, {0, -c, -s}, {s, 0, -c}, {-s, 0, -c}, {0, s, -c}, {0, -s, -c}, // 24
    };
    return type < std::size(axes) ? std::optional(axes[type]) : std::nullopt;
}

/// So that the difference of two angles keeps its precision.
float withinATurn(float degrees) {
    return std::isfinite(degrees) ? std::fmod(degrees, 360.f) : 0;
}

std::optional<std::string> readIn(const std::string& folder, std::string_view name) {
    const std::string path = platform::findForReading(platform::joinPath(folder, name));
    return platform::isFile(path) ? platform::readFile(path, kLargestFile) : std::nullopt;
}

void loadTextures(Model& model, const std::string& folder) {
    std::map<std::string, std::shared_ptr<const Texture>> loaded;
    for (Frame& frame : model.frames)
        for (Mesh& mesh : frame.meshes)
            for (auto& [material, corners] : mesh.surfaces) {
                const std::string& path = material.textureName;
                const std::string name = path.substr(path.find_last_of("/\\") + 1);
                if (!name.empty() && !loaded.contains(name))
                    loaded[name] = Texture::load(platform::joinPath(folder, name));
                material.texture = loaded[name];
            }
}

} // namespace

class Figure::Builder {
public:
    Builder(Figure& figure, std::string_view records)
        : figure_(figure), records_(records), isUsed_(records.size() / sizeof(JointRecord)) {}

    /// A record with its siblings. A branch ends at a record or frame that is not there, and at a
    /// record that has been used.
    void add(int32_t index, int parent, int frame, int depth) {
        auto& joints = figure_.joints_;
        while (size_t(index) < isUsed_.size() && !isUsed_[size_t(index)] && frame != kNone &&
               depth < kDeepest) {
            isUsed_[size_t(index)] = true;
            JointRecord record;
            memcpy(&record, &records_[size_t(index) * sizeof record], sizeof record);
            const int joint = int(joints.size());
            joints.push_back({record.id, frame, parent, withinATurn(record.angle), record.home,
                              record.axisType, record.flags});
            const Frame& own = figure_.frameOf(joints.back());
            add(record.sameFrameChild, joint, frame, depth + 1);
            add(record.child, joint, own.firstChild, depth + 1);
            figure_.childrenFirst_.push_back(joint);
            index = record.sibling;
            frame = own.nextSibling;
        }
    }

private:
    Figure& figure_;
    std::string_view records_;
    std::vector<bool> isUsed_;
};

std::optional<Figure> Figure::load(const std::string& folder) {
    const std::string native = folder.empty() ? "." : platform::nativePath(folder);
    const auto text = readIn(native, kModelFile), joints = readIn(native, kJointFile);
    auto model = text && joints ? readXFile(*text) : std::nullopt;
    if (!model)
        return {};
    loadTextures(*model, native);
    return join(std::move(*model), *joints);
}

std::optional<Figure> Figure::join(Model model, std::string_view jointFile) {
    if (jointFile.size() < kJointFileHeader + sizeof(JointRecord))
        return {};
    Figure figure;
    figure.model_ = std::move(model);
    Builder(figure, jointFile.substr(kJointFileHeader)).add(0, kNone, 0, 0);
    if (const Joint* body = figure.find(kBodyId))
        figure.loadedBody_ = figure.frameOf(*body).matrix;
    return figure;
}

Figure::Joint* Figure::find(int id) {
    const auto found = std::ranges::find(joints_, id, &Joint::id);
    return found == joints_.end() ? nullptr : &*found;
}

Result Figure::turnJoint(int id, float angle) {
    Joint* joint = find(id);
    return joint ? turn(*joint, angle) : kNoSuchPart;
}

Result Figure::turn(Joint& joint, float angle) {
    if (joint.id == 0 || !std::isfinite(angle))
        return kOk;
    const auto axis =
        axisOf(joint.axisType, joint.parent == kNone ? 0 : joints_[size_t(joint.parent)].angle);
    if (!axis)
        return kNoSuchPart;
    angle = withinATurn(angle);
    Matrix& matrix = frameOf(joint).matrix;
    matrix = matrix.turnedInPlace(Matrix::rotation(*axis, double(angle) - joint.angle));
    joint.angle = angle;
    return kOk;
}

Result Figure::turnBody(Vector angles) {
    const Joint* body = find(kBodyId);
    if (!body)
        return kNoSuchPart;
    if (angles.isFinite()) {
        frameOf(*body).matrix = loadedBody_.turnedInPlace(Matrix::rotation(angles));
        bodyAngles_ = angles;
    }
    return kOk;
}

void Figure::goHome() {
    for (const int index : childrenFirst_)
        turn(joints_[size_t(index)], joints_[size_t(index)].home);
    turnBody({});
}

Material* Figure::materialOf(int id, uint8_t flags) {
    const Joint* joint = find(id);
    if (!joint || !(joint->flags & flags) || frameOf(*joint).firstChild == kNone)
        return nullptr;
    auto& meshes = model_.frames[size_t(frameOf(*joint).firstChild)].meshes;
    return meshes.empty() ? nullptr : &meshes[0].surfaces[0].material;
}

std::vector<Matrix> Figure::placements(Vector rotation, Vector offset) {
    const Joint* body = find(kBodyId);
    Matrix& matrix = model_.frames[body ? size_t(body->frame) : 0].matrix;
    const Matrix kept = matrix;
    matrix = kept.turnedInPlace(Matrix::rotation(rotation));

    std::optional<double> lowest;
    const std::vector<Matrix> turned = model_.placements();
    for (size_t i = 0; i < turned.size(); ++i)
        for (const Mesh& mesh : model_.frames[i].meshes)
            for (const Vertex& vertex : mesh.vertices)
                lowest = std::min(lowest.value_or(HUGE_VAL), turned[i].point(vertex.place).y);
    matrix = matrix * Matrix::translation(offset - Vector{0, lowest.value_or(0), 0});
    std::vector<Matrix> placed = model_.placements();
    matrix = kept;
    return placed;
}

} // namespace model3d
