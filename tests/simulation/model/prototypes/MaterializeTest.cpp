/*
 * Tests how prototypes, the editable form of components, become the components of a frame.
 * Materialize copies plain values, allocates lists and dictionaries on the frame's heap, turns map
 * ids into entities and selects union members by name. Mistakes in the data do not stop it: they
 * are reported as lines of the frame, prefixed with the name given to the context. The last test
 * covers the container that stores prototypes by their type and hands them to a visitor.
 */
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

using Lockstep::EntityRef;
using Lockstep::PrototypeContext;

// Starts from a value-initialized T and lets the prototype fill it. The entities are those that a
// MapEntityId refers to, counted from 1.
template <class T, class TPrototype>
T Materialized(const BattleFrame& frame, const TPrototype& prototype,
               std::span<const EntityRef> entities = {}) {
    T result{};
    prototype.Materialize(*frame, result, PrototypeContext(*frame, "test", entities));
    return result;
}

TEST(Materialize, ListsAndEntities) {
    const BattleFrame frame;
    const std::vector<EntityRef> entities = {frame->Create(), frame->Create()};
    BotRoleData_Prototype prototype;
    // An empty list in the prototype allocates nothing, so the handle stays null.
    EXPECT_FALSE(Materialized<BotRoleData>(frame, prototype).patrolZoneList);

    prototype.role = BotRoleEnum::Defender;
    // Id 2 is entities[1]. 0 means no entity and is not reported, while 9 lies beyond the two
    // entities and gives an empty reference and a line.
    prototype.patrolZoneList = {{2}, {0}, {9}};
    const BotRoleData data = Materialized<BotRoleData>(frame, prototype, entities);
    EXPECT_EQ(data.role, BotRoleEnum::Defender);
    const auto zones = frame->Heap().Resolve(data.patrolZoneList);
    EXPECT_EQ(std::vector(zones.begin(), zones.end()), (std::vector{entities[1], EntityRef(), EntityRef()}));
    EXPECT_EQ(frame.Lines, (std::vector<std::string>{"test: there is no map entity 9"}));

    const BotRoleData other = Materialized<BotRoleData>(frame, prototype, entities);
    // The second call allocates a list of its own, so the two results do not share their zones.
    EXPECT_NE(other.patrolZoneList, data.patrolZoneList);
}

TEST(Materialize, Dictionaries) {
    const BattleFrame frame;
    RoleTask_Prototype prototype;
    // The key 3 comes with 10 and then with 20: the first value stays and the second is reported
    // and dropped, which leaves the keys 3 and 4.
    for (const auto& [key, value] : {std::pair{3, 10}, {3, 20}, {4, 30}}) {
        prototype.goods.emplace_back().Key = key;
        prototype.goods.back().Value = value;
    }
    prototype.useItems.emplace_back().Key = GTaskItemType::Trampoline;
    prototype.result = true;
    const RoleTask task = Materialized<RoleTask>(frame, prototype);
    const auto goods = frame->Heap().Resolve(task.goods);
    EXPECT_EQ(goods.Count(), 2);
    EXPECT_EQ(*goods.Find(3), 10);
    EXPECT_TRUE(task.result);
    EXPECT_TRUE(frame->Heap().Resolve(task.useItems).Contains(GTaskItemType::Trampoline));
    EXPECT_LT(task.goods.Value, task.useItems.Value) << "in the order of their names";
    EXPECT_EQ(frame.Lines, (std::vector<std::string>{"test: the key 3 comes twice"}));
}

