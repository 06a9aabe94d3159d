/*
 * Plays keyed animations on a tree of flat joints and draws a textured square for each filled
 * slot. Each frame, Advance first moves the time of the tracks and raises Ended, then poses the
 * joints from rest through the tracks in rising order, and last has PlaceSlots work out matrices
 * and bounds for Draw. Slots and joints are found by their index in the plan, so SetPlan rebuilds
 * or clears what depends on it.
 */
#include "platform/engine/puppets/Puppet.h"

#include <algorithm>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

// Keeps the loop in Advance finite: when End is not after Start, each round still takes this much
// off the time.
constexpr float ShortestLoop = 0.01f;

// Angles are mixed as plain numbers, not along the shorter turn: halfway between 350 and 10 is
// 180.
FlatPose Mix(const FlatPose& a, const FlatPose& b, float share) {
    return {a.Place + (b.Place - a.Place) * share, a.Angle + (b.Angle - a.Angle) * share,
            a.Scale + (b.Scale - a.Scale) * share};
}

// The move at some time, which may lie before the first key or after the last.
FlatPose At(const PuppetPlan::Moves& moves, float time) {
    // The keys must be sorted by time, and there must be at least one. `next` is the first key
    // later than `time`, so the division below is never by zero, even if two keys share a time.
    // With keys at 1 and 3, time 1.5 gives a share of 0.25, which easing turns into about 0.16.
    const auto next = std::ranges::upper_bound(moves.Keys, time, {}, &PuppetPlan::Move::Time);
    if (next == moves.Keys.begin()) return next->By;
    const auto& last = *(next - 1);
    if (next == moves.Keys.end()) return last.By;
    const float share = (time - last.Time) / (next->Time - last.Time);
    return Mix(last.By, next->By, moves.IsEven ? share : share * share * (3 - 2 * share));
}

}  // namespace

void Puppet::SetPlan(std::shared_ptr<PuppetPlan> plan) {
    // Link comes first because it may throw, and then the puppet still has its old plan, tracks
    // and slots.
    if (plan) plan->Link();
    plan_ = std::move(plan);
    tracks_.clear();
    slots_.clear();
    places_.clear();
    if (!plan_) return;
    for (const PuppetPlan::Slot& slot : plan_->Slots)
        slots_.push_back({slot.Name,
                          slot.ShowsIndex < 0 ? Attachment()
                                              : plan_->Attachments[static_cast<std::size_t>(slot.ShowsIndex)],
                          {}});
}

void Puppet::OnCreated() {
    if (!plan_) return;
    // Links the plan and builds the slots from it. This also clears the tracks, so the first
    // animation can only be played afterwards.
    SetPlan(plan_);
    if (!first_.empty()) Play(0, first_, true);
}

Puppet::Slot* Puppet::FindSlot(std::string_view name) {
    const auto found = std::ranges::find(slots_, name, &Slot::Name);
    return found != slots_.end() ? &*found : nullptr;
}

std::shared_ptr<Puppet::Playing> Puppet::Play(int track, std::string_view name, bool loops) {
    if (track < 0 || track >= MostTracks)
        throw std::out_of_range("A puppet has no track " + std::to_string(track));
    const PuppetPlan::Animation* animation = nullptr;
    if (plan_)
        for (const PuppetPlan::Animation& one : plan_->Animations)
            if (one.Name == name) animation = &one;
    if (!animation) {
        Application::Current().Log().Error("The puppet of " + Object().Name() + " has no animation " +
                                           std::string(name));
        return nullptr;
    }
    // The pointer to the animation shares ownership of the whole plan, so it stays valid for
    // whoever holds the Playing, even after SetPlan.
    const auto playing = std::make_shared<Playing>(
        Playing{.Animation = {plan_, animation}, .Track = track, .Loops = loops, .End = animation->Length});
    // -1 means that no key has been reached, so the first Pose also applies key 0.
    playing->Changed.assign(animation->Changes.size(), -1);
    const auto index = static_cast<std::size_t>(track);
    if (tracks_.size() <= index) tracks_.resize(index + 1);
    tracks_[index] = playing;
    return playing;
}

void Puppet::Clear() {
    // The entries are emptied but not removed. An Advance that is under way sees that its
    // animation is no longer on the track, and stops.
    std::ranges::fill(tracks_, nullptr);
}

void Puppet::OnAnimate() {
    // The first frame advances by 0, so an animation started before it shows from its beginning.
    Advance(std::exchange(isFresh_, false)
                ? 0
                : static_cast<float>(Application::Current().Loop().FrameSeconds()));
}

void Puppet::Advance(float seconds) {
    // A listener of Ended may play on any track, or set another plan.
    for (std::size_t i = 0; i < tracks_.size(); ++i)
        if (const std::shared_ptr<Playing> playing = tracks_[i]) Advance(playing, seconds);
    // Checked only now, since a listener may have taken the plan away.
    if (!plan_) return;
    // Starting from rest each time lets a joint fall back when no track moves it any more.
    poses_.clear();
    for (const PuppetPlan::Joint& joint : plan_->Joints) poses_.push_back(joint.Rest);
    for (const auto& playing : tracks_)
        if (playing) Pose(*playing);
    PlaceSlots();
}

