#pragma once

#include <memory>

#include "platform/engine/animation/AnimatorController.h"
#include "tools/art/figures/Body.h"

namespace Art {

// Makes clips of the poses in art/figures, whose page tells how they are written.
class Motion {
public:
    // Reads "poses", "clips" and "body.txt" in `folder`. Raises FormatException with file and line for a
    // mistake in them.
    Motion(const std::filesystem::path& folder, const Skeleton& skeleton);

    // All clips, sorted by name. Clips whose names end with `whose` lose that ending: with "Girl",
    // "f_ShowGirl" is called "f_Show".
    std::vector<std::shared_ptr<Engine::AnimationClip>> MakeClips(std::string_view whose = {}) const;

private:
    struct Stop {
        float Time;
        Art::Pose Pose;
    };
    // A bone that turns evenly from the beginning to the end of a clip, in addition to its poses.
    struct Turn {
        std::size_t Bone;
        Vector3 Degrees;
    };
    struct Clip {
        std::string Name;
        float Seconds = 1;
        bool IsLoop = false;
        Body::Ground Ground = Body::Ground::Below;
        std::optional<Art::Steps> Steps;
        Vector3 Speed;  // metres a second, of the whole figure; hair and ears stay behind
        std::vector<Turn> Turns;
        std::vector<float> Blinks;  // shares of the clip at which the eyes are shut for a moment
        std::vector<std::size_t> Bones;
        std::vector<Stop> Stops;  // the first at 0 and the last at 1
    };
    std::size_t NextBone(Words& words) const;
    void ReadClip(const Varnis::TextNode& node, const std::string& file, const Poses& poses);
    std::shared_ptr<Engine::AnimationClip> MakeClip(const Clip& clip) const;
    Pose PoseAt(const Clip& clip, float time) const;

    const Skeleton& skeleton_;
    const Body body_;
    std::vector<Clip> clips_;
};

// Reads a controller, which decides when a figure shows which clip, from a file of its fields. Raises
// FormatException with file and line for a mistake in it.
std::shared_ptr<Engine::AnimatorController> ReadController(
    const std::filesystem::path& file, const std::vector<std::shared_ptr<Engine::AnimationClip>>& clips);

}  // namespace Art
