#include "app/battle/view/ObstacleViews.h"

#include "app/battle/view/CourseEffects.h"
#include "app/battle/view/Fields.h"
#include "app/battle/view/Goods.h"
#include "app/battle/view/Movers.h"
#include "app/battle/view/Throwers.h"
#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/obstacles/ObstacleKinds.h"

namespace Fight {

using namespace Simulation;

namespace {

template <class TComponent>
const ObstacleShow& ShowOf() {
    static const std::string name = Lockstep::NameOf(typeid(TComponent));
    return ObstacleShows::Instance().Of(name);
}

template <class TComponent, class TView>
void Add(const EntityView& view, const Frame& frame) {
    if (frame.Has<TComponent>(view.Entity))
        view.Object().AddComponent<TView>(view.Entity, ShowOf<TComponent>());
}

// What a hammer hangs on makes no sound of its own.
bool IsRod(const Frame& frame, Lockstep::EntityRef entity) {
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity);
    return collider && collider->Shape.Kind == Lockstep::ShapeKind3D::Capsule;
}

// The first kind that says something of its end decides.
const ObstacleShow& EndOf(const Frame& frame, Lockstep::EntityRef entity) {
    const ObstacleShow* end = nullptr;
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        using Component = typename TKind::Component;
        if (!end && frame.Has<Component>(entity) && ShowOf<Component>().HasGone) end = &ShowOf<Component>();
    });
    return end ? *end : ObstacleShows::Instance().Of("Anything");
}

// Balls fall into the water.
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
    Add<bounce, EntityComponentbounce>(view, frame);
    Add<ItemTrampoline, EntityComponentItemTrampoline>(view, frame);
    Add<ItemGoods, EntityComponentItemGoods>(view, frame);
    Add<ItemRollStone, EntityComponentItemRollStone>(view, frame);
    Add<ItemDropBoard, EntityComponentItemDropBoard>(view, frame);
    Add<ItemColliderState, ItemColliderMaterial>(view, frame);
    Add<ItemMove, EntityComponentItemMove>(view, frame);
    if (!IsRod(frame, view.Entity)) Add<ItemPendulum, EntityComponentItemPendulum>(view, frame);
    Add<ItemParent, EntityComponentItemParent>(view, frame);
    Add<ItemMatchControl, EntityComponentItemMatchControl>(view, frame);
    Add<ItemMatchGrid, EntityComponentItemMatchGrid>(view, frame);
    Add<GoalArea, TeamScoreLister>(view, frame);
    AddFloat(view, frame);
    view.Object().AddComponent<OnItemDestroy>(view.Entity, EndOf(frame, view.Entity));
}

bool HidesItself(const Frame& frame, Lockstep::EntityRef entity) {
    return frame.Has<ItemGoods>(entity) || frame.Has<ItemMatchGrid>(entity);
}

}  // namespace Fight
