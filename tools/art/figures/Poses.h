#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "tools/art/SourceFile.h"
#include "tools/art/figures/Skeleton.h"

namespace Art {

// How a figure stands at one moment: numbers that can be mixed.
class Pose {
public:
    explicit Pose(const Skeleton& skeleton);

    // The turn of a bone in degrees.
    Vector3 Turn(std::size_t bone) const { return At(3 * bone); }
    void SetTurn(std::size_t bone, const Vector3& degrees) { Set(3 * bone, degrees); }
    // How far the eyes are open, the mouth is open and the brows are up.
    Vector3 Face() const { return At(values_.size() - 5); }
    void SetFace(const Vector3& face) { Set(values_.size() - 5, face); }
    // Metres above the ground.
    float Lift() const { return values_[values_.size() - 2]; }
    void SetLift(float metres) { values_[values_.size() - 2] = metres; }
    // 1 for the usual height. At 1.1, the figure is a tenth taller, and thinner.
    float Length() const { return values_.back(); }
    void SetLength(float length) { values_.back() = length; }

    Pose Mirrored(const Skeleton& skeleton) const;

    // A smooth way from `from` to `to`. `before` and `after` are the poses beside them, with the times of
    // all.
    struct Stop {
        const Pose* Pose;
        float Time;
    };
    static Pose Between(const Stop& before, const Stop& from, const Stop& to, const Stop& after, float time);

private:
    Vector3 At(std::size_t i) const { return {values_[i], values_[i + 1], values_[i + 2]}; }
    void Set(std::size_t i, const Vector3& value) {
        values_[i] = value.X, values_[i + 1] = value.Y, values_[i + 2] = value.Z;
    }

    std::vector<float> values_;
};

using Poses = std::map<std::string, Pose, std::less<>>;

// Reads all files of a folder. Raises FormatException with file and line for a mistake in them.
Poses ReadPoses(const std::filesystem::path& folder, const Skeleton& skeleton);

}  // namespace Art
