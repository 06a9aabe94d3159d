#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"

namespace Simulation {

// What ItemSystem has a kind of obstacle do. Each duty stands for a function of ItemRules that takes the
// component. The build fails when that function is missing, and when there is one whose duty the kind lacks.
enum class ObstacleDuty {
    Init,            // when a round begins
    Update,          // in every tick
    LaterUpdate,     // once everybody has moved, in the order of LastSystem
    Collision,       // it touches something solid: OnCollision3D, in every tick of the contact
    CollisionEnter,  // OnCollisionEnter3D, in the first one
    TriggerEnter,    // it comes into a trigger: OnTriggerEnter3D
    // Characters come into its trigger, are in it in every tick, and leave it: OnCharacterEnter and so on.
    CharacterEnter,
    CharacterStay,
    CharacterExit,
    CharacterCollision,  // they run into it: OnCharacterCollision
    Ground,              // it has a part in how characters move: AddGround
    // None of ItemSystem's.
    Passive,   // others read it
    ByOthers,  // whoever makes such an obstacle calls what is not named here
    Unused,    // nothing runs it, and no course has one
};

template <class TComponent, ObstacleDuty... Duties>
struct ObstacleKind {
    static_assert(sizeof...(Duties) > 0);
    using Component = TComponent;
    static constexpr bool Does(ObstacleDuty duty) noexcept { return ((duty == Duties) || ...); }
};

template <class... TKinds>
struct ObstacleKindList {
    static constexpr int Count(ObstacleDuty duty) noexcept { return (TKinds::Does(duty) + ... + 0); }
    // Calls visit(ObstacleKind<…>()) for each kind, in their order.
    template <class TVisitor>
    static constexpr void Visit(TVisitor&& visit) {
        (visit(TKinds()), ...);
    }
    template <class TComponent>
    static constexpr bool Has = (std::is_same_v<typename TKinds::Component, TComponent> || ...);
};

namespace AllObstacles {

using enum ObstacleDuty;
template <class TComponent, ObstacleDuty... Duties>
using Kind = ObstacleKind<TComponent, Duties...>;

// Mud takes from a character's speed before a band adds to it. Goods on the map show before the spawners of
// goods hide their own, and boards stand still before a path is laid over them.
// clang-format off
using List = ObstacleKindList<
    // Areas and ground
    Kind<ItemBase, Passive>,
    Kind<DeadArea, Passive>,
    Kind<GoalArea, Passive>,
    Kind<ItemMud, CharacterEnter, CharacterExit, Ground>,
    Kind<ItemAccelerationBands, CharacterEnter, CharacterExit, Ground>,
    Kind<ItemSandWall, CharacterEnter, CharacterExit, Ground>,
    Kind<TriggerForce, CharacterStay>,
    Kind<TriggerExtraVelocity, CharacterStay>,
    Kind<ItemTrampoline, CharacterStay, CharacterExit, Ground>,
    Kind<TriggerNoGround, Ground>,
    // What moves, and what it takes along
    Kind<ItemPendulum, Init, Update>,
    Kind<ItemRotate, Init, Update>,
    Kind<ItemMutilRotate, Init, Update>,
    Kind<ItemSeesaw, Init, Update, CharacterCollision>,
    Kind<ItemMove, Init, Update>,
    Kind<ItemRollStone, Init, Update>,
    Kind<ItemSurround, Init, Update>,
    Kind<ItemFollow, Init, Update>,
    Kind<ItemParent, Init, LaterUpdate>,
    Kind<ItemPipeline, Init, Update, CharacterEnter>,
    Kind<bounce, Init, Update, LaterUpdate>,
    Kind<ItemRoleHit, Passive>,
    Kind<ItemPhysialMove, ByOthers, Update>,
    // Balls, goods, boards and doors
    Kind<ItemIceBallControl, Init>,
    Kind<ItemGoods, Init, CharacterStay>,
    Kind<ItemMatchControl, Init, Update>,
    Kind<ItemMatchGrid, Update>,
    Kind<ItemLaunchControl, Init, Update>,
    Kind<ItemPhysicsBody, Update, Collision, TriggerEnter>,
    Kind<ItemDropBoard, Init, CollisionEnter, TriggerEnter, Ground>,
    Kind<ItemDropBoardControl, Init>,
    Kind<ItemIceBall, Update, Collision, TriggerEnter>,
    Kind<ItemGoodsControl, Init, Update>,
    Kind<ItemRotAround, Init, Update>,
    Kind<ItemColliderCtrl, Init, Update, Collision, CollisionEnter>,
    Kind<ItemSentroDoorCtrl, Init>,
    Kind<ItemSentroDoor, Update, CharacterEnter>,
    // Left over
    Kind<ItemBlokko, ByOthers, Unused>,
    Kind<CheckPointArea, Unused>,
    Kind<FinishArea, Unused>,
    Kind<ItemColliderState, Unused>,
    Kind<ItemMoveFloor, Unused>,
    Kind<ItemTest, Unused>>;
// clang-format on

}  // namespace AllObstacles

// Every kind of obstacle, in the order in which they act. A component that is described and stands neither
// here nor in ObstacleKinds.cpp fails the build. Whoever needs something for each kind derives it, from a
// template that is specialised for each component, so that a kind without one does not compile:
//
//     ObstacleKinds::Visit([&]<class TKind>(TKind) { looks.Add(LookOf<typename TKind::Component>()); });
using ObstacleKinds = AllObstacles::List;

}  // namespace Simulation
