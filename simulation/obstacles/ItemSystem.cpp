#include "simulation/obstacles/ItemSystem.h"

#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/bodies/Followers.h"
#include "simulation/obstacles/bodies/PhysicsBodies.h"
#include "simulation/obstacles/bodies/Spawners.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/obstacles/fields/Doors.h"
#include "simulation/obstacles/fields/DropBoards.h"
#include "simulation/obstacles/fields/MatchGrid.h"
#include "simulation/obstacles/goods/Goods.h"
#include "simulation/obstacles/goods/IceBalls.h"
#include "simulation/obstacles/movers/Movers.h"
#include "simulation/obstacles/movers/Spinners.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;

// A mistake in one obstacle's data costs nobody else the turn.
template <class TItem, class TCall>
void ForEach(Frame& frame, const TCall& call) {
    for (const auto [entity, item] : frame.Walk<TItem>()) {
        try {
            call(*item, entity);
        } catch (const std::exception& failure) {
            ItemRules::LogFault(frame, entity, failure.what());
        }
    }
}
template <class... TItems>
void InitAll(Frame& frame) {
    (ForEach<TItems>(frame, [&](TItems& item, EntityRef entity) { ItemRules::Init(frame, item, entity); }),
     ...);
}
template <class... TItems>
void UpdateAll(Frame& frame) {
    (ForEach<TItems>(frame, [&](TItems& item, EntityRef entity) { ItemRules::Update(frame, item, entity); }),
     ...);
}

}  // namespace

// Goods on the map show before the spawners of goods hide their own, and boards stand still before a path is
// laid over them.
void ItemSystem::OnInit(Lockstep::FrameBase& frame) {
    InitAll<ItemPendulum, ItemRotate, ItemMutilRotate, ItemSeesaw, ItemMove, ItemRollStone, ItemSurround,
            ItemFollow, ItemParent, ItemPipeline, bounce, ItemIceBallControl, ItemGoods, ItemMatchControl,
            ItemLaunchControl, ItemDropBoard, ItemDropBoardControl, ItemGoodsControl, ItemRotAround,
            ItemColliderCtrl, ItemSentroDoorCtrl>(static_cast<Frame&>(frame));
}

void ItemSystem::Update(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    frame.Global().gameTime += frame.DeltaTime();
    UpdateAll<ItemPendulum, ItemRotate, ItemMutilRotate, ItemSeesaw, ItemMove, ItemRollStone, ItemSurround,
              ItemFollow, ItemPipeline, bounce, ItemPhysialMove, ItemIceBall, ItemMatchControl, ItemMatchGrid,
              ItemLaunchControl, ItemPhysicsBody, ItemGoodsControl, ItemRotAround, ItemColliderCtrl,
              ItemSentroDoor>(frame);
}

void ItemSystem::EndRound(Frame& frame) {
    ForEach<ItemRollStone>(frame, [](ItemRollStone& spawner, EntityRef) { ItemRules::Stop(spawner); });
    for (const auto [entity, ball] : frame.Walk<ItemIceBall>()) frame.Destroy(entity);
    for (const auto [entity, mover] : frame.Walk<ItemPhysialMove>()) frame.Destroy(entity);
}

void ItemSystem::OnCollision3D(Lockstep::FrameBase& base, Lockstep::Collision3D collision) {
    Frame& frame = static_cast<Frame&>(base);
    if (auto* const body = frame.TryGet<ItemPhysicsBody>(collision.Entity))
        ItemRules::Collision(frame, *body, collision);
    if (auto* const ball = frame.TryGet<ItemIceBall>(collision.Entity))
        ItemRules::OnCollision3D(frame, *ball, collision);
    if (auto* const item = frame.TryGet<ItemColliderCtrl>(collision.Entity))
        ItemRules::OnCollision3D(frame, *item, collision);
}

void ItemSystem::OnCollisionEnter3D(Lockstep::FrameBase& base, Lockstep::Collision3D collision) {
    Frame& frame = static_cast<Frame&>(base);
    if (auto* const board = frame.TryGet<ItemDropBoard>(collision.Entity))
        ItemRules::OnCollisionEnter3D(frame, *board, collision);
    if (auto* const item = frame.TryGet<ItemColliderCtrl>(collision.Entity))
        ItemRules::OnCollisionEnter3D(frame, *item, collision);
}

void ItemSystem::OnTriggerEnter3D(Lockstep::FrameBase& base, Lockstep::Trigger3D trigger) {
    Frame& frame = static_cast<Frame&>(base);
    if (frame.Has<ItemPhysicsBody>(trigger.Entity)) ItemRules::TriggerEnter(frame, trigger);
    if (auto* const board = frame.TryGet<ItemDropBoard>(trigger.Entity))
        ItemRules::OnTriggerEnter3D(frame, *board, trigger);
    if (auto* const ball = frame.TryGet<ItemIceBall>(trigger.Entity))
        ItemRules::OnTriggerEnter3D(frame, *ball, trigger);
}

void ItemSystem::OnRemoved(Lockstep::FrameBase& frame, EntityRef, ItemPipeline* pipe) {
    ItemRules::OnRemoved(static_cast<Frame&>(frame), *pipe);
}

void LastSystem::Update(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    ForEach<bounce>(frame,
                    [&](bounce& pad, EntityRef entity) { ItemRules::LaterUpdate(frame, pad, entity); });
    ForEach<ItemParent>(
        frame, [&](ItemParent& parent, EntityRef entity) { ItemRules::LaterUpdate(frame, parent, entity); });
}

ContactRoutes ObstacleRoutes() {
    using Lockstep::Hit3D;
    return {
        {.Has = &ContactRoute::On<ItemSeesaw>,
         .Collide =
             [](Frame& frame, EntityRef, const Hit3D& hit) {
                 ItemRules::OnCollisionRole(frame, frame.Get<ItemSeesaw>(hit.Entity), hit.Point, hit.Normal);
             }},
        {.Has = &ContactRoute::On<ItemPipeline>,
         .Enter =
             [](Frame& frame, EntityRef character, const Hit3D& hit) {
                 ItemRules::TriggerEnter(frame, frame.Get<ItemPipeline>(hit.Entity), character);
             }},
        {.Has = &ContactRoute::On<ItemSentroDoor>,
         .Enter =
             [](Frame& frame, EntityRef, const Hit3D& hit) {
                 ItemRules::OnCharacterTriggerEnter3D(frame, frame.Get<ItemSentroDoor>(hit.Entity));
             }},
        {.Has = &ContactRoute::On<ItemGoods>,
         .Stay =
             [](Frame& frame, EntityRef character, const Hit3D& hit) {
                 ItemRules::OnTriggerEnter3D(frame, frame.Get<ItemGoods>(hit.Entity), character, hit.Entity);
             }},
    };
}

void SetObstacleHooks() {
    ObstacleHooks::GenerateIceBall = [](Frame& frame, IceBallEnum kind) {
        if (auto* const control = frame.TryGetSingleton<ItemIceBallControl>())
            ItemRules::GenerateIceBall(frame, *control, kind == IceBallEnum::Gold);
    };
    ObstacleHooks::AddForce = &ItemRules::AddForce;
}

}  // namespace Simulation
