/*
 * Describes a puppet's lists to a Fields visitor and turns the names in them into list positions.
 * Describe visits joints, attachments, slots and animations and then calls Link, so the positions
 * are worked out again after each visit, whether it read or wrote. The positions themselves are
 * not among the described fields. Code that changes the lists in another way has to call Link
 * before it uses them.
 */
#include "platform/engine/puppets/PuppetPlan.h"

#include <algorithm>
#include <span>
#include <stdexcept>

#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

// Searches from the front, so the first of several equal names wins. The result counts from the
// start of `named`, so it fits the whole list only if the span begins there.
template <class T>
std::int32_t IndexOf(std::span<const T> named, const std::string& name, const char* what) {
    const auto found = std::ranges::find(named, name, &T::Name);
    if (found == named.end())
        throw std::invalid_argument("The puppet has no " + std::string(what) + " \"" + name + "\"");
    return static_cast<std::int32_t>(found - named.begin());
}

void CheckTimes(const auto& keys, const std::string& name) {
    // Equal times pass: 0, 0.5, 0.5 is accepted, while 0.5, 0 throws. After this check, a track
    // has at least one key.
    if (keys.empty() || !std::ranges::is_sorted(keys, {}, [](const auto& key) { return key.Time; }))
        throw std::invalid_argument("The puppet does not know when to move \"" + name + "\"");
}

}  // namespace

Matrix FlatPose::ToMatrix() const {
    return Space::Place({Place.X, Place.Y, 0}, Space::Euler({0, 0, Angle}), {Scale.X, Scale.Y, 1});
}

void PuppetPlan::Link() {
    const auto attachment = [&](const std::string& name) {
        return name.empty() ? -1 : IndexOf(std::span<const Attachment>(Attachments), name, "attachment");
    };
    const std::span<const Joint> joints(Joints);
    // Joint i is looked up only among those before it: joint 2 can find 0 and 1, but not itself.
    // So ParentIndex is less than i, cycles cannot occur, and one pass from front to back meets
    // parents first.
    for (std::size_t i = 0; i < Joints.size(); ++i)
        Joints[i].ParentIndex =
            Joints[i].Parent.empty() ? -1 : IndexOf(joints.first(i), Joints[i].Parent, "earlier joint");
    for (Slot& slot : Slots) {
        slot.JointIndex = IndexOf(joints, slot.Joint, "joint");
        slot.ShowsIndex = attachment(slot.Shows);
    }
    for (Animation& animation : Animations) {
        for (PuppetPlan::Moves& moves : animation.Moves) {
            moves.JointIndex = IndexOf(joints, moves.Joint, "joint");
            CheckTimes(moves.Keys, moves.Joint);
        }
        for (PuppetPlan::Changes& changes : animation.Changes) {
            changes.SlotIndex = IndexOf(std::span<const Slot>(Slots), changes.Slot, "slot");
            CheckTimes(changes.Keys, changes.Slot);
            for (Change& change : changes.Keys) change.ShowsIndex = attachment(change.Shows);
        }
    }
}

// ---- Fields

void FlatPose::Describe(Fields& fields) {
    fields("place", Place);
    fields("angle", Angle);
    fields("scale", Scale);
}

void Attachment::Describe(Fields& fields) {
    fields("name", Name);
    fields("part", Part);
    fields("size", Size);
}

void PuppetPlan::Joint::Describe(Fields& fields) {
    fields("name", Name);
    fields("parent", Parent);
    // Called directly instead of through `fields`, so place, angle and scale lie beside the name
    // and not in a field of their own.
    Rest.Describe(fields);
}

void PuppetPlan::Slot::Describe(Fields& fields) {
    fields("name", Name);
    fields("joint", Joint);
    fields("shows", Shows);
    Pose.Describe(fields);
}

void PuppetPlan::Move::Describe(Fields& fields) {
    fields("time", Time);
    By.Describe(fields);
}

void PuppetPlan::Moves::Describe(Fields& fields) {
    fields("joint", Joint);
    fields("even", IsEven);
    fields("keys", Keys);
}

void PuppetPlan::Change::Describe(Fields& fields) {
    fields("time", Time);
    fields("shows", Shows);
}

void PuppetPlan::Changes::Describe(Fields& fields) {
    fields("slot", Slot);
    fields("keys", Keys);
}

void PuppetPlan::Animation::Describe(Fields& fields) {
    fields("name", Name);
    fields("length", Length);
    fields("moves", Moves);
    fields("changes", Changes);
}

void PuppetPlan::Describe(Fields& fields) {
    fields("joints", Joints);
    fields("attachments", Attachments);
    fields("slots", Slots);
    fields("animations", Animations);
    Link();
}

}  // namespace Engine
