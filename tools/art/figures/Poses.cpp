/*
 * Keeps a pose as one flat row of numbers, so that two poses can be mixed number by number without
 * regard to their meaning. ReadPoses fills such rows from text, each starting from rest or from a
 * pose read earlier. Poses that are mixed must come from the same skeleton, as the row's length
 * depends on its bones.
 */
#include "tools/art/figures/Poses.h"

namespace Art {

// Three turns for each bone, then three numbers for the face, the lift and the length. With 2
// bones there are 11: the face starts at 6, the lift is at 9 and the length at 10. Turns and lift
// start at 0.
Pose::Pose(const Skeleton& skeleton) : values_(3 * skeleton.Bones().size() + 5) {
    SetFace({1, 0, 0});
    SetLength(1);
}

Pose Pose::Mirrored(const Skeleton& skeleton) const {
    Pose mirrored = *this;
    // A reflection from left to right keeps turns about X and reverses those about Y and Z: (10,
    // 20, 30) on one side becomes (10, -20, -30) on the other. Turns are read from this pose and
    // written to the copy, so no side is overwritten too early. Each bone with L or R at its end
    // needs a partner, because the result of Find is used unchecked.
    for (std::size_t i = 0; i < skeleton.Bones().size(); ++i)
        mirrored.SetTurn(i, Turn(*skeleton.Find(OtherSide(skeleton.Bones()[i].Name))) * Vector3(1, -1, -1));
    return mirrored;
}

Pose Pose::Between(const Stop& before, const Stop& from, const Stop& to, const Stop& after, float time) {
    const float length = to.Time - from.Time;
    // The share of the way, from 0 to 1. The two stops must have different times.
    const float t = (time - from.Time) / length, u = 1 - t;
    Pose mixed = *from.Pose;
    for (std::size_t i = 0; i < mixed.values_.size(); ++i) {
        const float a = from.Pose->values_[i], b = to.Pose->values_[i];
        // The speed at a stop leads from the pose before it to the one after it.
        const auto speed = [&](const Stop& first, const Stop& last) {
            return last.Time > first.Time
                       ? (last.Pose->values_[i] - first.Pose->values_[i]) / (last.Time - first.Time) * length
                       : 0;
        };
        // Where the neighbour is the same pose object, the movement comes to rest at that stop.
        // The pointers are compared, not the numbers.
        const float leaving = before.Pose == from.Pose ? 0 : speed(before, to);
        const float arriving = after.Pose == to.Pose ? 0 : speed(from, after);
        // A cubic curve that gives a at t = 0 and b at t = 1. From 0 to 10 with both speeds 0, a
        // quarter of the time gives 0.0625 * 2.5 * 10, about 1.56. The speeds are changes over the
        // whole span, hence the factor `length` above.
        mixed.values_[i] = u * u * ((1 + 2 * t) * a + t * leaving) + t * t * ((1 + 2 * u) * b - u * arriving);
    }
    return mixed;
}

Poses ReadPoses(const std::filesystem::path& folder, const Skeleton& skeleton) {
    Poses poses;
    for (const std::filesystem::path& file : SourcesIn(folder)) {
        for (const Varnis::TextNode& node : ReadSource(file)) {
            const Place place{file.string(), node.Line};
            Pose pose(skeleton);
            // The value names another pose, from which this one differs.
            if (!node.Value.empty()) {
                const auto base = poses.find(node.Value);
                if (base == poses.end())
                    Refuse(place, "there is no pose \"" + node.Value + "\" before this one");
                // A copy, so the lines below change this pose and leave its base as it is.
                pose = base->second;
            }
            for (const Varnis::TextNode& line : node.Parts) {
                Words words(line.Value, {file.string(), line.Line});
                if (line.Name == "lift") {
                    pose.SetLift(words.NextNumber("the height"));
                } else if (line.Name == "long") {
                    pose.SetLength(words.NextNumber("the length"));
                    if (!(pose.Length() > 0)) Refuse(words.Where(), "the length is not larger than 0");
                } else if (line.Name == Skeleton::Face) {
                    // This must be asked before the bones, because the skeleton has a bone of this
                    // name too, and its values belong in the face.
                    pose.SetFace(words.NextVector("how far eyes and mouth are open and the brows are up"));
                } else if (const auto bone = skeleton.Find(line.Name)) {
                    pose.SetTurn(*bone, words.NextVector("the turn"));
                } else {
                    Refuse(words.Where(), "there is no bone \"" + line.Name + "\"");
                }
                words.End();
            }
            if (!poses.emplace(node.Name, std::move(pose)).second)
                Refuse(place, "there is already a pose \"" + node.Name + "\"");
        }
    }
    return poses;
}

}  // namespace Art
