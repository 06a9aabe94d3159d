#include "app/battle/view/ObstacleViews.h"

#include "app/battle/view/CourseEffects.h"
#include "app/battle/view/Fields.h"
#include "app/battle/view/Goods.h"
#include "app/battle/view/Movers.h"
#include "app/battle/view/Throwers.h"
#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/ActionScripts.schema.h"
#include "simulation/obstacles/ObstacleKinds.h"

namespace Fight {

using namespace Simulation;

namespace {

template <class TComponent>
const ObstacleShow& ShowOf() {
    static const std::string name = Lockstep::NameOf(typeid(TComponent));
    return ObstacleShows::Instance().Of(name);
}

using AddView = void (*)(EntityView& view, const Frame& frame);

template <class TComponent, class TView>
void Add(EntityView& view, const Frame&) {
    view.HidesItself |= TView::HidesItself;
    view.Object().AddComponent<TView>(view.Entity, ShowOf<TComponent>());
}

void Nothing(EntityView&, const Frame&) {}

// The rod on which a hammer hangs makes no sound of its own.
void AddPendulum(EntityView& view, const Frame& frame) {
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(view.Entity);
    const bool isRod = collider && collider->Shape.Kind == Lockstep::ShapeKind3D::Capsule;
    if (!isRod) Add<ItemPendulum, EntityComponentItemPendulum>(view, frame);
}

// The leaves of a door have a view of their own for this, DoorLeaf.
void AddBouncer(EntityView& view, const Frame& frame) {
    if (!DoorLeaf::DoorOf(frame, view.Entity)) Add<bounce, EntityComponentbounce>(view, frame);
}

// ---- What shows how each kind acts

template <class TComponent>
constexpr AddView ViewOf = [] {
    static_assert(!sizeof(TComponent*),
                  "nobody has said what one sees and hears of this kind of obstacle; say it here");
    return Nothing;
}();

template <>
constexpr AddView ViewOf<GoalArea> = Add<GoalArea, TeamScoreLister>;
template <>
constexpr AddView ViewOf<ItemTrampoline> = Add<ItemTrampoline, EntityComponentItemTrampoline>;
template <>
constexpr AddView ViewOf<ItemPendulum> = AddPendulum;
template <>
constexpr AddView ViewOf<ItemMove> = Add<ItemMove, EntityComponentItemMove>;
template <>
constexpr AddView ViewOf<ItemRollStone> = Add<ItemRollStone, EntityComponentItemRollStone>;
template <>
constexpr AddView ViewOf<ItemParent> = Add<ItemParent, EntityComponentItemParent>;
template <>
constexpr AddView ViewOf<bounce> = AddBouncer;
template <>
constexpr AddView ViewOf<TriggerForce> = Add<TriggerForce, AlwaysHums>;
template <>
constexpr AddView ViewOf<ItemIceBall> = Add<ItemIceBall, KickedBall<ItemIceBall, &ItemIceBall::time>>;
template <>
constexpr AddView ViewOf<ItemPhysicsBody> =
    Add<ItemPhysicsBody, KickedBall<ItemPhysicsBody, &ItemPhysicsBody::_hitBounceTime>>;
template <>
constexpr AddView ViewOf<ItemGoods> = Add<ItemGoods, EntityComponentItemGoods>;
template <>
constexpr AddView ViewOf<ItemMatchControl> = Add<ItemMatchControl, EntityComponentItemMatchControl>;
template <>
constexpr AddView ViewOf<ItemMatchGrid> = Add<ItemMatchGrid, EntityComponentItemMatchGrid>;
template <>
constexpr AddView ViewOf<ItemDropBoard> = Add<ItemDropBoard, EntityComponentItemDropBoard>;
template <>
constexpr AddView ViewOf<ItemColliderState> = Add<ItemColliderState, ItemColliderMaterial>;

// Kinds of which nothing special is seen or heard.
template <class TComponent, class... TComponents>
concept OneOf = (std::same_as<TComponent, TComponents> || ...);
template <OneOf<ItemBase, DeadArea, ItemMud, ItemAccelerationBands, ItemSandWall, TriggerExtraVelocity,
                TriggerNoGround, ItemRotate, ItemMutilRotate, ItemSeesaw, ItemSurround, ItemFollow,
                ItemPipeline, ItemRoleHit, ItemPhysialMove, ItemIceBallControl, ItemLaunchControl,
                ItemDropBoardControl, ItemGoodsControl, ItemRotAround, ItemColliderCtrl, ItemSentroDoorCtrl,
                ItemSentroDoor, ItemBlokko, CheckPointArea, FinishArea, ItemMoveFloor, ItemTest>
              TComponent>
constexpr AddView ViewOf<TComponent> = Nothing;

// ---- What all of them share

// The show for the end of an entity. Its first component for which the file names one decides.
const ObstacleShow& EndOf(const Frame& frame, Lockstep::EntityRef entity) {
    const ObstacleShow* end = nullptr;
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        using Component = typename TKind::Component;
        if (!end && frame.Has<Component>(entity) && ShowOf<Component>().HasGone) end = &ShowOf<Component>();
    });
    return end ? *end : ObstacleShows::Instance().Of("Anything");
}

// Lets the water notice balls, which can fall into it.
void AddFloat(const EntityView& view, const Frame& frame) {
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(view.Entity);
    const auto* const body = frame.TryGet<Lockstep::Body3D>(view.Entity);
    if (!collider || !body || body->IsKinematic || collider->Shape.Kind != Lockstep::ShapeKind3D::Sphere)
        return;
    const float width = 2 * collider->Shape.Radius.ToFloat();
    AddSwimmer(view.Object(), {}, width, width);
}

}  // namespace

void AddObstacleViews(EntityView& view, const Frame& frame) {
    if (frame.Has<Role>(view.Entity)) return AddSwimmer(view.Object(), {0, 0.9f, 0}, 1.8f, 0.9f);
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        using Component = typename TKind::Component;
        if (frame.Has<Component>(view.Entity)) ViewOf<Component>(view, frame);
    });
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(view.Entity);
    if (frame.Has<ActionCtrlComponent>(view.Entity) && collider && !collider->IsTrigger)
        view.Object().AddComponent<FadingGround>(view.Entity, ObstacleShows::Instance().Of("Anything"));
    if (const Lockstep::EntityRef door = DoorLeaf::DoorOf(frame, view.Entity))
        view.Object().AddComponent<DoorLeaf>(view.Entity, ShowOf<ItemSentroDoor>(), door);
    AddFloat(view, frame);
    view.Object().AddComponent<OnItemDestroy>(view.Entity, EndOf(frame, view.Entity));
}

}  // namespace Fight