void Puppet::Advance(const std::shared_ptr<Playing>& playing, float seconds) {
    if (playing->IsOver) return;
    playing->Time += seconds * playing->Speed;
    const auto isOn = [&] {
        const auto track = static_cast<std::size_t>(playing->Track);
        return track < tracks_.size() && tracks_[track] == playing;
    };
    // One long step may pass the end several times: with a length of 2, a time of 5 raises Ended
    // twice and leaves 1. The conditions and the length are read anew each round, because a
    // listener may replace the animation or change its Start and End.
    while (isOn() && !playing->IsOver) {
        const float length = std::max(playing->End - playing->Start, ShortestLoop);
        if (!(playing->Time >= length)) return;
        if (playing->Loops) {
            playing->Time -= length;
            // Forgets the keys reached, so that the new round applies them again, even a single
            // key at the start.
            std::ranges::fill(playing->Changed, -1);
        } else {
            // The animation stays on its track, so Pose holds its last pose until the track is
            // replaced or cleared.
            playing->Time = length;
            playing->IsOver = true;
        }
        Object().Home().Loop().MainThread()->Call([&] { Ended(*playing); });
    }
}

void Puppet::Pose(Playing& playing) {
    const float time = playing.Start + playing.Time;
    for (const PuppetPlan::Moves& moves : playing.Animation->Moves) {
        const auto joint = static_cast<std::size_t>(moves.JointIndex);
        const FlatPose by = At(moves, time);
        const FlatPose& rest = plan_->Joints[joint].Rest;
        // Moves are relative to rest: a place and angle of 0 with a scale of 1 change nothing. The
        // result replaces that of a lower track instead of adding to it.
        poses_[joint] = {rest.Place + by.Place, rest.Angle + by.Angle, rest.Scale * by.Scale};
    }
    // A slot changes only when a new key is reached, so that what code has put there stays until then.
    for (std::size_t i = 0; i < playing.Changed.size(); ++i) {
        const PuppetPlan::Changes& changes = playing.Animation->Changes[i];
        const auto next = std::ranges::upper_bound(changes.Keys, time, {}, &PuppetPlan::Change::Time);
        // The last key at or before `time`, or -1 before the first. With keys at 0 and 0.5, time
        // 0.7 gives 1.
        const auto key = static_cast<std::int32_t>(next - changes.Keys.begin()) - 1;
        if (std::exchange(playing.Changed[i], key) == key || key < 0) continue;
        const std::int32_t shows = changes.Keys[static_cast<std::size_t>(key)].ShowsIndex;
        slots_[static_cast<std::size_t>(changes.SlotIndex)].Shows =
            shows < 0 ? Attachment() : plan_->Attachments[static_cast<std::size_t>(shows)];
    }
}

void Puppet::PlaceSlots() {
    places_.clear();
    for (std::size_t i = 0; i < poses_.size(); ++i) {
        // A parent must stand before its children in the plan, as its matrix is read from the list
        // while that is still being filled.
        const std::int32_t parent = plan_->Joints[i].ParentIndex;
        const Matrix place = poses_[i].ToMatrix();
        places_.push_back(parent < 0 ? place : place * places_[static_cast<std::size_t>(parent)]);
    }
    bounds_ = {};
    bool isFirst = true;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        // A Part.Z of 0 marks a slot that shows nothing. It counts neither here nor in Draw.
        if (slots_[i].Shows.Part.Z == 0) continue;
        const BoundingBox around = Around({Vector3(-0.5f, -0.5f, 0), Vector3(0.5f, 0.5f, 0)}, PlaceOf(i));
        bounds_ = std::exchange(isFirst, false) ? around : BoundingBox::CreateMerged(bounds_, around);
    }
}

// The matrix from a square around 0 with sides of 1 to the place of the slot, below the puppet's object.
Matrix Puppet::PlaceOf(std::size_t slot) const {
    // The left matrix applies first: the size of the attachment, then the slot's pose on its
    // joint, then the joint's place.
    const PuppetPlan::Slot& planned = plan_->Slots[slot];
    return FlatPose{{}, 0, slots_[slot].Shows.Size}.ToMatrix() * planned.Pose.ToMatrix() *
           places_[static_cast<std::size_t>(planned.JointIndex)];
}

void Puppet::Draw(const Vector3&, Sheet& sheet) const {
    // Empty from SetPlan until the next Advance, when there are no matrices for the slots yet.
    if (places_.empty()) return;
    const Matrix& toWorld = Object().Transform().ToWorld();
    for (std::size_t i = 0; i < slots_.size(); ++i)
        if (slots_[i].Shows.Part.Z != 0)
            sheet.AddSquare(PlaceOf(i) * toWorld, slots_[i].Shows.Part, slots_[i].Tint);
}

void Puppet::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("plan", plan_);
    fields("plays", first_);
}

}  // namespace Engine
