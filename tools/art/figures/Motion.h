#pragma once

#include <memory>

#include "platform/engine/animation/AnimatorController.h"
#include "tools/art/figures/Body.h"

namespace Art {

// Makes clips of the poses in art/figures, whose page tells how they are written.
class Motion {
public:
    // Reads "poses", "clips" and "body.txt" in `folder`. FormatException with file and line when there is a
    // mistake in them.
    Motion(const std::filesystem::path& folder, const Skeleton& skeleton);

    // All clips, by their names. What "Girl" does in a way of her own ("f_ShowGirl") has for her the name of
    // what everybody does ("f_Show").
    std::vector<std::shared_ptr<Engine::AnimationClip>> MakeClips(std::string_view whose = {}) const;

private:
    struct Stop {
        float Time;
        Art::Pose Pose;
    };
    // Evenly from the beginning to the end, besides what the poses want.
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
        Vector3 Speed;  // of the whole figure; hair and ears stay behind
        std::vector<Turn> Turns;
        std::vector<float> Blinks;  // when the eyes are shut for a moment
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

// Which of the clips somebody shows when, from a file of the fields of an AnimatorController. FormatException
// with file and line when there is a mistake in it.
std::shared_ptr<Engine::AnimatorController> ReadController(
    const std::filesystem::path& file, const std::vector<std::shared_ptr<Engine::AnimationClip>>& clips);

}  // namespace Art
