#pragma once

#include "platform/engine/scene/Space.h"

namespace Engine {

// The place of a bone, relative to its parent.
struct BonePose {
    Vector3 Position;
    Quaternion Rotation = Quaternion::Identity;
    Vector3 Scale{1};

    void Describe(auto& fields) {
        fields("position", Position);
        fields("rotation", Rotation);
        fields("scale", Scale);
    }
    friend bool operator==(const BonePose&, const BonePose&) = default;

    // A pose between two others: `share` is 0 at `a` and 1 at `b`. The rotation takes the shorter way.
    static BonePose Mix(const BonePose& a, const BonePose& b, float share) {
        const float other = Quaternion::Dot(a.Rotation, b.Rotation) < 0 ? -share : share;
        return {a.Position + (b.Position - a.Position) * share,
                Quaternion::Normalize(a.Rotation * (1 - share) + b.Rotation * other),
                a.Scale + (b.Scale - a.Scale) * share};
    }
    // `pose`, changed by the difference between `moved` and `rest`.
    static BonePose Add(const BonePose& pose, const BonePose& rest, const BonePose& moved) {
        return {pose.Position + moved.Position - rest.Position,
                pose.Rotation * (Quaternion::Conjugate(rest.Rotation) * moved.Rotation),
                pose.Scale + moved.Scale - rest.Scale};
    }
};

}  // namespace Engine
