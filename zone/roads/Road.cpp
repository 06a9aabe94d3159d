/*
 * Plays a fixed script with two players by sending the input a client would send and watching what
 * their own zones show in answer. The constructor fills a list of steps, and each call of Frame()
 * runs the current one, moving on when it returns true. A step therefore runs again and again, and
 * has to check whether its aim is reached before it sends anything more. Walking, attacking and
 * casting are shared helpers that work in the same way, one small push per frame. Ann and Bob have
 * separate zones, so a unit seen by one is looked up by its id for the other.
 */
#include "zone/roads/Road.h"

#include <memory>
#include <utility>

#include "base/geometry/CMath.h"
#include "zone/host/World.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/units/LayerSpell.h"

namespace Varnis::Game3D::Host {

using Geometry::Vector3;
using Orbel::Data::Message::SyncMode;
using Orbel::Data::Misc::UnitActionStatus;

namespace {

// Ids of templates in data/GameEditor.
constexpr std::int32_t Snowman = 2;
// The numbers overlap between kinds: 1 is a buff, a skill and a spell here. An id only has a
// meaning together with the call that it is passed to.
constexpr std::int32_t Cold = 1;
constexpr std::int32_t PushSkill = 1;
constexpr std::int32_t WhirlSkill = 2;
constexpr std::int32_t ThrowSkill = 3;
constexpr std::int32_t CloudSkill = 5;
constexpr std::int32_t Snowball = 1;
constexpr std::int32_t Cloud = 3;

}  // namespace

// The order of these calls is the order of the script, as each one only appends steps. The steps
// capture `this`, so a Road must not be copied or moved once it is built.
Road::Road(Eyes ann, Eyes bob, std::function<void()> cutAnn)
    : ann_(std::move(ann)), bob_(std::move(bob)), cutAnn_(std::move(cutAnn)) {
    Meet();
    Fight();
    Travel();
    ComeBack();
}

void Road::Frame() {
    // Ann() and Bob() dereference the zone and its actor without a check, so no step may run
    // before both have passed this test. It also makes the script wait while a zone is changing or
    // a connection is down.
    for (const Eyes& eyes : {ann_, bob_}) {
        const Ref<LayerZone> zone = eyes();
        // A player who has died comes back by himself, so both wait.
        if (zone == nullptr || zone->Actor() == nullptr || !zone->Actor()->IsActive()) return;
    }
    // At most one step is finished in a frame. The next one first runs in the following frame.
    if (!IsDone() && steps_[step_].Do()) ++step_;
}

const std::string& Road::Doing() const {
    // Gives the returned reference something to refer to after the last step. The string is never
    // destroyed, so the reference stays valid.
    static const auto& nothing = *new std::string();
    return IsDone() ? nothing : steps_[step_].Doing;
}

// ---- What a player can do

void Road::Stand(LayerPlayer& who) {
    who.SendUnitAxisAngle(who.Direction(), 0, who.Direction());
}

// True only when the player is already near enough, and then he is stopped too. Otherwise it sends
// one movement in the right direction and has to be called again.
bool Road::GoStraightTo(LayerPlayer& who, const Vector3& goal, float near) {
    const Vector3 place = who.Position();
    if (GroundDistance(place, goal) <= near) {
        Stand(who);
        return true;
    }
    float angle = DirectionTo(place, goal);
    // Walks around a unit that stands straight ahead.
    const LayerUnit* const other = Nearest(who, [](const LayerUnit&) { return true; });
    // Only the nearest active unit counts. With the goal at angle 1.0 and a unit 1.2 away at angle
    // 1.3, the difference is 0.3, so the player walks at 1.8 instead. The turn always goes to the
    // same side, so he doesn't waver between two ways around.
    if (other != nullptr && GroundDistance(place, other->Position()) < 1.5F &&
        CMath::GetMinRadians(angle, DirectionTo(place, other->Position())) < 0.5F)
        angle += 0.8F;
    who.SendUnitAxisAngle(angle, 1, angle);
    return false;
}

bool Road::GoTo(LayerPlayer& who, const Vector3& goal, float near) {
    // Arrival is decided here alone. The call at the end aims at a corner, so its result says
    // nothing about the goal.
    if (GroundDistance(who.Position(), goal) <= near) return GoStraightTo(who, goal, near);
    // To the first corner of the way. The place where the player stands is one of them, too.
    auto corner = who.Parent().Terrain3D()->FindPath(who.Position(), goal);
    // The way is searched anew in each frame, so corners already reached have to be skipped. With
    // corners at distances 0, 0.3 and 4, he heads for the third. If none is left, or no way is
    // found, he goes straight to the goal.
    while (corner != nullptr && GroundDistance(corner->Position(), who.Position()) <= 0.5F)
        corner = corner->Next();
    GoStraightTo(who, corner != nullptr ? corner->Position() : goal, 0);
    return false;
}

Road::LayerUnit* Road::Nearest(const LayerPlayer& who, const std::function<bool(const LayerUnit&)>& fits) {
    Slave::Helper::Nearest<LayerUnit> nearest(who.Position());
    for (const auto& [id, unit] : who.Parent().Units())
        if (unit.Get() != &who && unit->IsActive() && fits(*unit)) nearest(*unit);
    return nearest.Get();
}

void Road::Attack(LayerPlayer& who, const LayerUnit& target, std::int32_t skill) {
    const auto state = who.GetSkillState(skill);
    // While a skill is running nothing is sent, not even a movement.
    if (state == nullptr || who.CurrentSkillAction() != nullptr) return;
    // Stops at 80% of the range, for example at 4 when it is 5, so that a target that moves a
    // little is still within reach. While the skill cools down, the player keeps following the
    // target.
    if (!GoTo(who, target.Position(), who.GetSkillAttackRange(*state->Data()) * 0.8F)) return;
    if (!state->IsCD()) who.SendUnitLaunchSkill(skill, target.ObjectID());
}

Road::Step Road::Cast(std::string doing, std::int32_t skill, std::function<bool()> isSo) {
    return {std::move(doing), [this, skill, isSo = std::move(isSo)] {
                if (isSo()) return true;
                // Bob's unit is taken from Ann's zone, because Attack() measures the distance from
                // where she sees him.
                Attack(Ann(), *Ann().Parent().GetUnit(Bob().ObjectID()), skill);
                return false;
            }};
}

// ---- The road

void Road::Meet() {
    steps_.push_back({"snowmen come, and walk about", [this] {
                          return Nearest(Ann(), [](const LayerUnit& unit) {
                                     return unit.TemplateID() == Snowman &&
                                            unit.CurrentState() == UnitActionStatus::Move;
                                 }) != nullptr;
                      }});
    steps_.push_back({"Ann walks to the shop", [this] { return GoTo(Ann(), {11.7F, 17, 0.5F}); }});
    steps_.push_back({"Ann slips past the shopkeeper", [this] {
                          return GoStraightTo(Ann(), {11.1F, 22.5F, 0});
                      }});
    steps_.push_back({"Ann walks to the fence", [this] { return GoTo(Ann(), {9, 24.5F, 0.5F}); }});
    steps_.push_back({"Ann slides along the fence", [this] { return GoStraightTo(Ann(), {12, 28, 0}, 1); }});
    // Waits until she is seen in the air. Otherwise the next step, which waits for the ground,
    // would be finished before the jump had begun.
    steps_.push_back({"Ann jumps", [this] {
                          if (Ann().IsInAir()) return true;
                          Ann().SendJump(Ann().Direction(), 0);
                          return false;
                      }});
    steps_.push_back({"Ann lands", [this] { return !Ann().IsInAir(); }});
    // This step ends when the picking has begun and the next when it is over, so both changes have
    // to be seen in this order.
    steps_.push_back({"Ann picks something up", [this] {
                          if (Ann().PickEvent() != nullptr) return true;
                          const auto* const item = Ann().Parent().GetNearPickableItem(Ann(), 100, true);
                          if (item != nullptr && GoTo(Ann(), item->Position(), 1))
                              Ann().SendUnitPickObject(item->ObjectID());
                          return false;
                      }});
    steps_.push_back({"Ann has it", [this] { return Ann().PickEvent() == nullptr; }});
    steps_.push_back({"Ann moves faster than she can, and is put back",
                      [this, from = std::make_shared<Vector3>(Vector3::NaN)] {
                          // If the client does not control the movement, there is nothing to try,
                          // and the step is skipped.
                          if (!Ann().IsClientControlMove()) return true;
                          // NaN marks the first call, which remembers the place and claims one 9
                          // further along y. Later calls wait until she is less than 1 from the
                          // remembered place. It lives behind a shared_ptr because the lambda
                          // can't change its own captures.
                          if (from->IsNaN()) {
                              *from = Ann().Position();
                              const Vector3 far = *from + Vector3(0, 9, 0);
                              Ann().SendUpdatePos(far, Ann().Direction(), UnitActionStatus::Idle, nullptr);
                              return false;
                          }
                          return GroundDistance(Ann().Position(), *from) < 1;
                      }});
}

void Road::Fight() {
    const auto snowman = [](const LayerUnit& unit) { return unit.TemplateID() == Snowman; };
    steps_.push_back({"both throw snow at a snowman until he has a cold from each of them", [this, snowman] {
                          LayerUnit* const target = Nearest(Ann(), snowman);
                          if (target == nullptr) return false;
                          // A buff is looked up together with the unit that caused it, so two
                          // colds from Ann are not enough. The target is chosen again in each
                          // frame, and one and the same snowman must have both.
                          if (target->GetBuff(Cold, Ann().ObjectID()) != nullptr &&
                              target->GetBuff(Cold, Bob().ObjectID()) != nullptr)
                              return true;
                          Attack(Ann(), *target, ThrowSkill);
                          if (const auto seen = Bob().Parent().GetUnit(target->ObjectID()))
                              Attack(Bob(), *seen, ThrowSkill);
                          return false;
                      }});
    steps_.push_back({"both beat a snowman until he falls, and is gone",
                      [this, snowman, victim = std::make_shared<std::uint32_t>(0)] {
                          // The victim is chosen once and kept by id, with 0 for none yet.
                          // Nearest() skips inactive units, so choosing again would turn to
                          // another snowman as soon as this one fell.
                          if (*victim == 0) {
                              const LayerUnit* const target = Nearest(Ann(), snowman);
                              if (target != nullptr) *victim = target->ObjectID();
                              return false;
                          }
                          for (LayerPlayer* const who : {&Ann(), &Bob()}) {
                              const auto target = who->Parent().GetUnit(*victim);
                              // Gone from either player's zone is enough to finish.
                              if (target == nullptr) return true;
                              if (target->IsActive())
                                  Attack(*who, *target, PushSkill);
                              else
                                  Stand(*who);
                          }
                          return false;
                      }});
    steps_.push_back(Cast("Ann pushes Bob away", PushSkill,
                          [this] { return Bob().CurrentState() == UnitActionStatus::Damage; }));
    steps_.push_back({"Ann whirls", [this] {
                          const auto& action = Ann().CurrentSkillAction();
                          if (action != nullptr && action->SkillData().ID == WhirlSkill) return true;
                          const auto state = Ann().GetSkillState(WhirlSkill);
                          if (action == nullptr && state != nullptr && !state->IsCD()) {
                              // Stops her first, so that she doesn't go on walking from an earlier
                              // step.
                              Stand(Ann());
                              Ann().SendUnitLaunchSkill(WhirlSkill);
                          }
                          return false;
                      }});
    steps_.push_back({"Ann steers while she whirls, and walks out of her dizziness", [this] {
                          const auto& action = Ann().CurrentSkillAction();
                          if (action == nullptr) return true;
                          // Steers only after the first action of the skill, whose index is 0. The
                          // step ends when no skill is running any more.
                          if (action->CurrentActionIndex() > 0) Ann().SendUnitAxisAngle(0, 1, 0);
                          return false;
                      }});
    const auto flies = [this](std::int32_t spell) {
        return [this, spell] {
            // Searches Bob's zone, since the target is compared by address with his own unit
            // there.
            for (const auto& [id, one] : Bob().Parent().Spells())
                if (one->TemplateID() == spell && one->Target != nullptr && one->Target.Get() == &Bob())
                    return true;
            return false;
        };
    };
    steps_.push_back(Cast("Ann throws a snowball at Bob", ThrowSkill, flies(Snowball)));
    steps_.push_back(Cast("Ann sends a cloud, which stays with Bob", CloudSkill, flies(Cloud)));
}

void Road::Travel() {
    const auto go = [this](std::string doing, const Vector3& gate, std::int32_t from, std::int32_t to) {
        steps_.push_back({std::move(doing), [this, gate, from, to] {
                              if (Ann().Parent().SceneID() == to) {
                                  // Her last movement may have reached the server after she had changed the
                                  // zone.
                                  Stand(Ann());
                                  return true;
                              }
                              // With a distance of 0 she keeps walking into the gate until the
                              // scene changes, which is what ends the step. In any scene other
                              // than these two she just waits.
                              if (Ann().Parent().SceneID() == from) GoTo(Ann(), gate, 0);
                              return false;
                          }});
    };
    go("Ann goes to the ice rink", {12, 66, 0.5F}, 1, 2);
    go("Ann comes back to the meadow", {16, 53, 0.5F}, 2, 1);
    steps_.push_back({"Bob sees Ann again",
                      [this] { return Bob().Parent().GetPlayerUnit(Ann().PlayerUUID()) != nullptr; }});
}

void Road::ComeBack() {
    // Her client has a new LayerZone after it has connected again.
    steps_.push_back(
        {"Ann loses her connection, and comes back", [this, before = std::make_shared<Ref<LayerZone>>()] {
             // The old zone is stored before the cut, and marks that the cut has been made, so it
             // happens once. Frame() holds the steps back while she has no zone, so a different
             // one here means that she is in the game again.
             if (*before != nullptr) return ann_() != *before;
             *before = ann_();
             cutAnn_();
             return false;
         }});
    steps_.push_back({"Ann walks back to Bob", [this] { return GoTo(Ann(), Bob().Position(), 3); }});
}

}  // namespace Varnis::Game3D::Host
