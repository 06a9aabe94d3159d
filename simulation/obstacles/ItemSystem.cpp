/*
 * Calls the rules of each kind of obstacle at the right moment. ObstacleKinds lists the kinds with
 * their duties, and the templates here choose the functions from it while compiling. ForKinds goes
 * through all components for Init and Update, Tell serves the one entity of a contact, and
 * LastSystem adds the updates that need a fixed order. Contacts with characters take another path:
 * ObstacleRoutes builds a table of functions for them.
 */
#include "simulation/obstacles/ItemSystem.h"

#include "simulation/obstacles/AllRules.h"
#include "simulation/obstacles/ObstacleKinds.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Hit3D;

// An error in the data of one obstacle is logged, and all others still get their turn.
template <class TItem, class TCall>
void ForEach(Frame& frame, const TCall& call) {
    // The try stands inside of the loop, so an exception ends the turn of one obstacle and not the
    // walk. Anything that is not a std::exception still gets through.
    for (const auto [entity, item] : frame.Walk<TItem>()) {
        try {
            call(*item, entity);
        } catch (const std::exception& failure) {
            ItemRules::LogFault(frame, entity, failure.what());
        }
    }
}
// Calls `call` for the components of all kinds with this duty.
template <ObstacleDuty Duty, class TCall>
void ForKinds(Frame& frame, const TCall& call) {
    // The test is made while compiling, so a kind without the duty needs no such function in
    // ItemRules. Its components are not walked at all.
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        if constexpr (TKind::Does(Duty)) ForEach<typename TKind::Component>(frame, call);
    });
}
// Calls `call` for one entity, once for each kind with this duty that it is.
template <ObstacleDuty Duty, class TCall>
void Tell(Frame& frame, EntityRef entity, const TCall& call) {
    // An entity may carry components of several kinds, and each of them gets its call. Exceptions
    // are not caught here, unlike in ForEach.
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        if constexpr (TKind::Does(Duty))
            if (auto* const item = frame.TryGet<typename TKind::Component>(entity)) call(*item);
    });
}

}  // namespace

void ItemSystem::OnInit(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    ForKinds<ObstacleDuty::Init>(frame,
                                 [&](auto& item, EntityRef entity) { ItemRules::Init(frame, item, entity); });
}

void ItemSystem::Update(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    // The clock moves on before the obstacles do, so their updates in this tick share one time.
    // With gameTime at 2 and a step of 0.5, they all compare with 2.5.
    frame.Global().gameTime += frame.DeltaTime();
    ForKinds<ObstacleDuty::Update>(
        frame, [&](auto& item, EntityRef entity) { ItemRules::Update(frame, item, entity); });
}

// Stops each ItemRollStone first, then destroys the entities with an ItemIceBall or an
// ItemPhysialMove. It calls Destroy directly and not ItemDestroy, so it raises no ItemDestroyEvent
// for them.
void ItemSystem::EndRound(Frame& frame) {
    ForEach<ItemRollStone>(frame, [](ItemRollStone& spawner, EntityRef) { ItemRules::Stop(spawner); });
    for (const auto [entity, ball] : frame.Walk<ItemIceBall>()) frame.Destroy(entity);
    for (const auto [entity, mover] : frame.Walk<ItemPhysialMove>()) frame.Destroy(entity);
}

void ItemSystem::OnCollision3D(Lockstep::FrameBase& base, Lockstep::Collision3D collision) {
    Frame& frame = static_cast<Frame&>(base);
    Tell<ObstacleDuty::Collision>(frame, collision.Entity,
                                  [&](auto& item) { ItemRules::OnCollision3D(frame, item, collision); });
}

void ItemSystem::OnCollisionEnter3D(Lockstep::FrameBase& base, Lockstep::Collision3D collision) {
    Frame& frame = static_cast<Frame&>(base);
    Tell<ObstacleDuty::CollisionEnter>(
        frame, collision.Entity, [&](auto& item) { ItemRules::OnCollisionEnter3D(frame, item, collision); });
}

void ItemSystem::OnTriggerEnter3D(Lockstep::FrameBase& base, Lockstep::Trigger3D trigger) {
    Frame& frame = static_cast<Frame&>(base);
    Tell<ObstacleDuty::TriggerEnter>(frame, trigger.Entity,
                                     [&](auto& item) { ItemRules::OnTriggerEnter3D(frame, item, trigger); });
}

// The pipe is dereferenced without a test, so the caller must pass a component that can still be
// read.
void ItemSystem::OnRemoved(Lockstep::FrameBase& frame, EntityRef, ItemPipeline* pipe) {
    ItemRules::OnRemoved(static_cast<Frame&>(frame), *pipe);
}

void LastSystem::Update(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    const auto update = [&](auto& item, EntityRef entity) { ItemRules::LaterUpdate(frame, item, entity); };
    // A pad has to note its place before its parent takes it along.
    static_assert(ObstacleKinds::Count(ObstacleDuty::LaterUpdate) == 2, "one of them has no turn here");
    // The order is written out by hand, as ForKinds would follow the list of kinds. The assertion
    // above counts the kinds with this duty: a third one stops the build until it has its place
    // here.
    ForEach<bounce>(frame, update);
    ForEach<ItemParent>(frame, update);
}

// Makes one route for each kind that has a duty towards characters. The functions capture nothing
// and get the obstacle from hit.Entity, so the table does not depend on a frame and can be used
// with any.
ContactRoutes ObstacleRoutes() {
    ContactRoutes routes;
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        using Item = typename TKind::Component;
        ContactRoute route{.Has = &ContactRoute::On<Item>};
        if constexpr (TKind::Does(ObstacleDuty::CharacterEnter))
            route.Enter = [](Frame& frame, EntityRef character, const Hit3D& hit) {
                // Get is called without a test, so hit.Entity must have the component of this
                // route. Has is bound to the same type.
                ItemRules::OnCharacterEnter(frame, frame.Get<Item>(hit.Entity), character, hit);
            };
        if constexpr (TKind::Does(ObstacleDuty::CharacterStay))
            route.Stay = [](Frame& frame, EntityRef character, const Hit3D& hit) {
                ItemRules::OnCharacterStay(frame, frame.Get<Item>(hit.Entity), character, hit);
            };
        if constexpr (TKind::Does(ObstacleDuty::CharacterExit))
            route.Exit = [](Frame& frame, EntityRef character, const Hit3D& hit) {
                ItemRules::OnCharacterExit(frame, frame.Get<Item>(hit.Entity), character, hit);
            };
        if constexpr (TKind::Does(ObstacleDuty::CharacterCollision))
            route.Collide = [](Frame& frame, EntityRef character, const Hit3D& hit) {
                ItemRules::OnCharacterCollision(frame, frame.Get<Item>(hit.Entity), character, hit);
            };
        // Functions without a duty stay empty, so a caller has to test each one before use. A kind
        // with none of the four gets no route.
        if (route.Enter || route.Stay || route.Exit || route.Collide) routes.push_back(route);
    });
    return routes;
}

}  // namespace Simulation
