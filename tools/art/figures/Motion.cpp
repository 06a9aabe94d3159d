/*
 * Makes animation clips from written poses. The constructor reads all poses first, since ReadClip
 * looks them up by name, and keeps the clips as stops in time. MakeClips then samples each one:
 * PoseAt blends the stops, Body puts the pose on the ground, and LetSwing works over all frames
 * before they become bone poses. ReadController is separate and connects a controller to clips
 * that are already made.
 */
#include "tools/art/figures/Motion.h"

#include <algorithm>
#include <cmath>

#include "framework/engine/TextFields.h"

namespace Art {

using Varnis::Engine3D::TextFields;
using Varnis::Engine3D::TextNames;

namespace {

using Engine::AnimationClip;
using Varnis::TextNode;

constexpr int FramesPerSecond = 30;
constexpr float BlinkSeconds = 0.1f;  // until the eyes are shut

}  // namespace

// The skeleton is kept by reference, here and in the body, and has to outlive this object.
Motion::Motion(const std::filesystem::path& folder, const Skeleton& skeleton)
    : skeleton_(skeleton), body_(folder / "body.txt", skeleton) {
    const Poses poses = ReadPoses(folder / "poses", skeleton);
    for (const std::filesystem::path& file : SourcesIn(folder / "clips"))
        for (const TextNode& node : ReadSource(file)) ReadClip(node, file.string(), poses);
    std::ranges::sort(clips_, {}, &Clip::Name);
}

std::size_t Motion::NextBone(Words& words) const {
    const std::string_view name = words.Next("a bone");
    const auto bone = skeleton_.Find(name);
    if (!bone) Refuse(words.Where(), "there is no bone \"" + std::string(name) + "\"");
    return *bone;
}

void Motion::ReadClip(const TextNode& node, const std::string& file, const Poses& poses) {
    Clip& clip = clips_.emplace_back();
    clip.Name = node.Name;
    // A clip moves all bones unless a line "only" replaces this list.
    for (std::size_t i = 0; i < skeleton_.Bones().size(); ++i) clip.Bones.push_back(i);
    for (const TextNode& line : node.Parts) {
        Words words(line.Value, {file, line.Line});
        // Reads an optional last word: false if the line has ended, true if the word stands there,
        // and a refusal for anything else.
        const auto has = [&](std::string_view word) {
            if (words.IsAtEnd()) return false;
            if (words.Next("") != word)
                Refuse(words.Where(), "only \"" + std::string(word) + "\" may stand there");
            return true;
        };
        if (line.Name == "seconds") {
            clip.Seconds = words.NextNumber("the length");
            // Written as a negation so that it refuses NaN too.
            if (!(clip.Seconds > 0)) Refuse(words.Where(), "a clip is longer than 0 seconds");
            clip.IsLoop = has("loop");
        } else if (line.Name == "in air") {
            clip.Ground = Body::Ground::Far;
        } else if (line.Name == "steps") {
            const float left = words.NextNumber("when the left foot comes down");
            clip.Steps = {left, words.NextNumber("when the right foot comes down")};
        } else if (line.Name == "speed") {
            clip.Speed = words.NextVector("the speed");
        } else if (line.Name == "blink") {
            while (!words.IsAtEnd()) clip.Blinks.push_back(words.NextNumber("the time of a blink"));
        } else if (line.Name == "turn") {
            const std::size_t bone = NextBone(words);
            clip.Turns.push_back({bone, words.NextVector("the turn")});
        } else if (line.Name == "only") {
            clip.Bones.clear();
            while (!words.IsAtEnd()) clip.Bones.push_back(NextBone(words));
        } else {
            // In all other lines the name is itself the time of a pose, so it is read as words of
            // its own. A misspelt keyword ends up here as well.
            Words time(line.Name, words.Where());
            const float when = time.NextNumber("the time of a pose");
            time.End();
            const std::string_view name = words.Next("a pose");
            const auto pose = poses.find(name);
            if (pose == poses.end()) Refuse(words.Where(), "there is no pose \"" + std::string(name) + "\"");
            // The first pose has to be at 0 and each later one after its predecessor. Times of 0,
            // 0.4 and 0.4 are refused, so no two stops enclose an empty span.
            if (clip.Stops.empty() ? when != 0 : !(when > clip.Stops.back().Time))
                Refuse(words.Where(), "times lead from 0 to 1");
            clip.Stops.push_back({when, has("mirrored") ? pose->second.Mirrored(skeleton_) : pose->second});
        }
        words.End();
    }
    if (clip.Stops.empty()) Refuse({file, node.Line}, "the clip has no pose");
    // These steps wait for the end of the clip, because "seconds" with its "loop" may follow the
    // poses. A loop with poses at 0 and 0.5 gets the first one again at 1; without "loop", the
    // pose of 0.5 is held until 1. Either way there are at least two stops afterwards, which
    // PoseAt relies on.
    if (clip.IsLoop && clip.Stops.back().Time < 1) clip.Stops.push_back({1, clip.Stops.front().Pose});
    if (clip.Stops.back().Time > 1) Refuse({file, node.Line}, "times lead from 0 to 1");
    if (clip.Stops.back().Time < 1) clip.Stops.push_back({1, clip.Stops.back().Pose});
}

std::vector<std::shared_ptr<AnimationClip>> Motion::MakeClips(std::string_view whose) const {
    std::vector<std::shared_ptr<AnimationClip>> made;
    for (const Clip& clip : clips_) {
        made.push_back(MakeClip(clip));
        // Only the made clip is renamed, so the same Motion can serve several endings. With "Boy",
        // "f_ShowBoy" becomes "f_Show" and "f_ShowGirl" keeps its name.
        if (!whose.empty() && clip.Name.ends_with(whose))
            made.back()->SetName(clip.Name.substr(0, clip.Name.size() - whose.size()));
    }
    return made;
}

Pose Motion::PoseAt(const Clip& clip, float time) const {
    const std::vector<Stop>& stops = clip.Stops;
    // Finds the stop that ends the current span, never the first one. With stops at 0, 0.5 and 1,
    // a time of 0.5 still belongs to the first span and 0.7 to the second.
    std::size_t next = 1;
    while (next + 1 < stops.size() && stops[next].Time < time) ++next;
    const auto at = [](const Stop& stop, float shift = 0) {
        return Pose::Stop{&stop.Pose, stop.Time + shift};
    };
    // A loop goes on with its second pose, and came from its last but one.
    const std::size_t last = stops.size() - 1;
    // The last pose of a loop usually repeats the first, so the neighbours skip it: with stops at
    // 0, 0.5 and 1, the stop before 0 is the middle one at -0.5, and the stop after 1 is the same
    // one at 1.5. Without a loop, the end stop stands in for its own neighbour, so Between has to
    // accept two equal times.
    const Pose::Stop before = next > 1      ? at(stops[next - 2])
                              : clip.IsLoop ? at(stops[last - 1], -1)
                                            : at(stops[0]);
    const Pose::Stop after = next < last   ? at(stops[next + 1])
                             : clip.IsLoop ? at(stops[1], 1)
                                           : at(stops[last]);
    Pose pose = Pose::Between(before, at(stops[next - 1]), at(stops[next]), after, time);
    Vector3 face = pose.Face();
    // Eyes open and shut in a moment, however slowly the rest moves: halfway they would look tired.
    const float from = stops[next - 1].Pose.Face().X, to = stops[next].Pose.Face().X;
    // Applies only if the eyes are shut, which is 0, at exactly one of the stops. In a clip of 2
    // seconds with stops at 0.4 and 0.6, the change runs from 0.475 to 0.525, which is 0.1
    // seconds.
    if ((from == 0) != (to == 0)) {
        const float middle = (stops[next - 1].Time + stops[next].Time) / 2;
        const float share = (time - middle) * clip.Seconds / BlinkSeconds + 0.5f;
        face.X = from + (to - from) * std::clamp(share, 0.0f, 1.0f);
    }
    // The eyes are shut at the time of the blink itself, half open 0.05 seconds away from it and
    // unchanged from 0.1 seconds on.
    for (const float blink : clip.Blinks)
        face.X *= std::min(std::abs(time - blink) * clip.Seconds / BlinkSeconds, 1.0f);
    pose.SetFace(face);
    // The full angle is reached at the end: 360 degrees give 90 at a quarter of the clip, and a
    // loop closes with them.
    for (const Turn& turn : clip.Turns) pose.SetTurn(turn.Bone, pose.Turn(turn.Bone) + turn.Degrees * time);
    return pose;
}

std::shared_ptr<AnimationClip> Motion::MakeClip(const Clip& clip) const {
    // At least one step, as a very short clip would round to 0 and the time would be divided by
    // it. A clip of 0.5 seconds has 15 steps and thus 16 frames, with both ends included.
    const int count = std::max(1, static_cast<int>(std::lround(clip.Seconds * FramesPerSecond)));
    std::vector<Frame> frames;
    for (int i = 0; i <= count; ++i) {
        const float time = static_cast<float>(i) / static_cast<float>(count);
        const Pose pose = PoseAt(clip, time);
        // Steps take precedence: with them, "in air" has no effect.
        frames.push_back(clip.Steps ? body_.Walk(pose, *clip.Steps, time) : body_.Stand(pose, clip.Ground));
    }
    // Gets the real distance of the frames, which differs from 1/30 second if the length was
    // rounded.
    body_.LetSwing(frames, clip.Seconds / static_cast<float>(count), clip.Speed, clip.IsLoop);

    const auto made = std::make_shared<AnimationClip>();
    made->SetName(clip.Name);
    made->Length = clip.Seconds;
    made->Loops = clip.IsLoop;
    for (const std::size_t bone : clip.Bones) made->Bones.push_back(skeleton_.Bones()[bone].Name);
    // The poses lie frame after frame, in the order of made->Bones: with 2 bones, the second bone
    // of frame 3 is at index 7. Bones that "only" leaves out still took part in standing and
    // swinging.
    for (const Frame& frame : frames)
        for (const std::size_t bone : clip.Bones) {
            const Skeleton::Bone& atRest = skeleton_.Bones()[bone];
            Engine::BonePose& pose = made->Poses.emplace_back();
            pose.Rotation = frame.Rotations[bone];
            // The bone of the face has no place to move to; its position carries the values of the
            // face instead, with the eyes in X.
            pose.Position = !atRest.Parent                  ? frame.Place
                            : atRest.Name == Skeleton::Face ? frame.Face
                                                            : atRest.Place;
            if (!atRest.Parent) pose.Scale = frame.Scale;
        }
    return made;
}

std::shared_ptr<Engine::AnimatorController> ReadController(
    const std::filesystem::path& file, const std::vector<std::shared_ptr<AnimationClip>>& clips) {
    // Lets the file refer to clips by name. If a name occurs twice, the first clip is taken.
    const TextNames names{[&](const std::string& name) -> std::shared_ptr<Engine::Asset> {
                              const auto found = std::ranges::find(clips, name, &AnimationClip::Name);
                              return found != clips.end() ? *found : nullptr;
                          },
                          {}};
    const auto controller = std::make_shared<Engine::AnimatorController>();
    controller->SetName(file.stem().string());
    TextFields(file.string(), names).Read(TextNode{"", "", 1, ReadSource(file)}, *controller);
    try {
        controller->Check();
    } catch (const std::invalid_argument& error) {
        Refuse({file.string(), 1}, error.what());
    }
    return controller;
}

}  // namespace Art
