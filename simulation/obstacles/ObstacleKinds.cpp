#include "simulation/obstacles/ObstacleKinds.h"

#include "simulation/model/FrameTables.schema.h"
#include "simulation/obstacles/AllRules.h"

// Checks for the compiler alone.
namespace Simulation {
namespace {

using Lockstep::Collision3D;
using Lockstep::EntityRef;
using Lockstep::Hit3D;
using Lockstep::Trigger3D;

// All other components: of characters and bots, of the match, of scripts, and the parts of movers.
template <class... TComponents>
struct Others {
    template <class TComponent>
    static constexpr bool Has = (std::is_same_v<TComponent, TComponents> || ...);
};
using NoObstacles =
    Others<Role, MKcc, Bot, BotAI, BotPaths, BotRoleDataSetting, TreeAgent, Blackboard, Fight, GMainTask,
           Teach, TeachArea, TeamFightSetting, TriggerSpeech, EntityGroup, ActionComponent,
           ActionCtrlComponent, ActionCtrl_Sequence, PlatformCubeRoll, PlatformMove, PlatformRotate>;

template <class TComponent>
constexpr bool IsInOneList = ObstacleKinds::Has<TComponent> != NoObstacles::Has<TComponent>;
constexpr auto CheckComponent = []<class TComponent>(std::type_identity<TComponent>) {
    static_assert(IsInOneList<TComponent>, "it belongs into ObstacleKinds, or else into NoObstacles");
};
static_assert((VisitComponentTypes(CheckComponent), true));

// A duty and its function: neither comes without the other.
template <class TKind>
constexpr bool Fits(ObstacleDuty duty, bool hasFunction) {
    return TKind::Does(duty) == hasFunction || (hasFunction && TKind::Does(ObstacleDuty::ByOthers));
}
constexpr auto CheckKind = []<class TKind>(TKind) {
    using Duty = ObstacleDuty;
    using Item = typename TKind::Component;
    static_assert(Fits<TKind>(
        Duty::Init,
        requires(Frame & frame, Item & item, EntityRef entity) { ItemRules::Init(frame, item, entity); }));
    static_assert(Fits<TKind>(
        Duty::Update,
        requires(Frame & frame, Item & item, EntityRef entity) { ItemRules::Update(frame, item, entity); }));
    static_assert(Fits<TKind>(
        Duty::LaterUpdate, requires(Frame & frame, Item & item, EntityRef entity) {
            ItemRules::LaterUpdate(frame, item, entity);
        }));
    static_assert(Fits<TKind>(
        Duty::Collision, requires(Frame & frame, Item & item, const Collision3D& collision) {
            ItemRules::OnCollision3D(frame, item, collision);
        }));
    static_assert(Fits<TKind>(
        Duty::CollisionEnter, requires(Frame & frame, Item & item, const Collision3D& collision) {
            ItemRules::OnCollisionEnter3D(frame, item, collision);
        }));
    static_assert(Fits<TKind>(
        Duty::TriggerEnter, requires(Frame & frame, Item & item, const Trigger3D& trigger) {
            ItemRules::OnTriggerEnter3D(frame, item, trigger);
        }));
    static_assert(Fits<TKind>(
        Duty::CharacterEnter, requires(Frame & frame, Item & item, EntityRef entity, const Hit3D& hit) {
            ItemRules::OnCharacterEnter(frame, item, entity, hit);
        }));
    static_assert(Fits<TKind>(
        Duty::CharacterStay, requires(Frame & frame, Item & item, EntityRef entity, const Hit3D& hit) {
            ItemRules::OnCharacterStay(frame, item, entity, hit);
        }));
    static_assert(Fits<TKind>(
        Duty::CharacterExit, requires(Frame & frame, Item & item, EntityRef entity, const Hit3D& hit) {
            ItemRules::OnCharacterExit(frame, item, entity, hit);
        }));
    static_assert(Fits<TKind>(
        Duty::CharacterCollision, requires(Frame & frame, Item & item, EntityRef entity, const Hit3D& hit) {
            ItemRules::OnCharacterCollision(frame, item, entity, hit);
        }));
    static_assert(Fits<TKind>(
        Duty::Ground, requires(GroundRules & ground, std::type_identity<Item> kind) {
            ItemRules::AddGround(ground, kind);
        }));
};
static_assert((ObstacleKinds::Visit(CheckKind), true));

}  // namespace
}  // namespace Simulation
