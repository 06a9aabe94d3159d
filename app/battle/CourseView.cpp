/*
 * Mirrors the entities of a frame as objects in a scene, in a list of views with one slot for each
 * entity index. Take begins, refreshes and ends views after a tick and notes the last two poses of
 * each; Show then places the objects between these poses, as often as pictures are drawn. An
 * object is either a part of the copied course, which is hidden when its entity goes, or a copy of
 * its own, which is destroyed.
 */
#include "app/battle/CourseView.h"

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/Characters.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/assets/Map.h"
#include "simulation/obstacles/fields/MatchGrid.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Battle {

using namespace Simulation;
using Engine::BonePose;
using Engine::Vector3;
using Lockstep::EntityRef;

namespace {

Vector3 ToVector(const Lockstep::FixedVector3& vector) {
    return {vector.X.ToFloat(), vector.Y.ToFloat(), vector.Z.ToFloat()};
}

// The parts lose precision on their way to float, so the rotation is brought back to length 1. The
// scale is 1 whatever the template has, and Show writes it to the object.
BonePose PoseOf(const Lockstep::Transform3D& place) {
    const Lockstep::FixedQuaternion& turn = place.Rotation;
    const Engine::Quaternion rotation(turn.X.ToFloat(), turn.Y.ToFloat(), turn.Z.ToFloat(), turn.W.ToFloat());
    return {ToVector(place.Position), Engine::Quaternion::Normalize(rotation), Vector3(1)};
}

// Exactly the child with the right name stays active: 2 leaves "Fruit2" and hides all other
// children, also those that are no fruits. A number without a child hides them all.
void ShowFruit(Engine::GameObject& cell, int fruit) {
    for (Engine::GameObject* const child : cell.Transform().Children())
        child->SetActive(child->Name() == "Fruit" + std::to_string(fruit));
}

// Whoever gets so far in one tick was put there.
constexpr float LongestWay = 3;

}  // namespace

// The course is copied from stock_, since the parameter has been moved from by then. This needs
// stock_ to be declared before course_.
CourseView::CourseView(Engine::Scenes& scenes, CourseStock stock)
    : scenes_(scenes), stock_(std::move(stock)), course_(scenes.Copy(*stock_.Course)) {}

// The views end first, because End still touches objects that belong to the course.
CourseView::~CourseView() {
    for (View& view : views_) End(view);
    if (course_) course_->Destroy();
}

// The index alone is not enough: the slot may be empty or hold another entity with the same index.
Engine::Handle<Engine::GameObject> CourseView::Find(EntityRef entity) const {
    const auto index = static_cast<std::size_t>(entity.Index);
    return index < views_.size() && views_[index].Entity == entity ? views_[index].Shown : nullptr;
}

void CourseView::Take(const Frame& frame) {
    const int tick = frame.Number();
    for (const auto [entity, place] : frame.Walk<Lockstep::Transform3D>()) {
        const auto index = static_cast<std::size_t>(entity.Index);
        if (index >= views_.size()) views_.resize(index + 1);
        // Taken only after the resize, which may move all views to another place in memory.
        View& view = views_[index];
        const bool isNew = view.Entity != entity;
        // The slot may still show an earlier entity with this index, which has to go before the
        // new one moves in.
        if (isNew) {
            End(view);
            Begin(view, frame, entity);
        }
        // Set also for what has no object. So it keeps its slot, and no object is looked for again
        // in each tick.
        view.Tick = tick;
        if (!view.Shown) continue;
        const BonePose pose = PoseOf(*place);
        // A way from x = 1 to x = 2 is mixed; one from x = 1 to x = 9 is longer than 3, so both
        // poses become the new one and no picture shows it in between.
        const bool hasJumped = isNew || Vector3::Distance(pose.Position, view.Now.Position) > LongestWay;
        view.Before = hasJumped ? pose : view.Now;
        // Stays set until Show has used it, as several ticks can pass between two pictures.
        view.HasMoved = isNew || view.HasMoved || !(pose == view.Now);
        view.Now = pose;
        view.Shown->SetActive(IsVisible(view, frame));
        if (const auto* const grid = frame.TryGet<ItemMatchGrid>(entity))
            ShowFruit(*view.Shown, ItemRules::ShownFruit(frame, *grid));
        if (view.Animator) Animate(*view.Animator, frame.Get<Role>(entity), view.Now);
    }
    // Whatever the walk above did not reach still has an older tick, so it has left the frame.
    for (View& view : views_)
        if (view.Entity && view.Tick != tick) End(view);
}

void CourseView::Show(float share) {
    for (View& view : views_) {
        if (!view.Shown || !view.HasMoved) continue;
        // With x = 2 before, x = 4 now and a share of 0.25, it stands at 2.5.
        const BonePose pose = BonePose::Mix(view.Before, view.Now, share);
        view.Shown->Transform().SetLocal(pose.Position, pose.Rotation, pose.Scale);
        // While the poses differ, the next picture needs another mix. Once they are equal the
        // object has just been put at its final place, and later pictures skip it until Take sees
        // it move.
        view.HasMoved = !(view.Before == view.Now);
    }
}

