#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"

namespace Simulation {

// What ItemSystem does for a kind of obstacle. Each duty stands for a function of ItemRules that takes the
// component. The build fails when that function is missing, and when there is one whose duty the kind lacks.
enum class ObstacleDuty {
    Init,            // when a round begins
    Update,          // in every tick
    LaterUpdate,     // once everybody has moved, in the order of LastSystem
    Collision,       // the obstacle touches something solid: OnCollision3D, in every tick of the contact
    CollisionEnter,  // the same in the first tick of the contact: OnCollisionEnter3D
    TriggerEnter,    // the obstacle comes into a trigger: OnTriggerEnter3D
    // Characters come into the obstacle's trigger, are in it in every tick, and leave it: OnCharacterEnter
    // and so on.
    CharacterEnter,
    CharacterStay,
    CharacterExit,
    CharacterCollision,  // characters run into the obstacle: OnCharacterCollision
    Ground,              // the obstacle has a part in how characters move: AddGround
    // The following are no work for ItemSystem.
    Passive,   // other rules read the component
    ByOthers,  // code that creates such an obstacle calls the functions that have no duty here
    Unused,    // nothing runs it, and no course has one
};

// How the trigger of a kind is shown, if it acts on people who get into it. tools/colliders checks that they
// can see where it is.
enum class ObstacleArea {
    NoArea,   // no trigger, or one that nobody has to see
    Flat,     // drawn as flat as paint, since nobody runs through something solid
    Touched,  // acts at a touch, so the drawing fills the trigger
};

template <class TComponent, ObstacleArea TheArea, ObstacleDuty... Duties>
struct ObstacleKind {
    static_assert(sizeof...(Duties) > 0);
    using Component = TComponent;
    static constexpr ObstacleArea Area = TheArea;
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

using enum ObstacleArea;
using enum ObstacleDuty;
template <class TComponent, ObstacleArea Area, ObstacleDuty... Duties>
using Kind = ObstacleKind<TComponent, Area, Duties...>;

// The order matters: mud takes from a character's speed before a band adds to it. Goods on the map are shown
// before the spawners of goods hide their own, and boards stand still before a path is laid over them.
// clang-format off
using List = ObstacleKindList<
    // Areas and ground
    Kind<ItemBase, NoArea, Passive>,
    Kind<DeadArea, Touched, Passive>,
    Kind<GoalArea, NoArea, Passive>,
    Kind<ItemMud, Flat, CharacterEnter, CharacterExit, Ground>,
    Kind<ItemAccelerationBands, Flat, CharacterEnter, CharacterExit, Ground>,
    Kind<ItemSandWall, Flat, CharacterEnter, CharacterExit, Ground>,
    Kind<TriggerForce, Flat, CharacterStay>,
    Kind<TriggerExtraVelocity, Flat, CharacterStay>,
    Kind<ItemTrampoline, Touched, CharacterStay, CharacterExit, Ground>,
    Kind<TriggerNoGround, NoArea, Ground>,
    // What moves, and what it takes along
    Kind<ItemPendulum, NoArea, Init, Update>,
    Kind<ItemRotate, NoArea, Init, Update>,
    Kind<ItemMutilRotate, NoArea, Init, Update>,
    Kind<ItemSeesaw, NoArea, Init, Update, CharacterCollision>,
    Kind<ItemMove, NoArea, Init, Update>,
    Kind<ItemRollStone, NoArea, Init, Update>,
    Kind<ItemSurround, NoArea, Init, Update>,
    Kind<ItemFollow, NoArea, Init, Update>,
    Kind<ItemParent, NoArea, Init, LaterUpdate>,
    Kind<ItemPipeline, Flat, Init, Update, CharacterEnter>,
    Kind<bounce, NoArea, Init, Update, LaterUpdate>,
    Kind<ItemRoleHit, NoArea, Passive>,
    Kind<ItemPhysialMove, NoArea, ByOthers, Update>,
    // Balls, goods, boards and doors
    Kind<ItemIceBallControl, NoArea, Init>,
    Kind<ItemGoods, NoArea, Init, CharacterStay>,
    Kind<ItemMatchControl, NoArea, Init, Update>,
    Kind<ItemMatchGrid, NoArea, Update, Ground>,
    Kind<ItemLaunchControl, NoArea, Init, Update>,
    Kind<ItemPhysicsBody, NoArea, Update, Collision, TriggerEnter>,
    Kind<ItemDropBoard, NoArea, Init, CollisionEnter, TriggerEnter, Ground>,
    Kind<ItemDropBoardControl, NoArea, Init>,
    Kind<ItemIceBall, NoArea, Update, Collision, TriggerEnter>,
    Kind<ItemGoodsControl, NoArea, Init, Update>,
    Kind<ItemRotAround, NoArea, Init, Update>,
    Kind<ItemColliderCtrl, NoArea, Init, Update, Collision, CollisionEnter>,
    Kind<ItemSentroDoorCtrl, NoArea, Init>,
    Kind<ItemSentroDoor, NoArea, Update, CharacterEnter>,
    // Left over
    Kind<ItemBlokko, NoArea, ByOthers, Unused>,
    Kind<CheckPointArea, NoArea, Unused>,
    Kind<FinishArea, NoArea, Unused>,
    Kind<ItemColliderState, NoArea, Unused>,
    Kind<ItemMoveFloor, NoArea, Unused>,
    Kind<ItemTest, NoArea, Unused>>;
// clang-format on

}  // namespace AllObstacles

// Every kind of obstacle, in the order in which they act. The build fails for a component that is described
// in a schema and stands neither here nor in ObstacleKinds.cpp. Code that needs something for each kind takes
// it from a template that is specialised for each component, so that a kind without one does not compile:
//
//     ObstacleKinds::Visit([&]<class TKind>(TKind) { looks.Add(LookOf<typename TKind::Component>()); });
using ObstacleKinds = AllObstacles::List;

}  // namespace Simulation
