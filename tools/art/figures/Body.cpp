/*
 * Turns poses into frames that obey weight. FrameOf translates a pose into one rotation for each
 * bone, Place multiplies these into matrices, and Lowest uses them to measure how far down the
 * soles reach. Stand and Walk shift the first bone by the result, and Walk then bends the knees.
 * LetSwing comes last and needs the whole row of frames, because where a tip swings depends on
 * where it was before; it replaces the rotations of the swinging bones.
 */
#include "tools/art/figures/Body.h"

#include <algorithm>
#include <cmath>

namespace Art {

namespace {

namespace Space = Engine::Space;

// The shortest turn from one direction to another.
Quaternion TurnBetween(const Vector3& from, const Vector3& to) {
    const Vector3 a = Vector3::Normalize(from), b = Vector3::Normalize(to);
    const Vector3 axis = Vector3::Cross(a, b);
    // No angle is needed: from X to Y the cross product is (0, 0, 1) and the dot product 0, and
    // (0, 0, 1, 1) normalized is a turn by 90 degrees about Z.
    return Quaternion::Normalize({axis.X, axis.Y, axis.Z, 1 + Vector3::Dot(a, b)});
}

}  // namespace

Body::Body(const std::filesystem::path& file, const Skeleton& skeleton) : skeleton_(skeleton) {
    for (const Varnis::TextNode& section : ReadSource(file)) {
        for (const Varnis::TextNode& line : section.Parts) {
            Words words(line.Value, {file.string(), line.Line});
            const std::optional<std::uint8_t> bone = skeleton_.Find(line.Name);
            // LetSwing turns a bone in the space of its parent, so a bone without one cannot
            // swing.
            if (!bone || !skeleton_.Bones()[*bone].Parent)
                Refuse(words.Where(), "there is no bone \"" + line.Name + "\" below another one");
            const Vector3 place = words.NextVector("the place");
            if (section.Name == "swings") {
                const float beats = words.NextNumber("how often it swings");
                swings_.push_back({*bone, place, beats, words.NextNumber("how calm it is")});
            } else if (section.Name == "stands") {
                soles_.push_back({*bone, place, words.NextNumber("the radius")});
            } else {
                Refuse({file.string(), section.Line}, "a body has no \"" + section.Name + "\"");
            }
            words.End();
        }
    }
    // Without soles, Lowest would return its start value of 1000, and Stand would sink the figure
    // by about as much.
    if (soles_.empty()) Refuse({file.string(), 1}, "the body stands on nothing");
}

std::vector<Matrix> Body::Place(const Frame& frame) const {
    std::vector<Matrix> places;
    // Parents have to come before their children in the skeleton, since a child needs the finished
    // matrix of its parent. The scale enters at the bone without a parent and reaches the others
    // through the product.
    for (std::size_t i = 0; i < skeleton_.Bones().size(); ++i) {
        const Skeleton::Bone& bone = skeleton_.Bones()[i];
        places.push_back(bone.Parent
                             ? Space::Place(bone.Place, frame.Rotations[i], Vector3(1)) * places[*bone.Parent]
                             : Space::Place(frame.Place, frame.Rotations[i], frame.Scale));
    }
    return places;
}

Frame Body::FrameOf(const Pose& pose) const {
    // Keeps the volume of a stretched figure: at length 4 the width is 0.5, and 0.5 * 4 * 0.5 is
    // 1. The length must be above 0.
    const float width = 1 / std::sqrt(pose.Length());
    Frame frame{{0, pose.Lift(), 0}, {width, pose.Length(), width}, pose.Face(), {}};
    for (std::size_t i = 0; i < skeleton_.Bones().size(); ++i)
        frame.Rotations.push_back(Space::Euler(pose.Turn(i)));
    return frame;
}

float Body::Lowest(const Frame& frame) const {
    float lowest = 1e3f;
    for (const Sole& sole : soles_)
        lowest = std::min(lowest, Lowest(frame, skeleton_.Bones()[sole.Bone].Name));
    return lowest;
}

float Body::Lowest(const Frame& frame, std::string_view bone) const {
    // Computed anew in each call, because BendKnee changes rotations between two calls. A bone
    // without a sole gives 1000.
    const std::vector<Matrix> places = Place(frame);
    float lowest = 1e3f;
    for (const Sole& sole : soles_)
        if (skeleton_.Bones()[sole.Bone].Name == bone)
            lowest = std::min(lowest, Vector3::Transform(sole.Centre, places[sole.Bone]).Y - sole.Radius);
    return lowest;
}

Frame Body::Stand(const Pose& pose, Ground ground) const {
    Frame frame = FrameOf(pose);
    // The frame contains the lift already, so adding this brings the lowest sole to the height of
    // the lift: with a lift of 0.2 and a lowest point at 0.3, it is -0.1.
    const float rise = pose.Lift() - Lowest(frame);
    // A figure in the air may draw up its feet, but must not sink into the ground.
    if (ground == Ground::Below || rise > 0) frame.Place.Y += rise;
    return frame;
}

Frame Body::Walk(const Pose& pose, const Steps& steps, float time) const {
    // `right` is the share of the weight on the right foot. It changes shortly before the other foot comes
    // down.
    constexpr float change = 0.08f;
    // The share of a loop since the foot last came down, from 0 to below 1: at time 0.1, a step at
    // 0.6 gives 0.5.
    const auto since = [&](float step) { return time - step - std::floor(time - step); };
    const auto changed = [&](float step) {
        return std::clamp((since(step) - (1 - change)) / change, 0.0f, 1.0f);
    };
    const bool isOnLeft = since(steps.Left) < since(steps.Right);
    // With the left step at 0, the right one at 0.5 and a time of 0.46, the right foot came down
    // 0.96 ago, and (0.96 - 0.92) / 0.08 puts half of the weight on it.
    const float right = isOnLeft ? changed(steps.Right) : 1 - changed(steps.Left);

    Frame frame = FrameOf(pose);
    // Blending both heights, instead of taking the lower one, keeps the body from jumping when the
    // weight changes feet. A foot may get below the ground by this, so the knees are bent after
    // the shift.
    const float lowest = Lowest(frame, "footL") * (1 - right) + Lowest(frame, "footR") * right;
    frame.Place.Y += pose.Lift() - lowest;
    BendKnee(pose, "legL", "footL", frame);
    BendKnee(pose, "legR", "footR", frame);
    return frame;
}

// Bends the knee until the foot is out of the ground.
void Body::BendKnee(const Pose& pose, std::string_view leg, std::string_view foot, Frame& frame) const {
    const std::uint8_t upper = *skeleton_.Find(leg), lower = *skeleton_.Find(foot);
    // Each try starts from the pose, so that the bends do not add up. The lower bone turns by
    // twice the angle of the upper one, in the other direction. The last try is at 58 degrees,
    // even if the foot is still too low.
    for (float bend = 0; bend < 60 && Lowest(frame, foot) < -0.001f; bend += 2) {
        frame.Rotations[upper] = Space::Euler(pose.Turn(upper) - Vector3(bend, 0, 0));
        frame.Rotations[lower] = Space::Euler(pose.Turn(lower) + Vector3(2 * bend, 0, 0));
    }
}

// Each tip is drawn to where the pose wants it, as by a spring.
void Body::LetSwing(std::vector<Frame>& frames, float seconds, const Vector3& speed, bool isLoop) const {
    constexpr int substeps = 8;
    constexpr float drag = 0.016f;  // of the air, in seconds
    const float time = seconds / substeps;
    std::vector<std::vector<Matrix>> places;
    // Taken before anything swings, so the swings do not influence each other.
    for (const Frame& frame : frames) places.push_back(Place(frame));

    for (const Swing& swing : swings_) {
        const Skeleton::Bone& bone = skeleton_.Bones()[swing.Bone];
        const float pull = 2 * 3.14159265f * swing.Beats;
        const auto wanted = [&](std::size_t frame) {
            return Vector3::Transform(swing.Tip, places[frame][swing.Bone]) - speed * drag;
        };
        Vector3 tip = wanted(0), tipSpeed;
        // A loop is played several times, so that its end fits its beginning.
        for (int rounds = isLoop ? 6 : 1; rounds > 0; --rounds)
            for (std::size_t i = 0; i < frames.size(); ++i) {
                // Nothing moves at the first frame. In a loop it is the same moment as the last
                // one, so the tip carries over from round to round.
                for (int part = 1; i > 0 && part <= substeps; ++part) {
                    const Vector3 target =
                        Vector3::Lerp(wanted(i - 1), wanted(i), static_cast<float>(part) / substeps);
                    // A damped spring, with `pull` as its angular frequency. The speed changes
                    // before the place does, which keeps the spring from gaining strength through
                    // the finite steps.
                    const Vector3 push = (target - tip) * (pull * pull) - tipSpeed * (2 * swing.Calm * pull);
                    tipSpeed = tipSpeed + push * time;
                    tip = tip + tipSpeed * time;
                }
                // Earlier rounds only let the spring settle.
                if (rounds > 1) continue;
                // The rotation of a bone applies in the space of its parent, from the joint. Only
                // the direction to the tip counts, so the bone keeps its length.
                const Matrix parent = places[i][*bone.Parent];
                frames[i].Rotations[swing.Bone] =
                    TurnBetween(swing.Tip, Vector3::Transform(tip, Space::Invert(parent)) - bone.Place);
            }
    }
}

}  // namespace Art