// FindObject also fills Animator and IsPart, so it needs a slot that End has emptied or that was
// never used.
void CourseView::Begin(View& view, const Frame& frame, EntityRef entity) {
    view.Entity = entity;
    view.Shown = FindObject(view, frame, entity);
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity);
    view.IsSolid = collider && !collider->IsTrigger;
}

CourseView::Object CourseView::FindObject(View& view, const Frame& frame, EntityRef entity) {
    if (const Role* const role = frame.TryGet<Role>(entity)) {
        if (stock_.Runners.empty()) return nullptr;
        // Number 10 with 4 runners gives the one at index 2. The sign is dropped, as an index
        // cannot be negative.
        const auto number = static_cast<std::size_t>(std::abs(role->UUID)) % stock_.Runners.size();
        const Object runner = scenes_.Copy(*stock_.Runners[number]);
        view.Animator = runner->FindComponent<Engine::Animator>(Engine::Search::Everything);
        return runner;
    }
    if (const auto* const link = frame.TryGet<Lockstep::MapEntityLink>(entity)) {
        const auto& map = dynamic_cast<const Map&>(*frame.Map());
        // Looks in the copied course, not in the template, by the name that the map has for this
        // entity.
        Engine::GameObject* const own =
            course_->Transform().Find(map.Names.at(static_cast<std::size_t>(link->MapEntity)));
        if (!own) return nullptr;
        // A map can be there several times.
        view.IsPart = std::ranges::none_of(views_, [&](const View& other) {
            return &other != &view && other.Entity && other.Shown && &*other.Shown == own;
        });
        // The first entity takes the course's own object. A further one with the same name gets a
        // copy below the course, which is its own and is destroyed with it.
        return view.IsPart ? Object(*own) : scenes_.Copy(*own, &*course_);
    }
    const auto* const link = frame.TryGet<Lockstep::ViewLink>(entity);
    const Lockstep::EntityView* const asset = link ? frame.Assets.View(link->View) : nullptr;
    if (!asset || !stock_.Find) return nullptr;
    // The path "a/b/Hammer" asks for "Hammer"; a path without a slash is used whole.
    const Object thing = stock_.Find(asset->Path.substr(asset->Path.rfind('/') + 1));
    return thing ? scenes_.Copy(*thing) : nullptr;
}

void CourseView::End(View& view) {
    if (view.Shown) {
        // A part is only hidden, so that a later entity of the same name can take it again.
        if (view.IsPart)
            view.Shown->SetActive(false);
        else
            view.Shown->Destroy();
    }
    // An empty entity marks the slot as free, and the next one starts with HasMoved set.
    view = {};
}

bool CourseView::IsVisible(const View& view, const Frame& frame) {
    if (const Role* const role = frame.TryGet<Role>(view.Entity))
        return RoleRules::Is(*role, RoleRules::IsEnable);
    if (const ItemGoods* const goods = frame.TryGet<ItemGoods>(view.Entity)) return goods->active;
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(view.Entity);
    // What came as a trigger stays visible as one. What was solid and has turned into a trigger no
    // longer stops anybody, so it is hidden.
    return !collider || (!collider->IsDisabled && !(view.IsSolid && collider->IsTrigger));
}

void CourseView::Animate(Engine::Animator& animator, const Role& role, const BonePose& pose) {
    using namespace RoleRules;
    using Engine::NameHash;
    // Without what carries or blows it along.
    const Vector3 velocity = ToVector(role.finalVelocity - role.extraVelocityLast);
    const bool isHit = Is(role, IsHited), isGrounded = Is(role, RoleRules::IsGrounded);
    // The animator still holds the values of the last tick here. IsHited at 0 there and set now
    // means that the hit is new, so the fall starts once and not in every tick.
    if (isHit && animator.Get("IsHited") == 0) {
        // Facing (0, 0, 1) with a velocity of (0, 0, -3) gives -3: it flies backwards, so the
        // direction is 2.
        const bool isPushedBack = Vector3::Dot(velocity, Engine::Space::Turn(pose.Rotation, {0, 0, 1})) < 0;
        animator.Set("HitDownDirect", isPushedBack ? 2 : 1);
        animator.CrossFade(NameHash("HitDown"), 0.1f);
    } else if (!isHit && !isGrounded && animator.Get("IsGrounded") != 0 && velocity.Y > 2) {
        animator.CrossFade(NameHash("Jump"), 0.05f);
    }
    // These have to be set after the tests above, which need the old values. Only the level part
    // counts as speed: 3 along X and 4 along Z give 5.
    animator.Set("MoveSpeed", std::hypot(velocity.X, velocity.Z));
    animator.Set("VerticalSpeed", velocity.Y);
    animator.Set("IsGrounded", isGrounded);
    animator.Set("IsRush", Is(role, IsRushed));
    animator.Set("IsHited", isHit);
    // It cheers once it stands.
    const bool hasWon = Is(role, IsFinished) && Is(role, IsWin) && !Is(role, IsCheerMoving);
    animator.Set("ShowType", hasWon ? 11 : 0);
}

}  // namespace Battle