TEST(Materialize, UnionsTakeTheNamedMember) {
    const BattleFrame frame;
    ActionCtrlType_Prototype prototype;
    prototype.Random.number = 2;
    prototype.Random.sequence.resize(3);
    ActionType_Prototype action;
    action._field_used_ = "DESTROY";
    action.Destroy.delay = 4;
    prototype.Random.sequence[1].actions = {action};
    // Random is filled in, but no member is named yet, so the union stays empty and nothing is
    // reported.
    EXPECT_EQ(Materialized<ActionCtrlType>(frame, prototype).Field(), 0);
    EXPECT_TRUE(frame.Lines.empty());

    prototype._field_used_ = "random";
    // The case of a name counts; one that matches no member is reported and also gives field 0.
    EXPECT_EQ(Materialized<ActionCtrlType>(frame, prototype).Field(), 0);
    EXPECT_EQ(frame.Lines.size(), 1u);

    prototype._field_used_ = "RANDOM";
    ActionCtrlType type = Materialized<ActionCtrlType>(frame, prototype);
    EXPECT_EQ(type.Random().number, 2);
    const auto choices = frame->Heap().Resolve(type.Random().sequence);
    ASSERT_EQ(choices.Count(), 3);
    EXPECT_FALSE(choices[0].actions);
    EXPECT_EQ(frame->Heap().Resolve(choices[1].actions)[0].Destroy().delay, 4);
}

TEST(Materialize, AnglesBecomeRotations) {
    const BattleFrame frame;
    GroundInfo_Prototype prototype;
    prototype.groundRotation = {0, 90, 0};
    const GroundInfo ground = Materialized<GroundInfo>(frame, prototype);
    EXPECT_EQ(ground.lastRotation, Lockstep::FixedQuaternion::Identity);
    // A turn of 90 degrees about Y takes forward from (0, 0, 1) to (1, 0, 0). The tolerances leave
    // room for fixed-point rounding.
    const Lockstep::FixedVector3 forward = ground.groundRotation * Lockstep::FixedVector3::Forward;
    EXPECT_NEAR(forward.X.ToFloat(), 1, 0.001);
    EXPECT_NEAR(forward.Z.ToFloat(), 0, 0.002);
}

TEST(Materialize, AComponentIsAddedOnce) {
    const BattleFrame frame;
    const EntityRef entity = frame->Create();
    const PrototypeContext context(*frame, "test", entity);
    ItemParent_Prototype prototype;
    prototype.childs = {{1}};
    EXPECT_TRUE(prototype.AddToEntity(*frame, entity, context));
    EXPECT_EQ(frame->Heap().Resolve(frame->Get<ItemParent>(entity).childs)[0], entity);
    prototype.active = true;
    // False says that nothing was added, yet the component already there takes over the
    // prototype's values, as the next check shows.
    EXPECT_FALSE(prototype.AddToEntity(*frame, entity, context));
    EXPECT_TRUE(frame->Get<ItemParent>(entity).active);
    EXPECT_FALSE(prototype.AddToEntity(*frame, {}, context));
}

// Notes for each prototype whether it is a role.
class Counter : public ComponentPrototypeVisitor {
public:
    using ComponentPrototypeVisitor::Visit;
    // Overriding one Visit would hide the other overloads of the base, hence the using above.
    // Prototypes without an override here end in VisitFallback.
    void Visit(const Role_Prototype&) override { Seen += "role "; }
    void VisitFallback(const Lockstep::ComponentPrototype&) override { Seen += "other "; }
    std::string Seen;
};

TEST(PrototypeContainer, KeepsComponentsByTheirNames) {
    Role_Prototype role;
    role.Config.Id.Value = 5;
    const ItemMove_Prototype move;
    const bounce_Prototype bounce;
    const Lockstep::Transform3D_Prototype transform;
    FlatEntityPrototypeContainer container;
    container.Store({&bounce, &role, &move, &transform});
    ASSERT_EQ(container.Role.size(), 1u);
    EXPECT_EQ(container.Role[0].Config.Id.Value, 5);

    std::vector<const Lockstep::ComponentPrototype*> collected;
    container.Collect(collected);
    // The pointers aim at the container's own copies. Their order is not that of Store:
    // Transform3D leads, and among the others capitals sort before the lower-case bounce.
    EXPECT_EQ(collected, (std::vector<const Lockstep::ComponentPrototype*>{
                             &container.Transform3D[0], &container.ItemMove[0], &container.Role[0],
                             &container.bounce[0]}));
    Counter counter;
    for (const auto* const prototype : collected) prototype->Dispatch(counter);
    EXPECT_EQ(counter.Seen, "other other role other ");
}

}  // namespace
}  // namespace Simulation::Testing
