#pragma once

#include "tools/art/figures/Poses.h"

namespace Art {

using Engine::Quaternion;

// All bones at one moment.
struct Frame {
    Vector3 Place;  // of the first bone
    Vector3 Scale;
    Vector3 Face;
    std::vector<Quaternion> Rotations;
};

// When the feet come down, as shares of a loop. Each foot stays down until the other one comes.
struct Steps {
    float Left;
    float Right;
};

// What weight does to a figure: it stands on the ground, and hair and ears swing. "body.txt" tells where it
// touches the ground and what hangs loose.
class Body {
public:
    enum class Ground { Below, Far };  // far below somebody in the air

    // Raises FormatException with file and line for a mistake in the file.
    Body(const std::filesystem::path& file, const Skeleton& skeleton);

    Frame Stand(const Pose& pose, Ground ground) const;
    // `time` is a share of the loop.
    Frame Walk(const Pose& pose, const Steps& steps, float time) const;

    // `seconds` is the time between two frames. The figure moves at `speed`, in metres a second, and what
    // swings stays behind.
    void LetSwing(std::vector<Frame>& frames, float seconds, const Vector3& speed, bool isLoop) const;

private:
    // Something that hangs at the joint of its bone and follows the bone late.
    struct Swing {
        std::uint8_t Bone;
        Vector3 Tip;  // from the joint
        float Beats;  // swings in a second
        float Calm;   // how soon it comes to rest; at 1 without swinging back
    };
    // A ball at a bone, which rests on the ground and must not sink into it.
    struct Sole {
        std::uint8_t Bone;
        Vector3 Centre;  // from the joint
        float Radius;
    };

    std::vector<Matrix> Place(const Frame& frame) const;
    Frame FrameOf(const Pose& pose) const;
    float Lowest(const Frame& frame) const;
    float Lowest(const Frame& frame, std::string_view bone) const;
    void BendKnee(const Pose& pose, std::string_view leg, std::string_view foot, Frame& frame) const;

    const Skeleton& skeleton_;
    std::vector<Swing> swings_;
    std::vector<Sole> soles_;
};

}  // namespace Art
