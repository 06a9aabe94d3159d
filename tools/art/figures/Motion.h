#pragma once

#include "tools/art/figures/Body.h"

namespace Art {

// What one bone does in a clip. Each list has a value for each time, or is empty when the bone stays as it is
// at rest. In between, values change evenly.
struct BoneKeys {
    std::string Bone;
    std::vector<float> Times;  // in seconds, from 0 to the clip's length
    std::vector<Quaternion> Rotations;
    std::vector<Vector3> Places;
    std::vector<Vector3> Scales;
};

struct ClipKeys {
    std::string Name;
    float Seconds = 0;
    bool IsLoop = false;
    std::vector<BoneKeys> Bones;  // those that the clip moves
};

// Makes keys of the poses and clips in art/figures, whose page tells how they are written.
class Motion {
public:
    // Reads "poses", "clips" and "body.txt" in `folder`. FormatException with file and line when there is a
    // mistake in them.
    Motion(const std::filesystem::path& folder, const Skeleton& skeleton);

    // All clips, by their names.
    std::vector<ClipKeys> MakeClips() const;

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
        std::vector<std::size_t> Bones;
        std::vector<Stop> Stops;  // the first at 0 and the last at 1
    };
    std::size_t NextBone(Words& words) const;
    void ReadClip(const Varnis::TextNode& node, const std::string& file, const Poses& poses);
    ClipKeys MakeClip(const Clip& clip) const;
    Pose PoseAt(const Clip& clip, float time) const;

    const Skeleton& skeleton_;
    const Body body_;
    std::vector<Clip> clips_;
};

}  // namespace Art
