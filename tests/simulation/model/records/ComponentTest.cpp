/*
 * Tests the memory and wire form of the components: their ids, their serialization, the lists they
 * own on the heap, unions, bit sets and hashes. One Serialize function both writes and reads,
 * depending on the stream it is given. Lists are held as handles into the frame's heap, so a
 * component has to be written, read and removed together with that heap. Several checks compare
 * raw memory, which works only while unused bytes are zero.
 */
#include "platform/lockstep/entities/BuiltInComponents.h"
#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/records/HashCode.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

using Lockstep::ComponentFlags;
using Lockstep::ComponentRegistry;

TEST(Components, HaveTheSameIdsEverywhere) {
    const BattleFrame frame;
    const ComponentRegistry& registry = ComponentRegistry::Get();
    EXPECT_EQ(registry.Count(), 88);
    EXPECT_EQ(ComponentRegistry::IdOf<Lockstep::ViewLink>(), 19);
    EXPECT_EQ(ComponentRegistry::IdOf<ActionComponent>(), 21);
    EXPECT_EQ(ComponentRegistry::IdOf<Fight>(), 33);
    EXPECT_EQ(ComponentRegistry::IdOf<ItemMove>(), 53);
    EXPECT_EQ(ComponentRegistry::IdOf<Role>(), 78);
    EXPECT_EQ(ComponentRegistry::IdOf<bounce>(), 87);

    std::vector<int> reserved, singletons, cleared;
    for (int id = 20; id < registry.Count(); ++id) {
        // An id with Size 0 is reserved: it has no data but keeps its place among the 88.
        if (registry[id].Size == 0) reserved.push_back(id);
        if (registry[id].Flags == ComponentFlags::Singleton) singletons.push_back(id);
        if (registry[id].Removed) cleared.push_back(id);
    }
    EXPECT_EQ(reserved, (std::vector{30, 36, 38, 86})) << "other ways to lead a bot";
    EXPECT_EQ(singletons, (std::vector{33, 35, 49, 79}));
    EXPECT_EQ(cleared, (std::vector{20, 21, 22, 23, 25, 27, 28, 32, 33, 35, 44, 47, 49, 51,
                                    52, 53, 56, 57, 59, 61, 63, 67, 70, 78, 79, 80, 81}));
}

// A character with a value in each kind of field.
Role MakeRole(Lockstep::FrameHeap& heap) {
    Role role;
    role.Flags = 200;
    role.PlayerType = EPlayerType::AI;
    role._teamIndex = -3;
    role.Config.Id.Value = 77;
    role.EntityRef = {5, 3};
    role.gravity = {1, 2, -3};
    role.ground.isGround = true;
    role.ground.lastRotation = Lockstep::FixedQuaternion::Identity;
    role.ground.hit.IsTrigger = 1;
    role.roleShapeData.kccNormal.Kind = Lockstep::ShapeKind3D::Capsule;
    role.queryHits = heap.AllocateList<Lockstep::Hit3D>();
    Lockstep::Hit3D hit{};
    hit.StaticCollider = 9;
    heap.Resolve(role.queryHits).Add(hit);
    role.task.useItems = heap.AllocateDictionary<GTaskItemType, std::int32_t>();
    heap.Resolve(role.task.useItems).Add(GTaskItemType::Trampoline, 4);
    return role;
}

// Takes the role by value, because Serialize wants a pointer it may write through, even when it
// writes to the stream. The heap is needed to follow the handles to the contents of the lists.
std::vector<std::uint8_t> Written(Role role, Lockstep::FrameHeap& heap) {
    Lockstep::BitStream stream;
    Lockstep::FrameSerializer serializer(stream, heap);
    Role::Serialize(&role, serializer);
    return stream.ToBytes();
}

TEST(Components, TravelWithTheirLists) {
    const BattleFrame frame;
    Lockstep::FrameHeap& heap = frame->Heap();
    const Role role = MakeRole(heap);
    const std::vector<std::uint8_t> bytes = Written(role, heap);

    Lockstep::BitStream stream(bytes);
    Lockstep::FrameSerializer serializer(stream, heap);
    Role copy;
    // Reads this time, as the stream was made from bytes, and allocates new lists. The bytes of
    // the copy are equal although its handles differ, so it is the contents that travel.
    Role::Serialize(&copy, serializer);
    EXPECT_EQ(Written(copy, heap), bytes);
    EXPECT_NE(copy.queryHits, role.queryHits);
    EXPECT_EQ(heap.Resolve(copy.queryHits)[0].StaticCollider, 9);
    EXPECT_EQ(*heap.Resolve(copy.task.useItems).Find(GTaskItemType::Trampoline), 4);
    EXPECT_EQ(copy.ground.lastRotation, Lockstep::FixedQuaternion::Identity);

    // Once the handles are made equal, the two objects have to match byte for byte, and memcmp
    // includes the padding between the fields.
    copy.queryHits = role.queryHits;
    copy.task.useItems = role.task.useItems;
    EXPECT_EQ(std::memcmp(&copy, &role, sizeof copy), 0);
    EXPECT_EQ(copy.GetHashCode(), role.GetHashCode());
    ++copy.ground.hit.IsTrigger;
    EXPECT_NE(copy.GetHashCode(), role.GetHashCode());
}

TEST(Components, TakeTheirListsAlong) {
    const BattleFrame frame;
    Lockstep::FrameHeap& heap = frame->Heap();
    const Lockstep::EntityRef entity = frame->Create();
    // This copy keeps the handles, so they can still be looked up after the component is gone.
    const Role role = frame->Add(entity, MakeRole(heap));
    const ItemDropBoardControl control{heap.AllocateList<RowItemDropBoards>()};
    const RowItemDropBoards row{heap.AllocateList<Lockstep::EntityRef>()};
    heap.Resolve(control.gridList).Add(row);
    frame->Add(entity, control);

    frame->Destroy(entity);
    EXPECT_EQ(heap.Resolve(role.queryHits).Count(), 1) << "to the end of the tick";
    // Runs one tick, in which the removal is carried out and the lists are freed, down to those
    // inside other lists.
    frame->BeginTick();
    frame->Update();
    EXPECT_FALSE(heap.TryResolve(role.queryHits));
    EXPECT_FALSE(heap.TryResolve(role.task.useItems));
    EXPECT_FALSE(heap.TryResolve(control.gridList));
    EXPECT_FALSE(heap.TryResolve(row.rowGridList)) << "a list in a list";
}

TEST(Unions, HoldTheSelectedMemberAlone) {
    ActionCtrlType type;
    EXPECT_EQ(type.Field(), 0);
    EXPECT_FALSE(type.TryGet<ActionCtrl_Random>());
    // Asking for a member by its name selects it if it was not yet. TryGet just looks, and gives
    // null for a member that is not selected.
    type.Random().number = 7;
    EXPECT_EQ(type.Field(), 3);
    EXPECT_EQ(type.Random().number, 7) << "it was selected already";
    EXPECT_EQ(type.TryGet<ActionCtrl_Random>()->number, 7);
    EXPECT_FALSE(type.TryGet<ActionCtrl_Normal>());

    type.Time_Delay().index = 1;
    ActionCtrlType other;
    other.Time_Delay().index = 1;
    EXPECT_EQ(std::memcmp(&type, &other, sizeof type), 0) << "nothing of the other member is left";

    const BattleFrame frame;
    // Field 2 is Time_Delay, and 3, which is Random, is the highest; 4 and 255 have no member and
    // are refused.
    for (const std::uint8_t field : {2, 4, 255}) {
        // The first byte is the field. The index stands in bytes 5 to 8 with the low byte first,
        // and so reads 5.
        const std::vector<std::uint8_t> bytes = {field, 0, 0, 0, 0, 5, 0, 0, 0};
        Lockstep::BitStream stream(bytes);
        Lockstep::FrameSerializer serializer(stream, frame->Heap());
        ActionCtrlType read;
        if (field > 3) {
            EXPECT_THROW(ActionCtrlType::Serialize(&read, serializer), std::invalid_argument);
            continue;
        }
        ActionCtrlType::Serialize(&read, serializer);
        EXPECT_EQ(read.Time_Delay().index, 5);
    }
}

TEST(BitSets, KeepTheirBits) {
    BitSet1024 set;
    // Bit n lies in word n / 64 at place n % 64: 63 is the top of word 0, 64 the bottom of word 1,
    // and 1023 is place 63 of word 15.
    for (const int bit : {0, 63, 64, 1023}) set.Set(bit);
    EXPECT_EQ(set.bits[0], 0x8000000000000001u);
    EXPECT_EQ(set.bits[1], 1u);
    EXPECT_EQ(set.bits[15], 0x8000000000000000u);
    for (const int bit : {1024, -1}) EXPECT_THROW(set.Set(bit), std::out_of_range);
    set.Clear(64);
    EXPECT_FALSE(set.IsSet(64));
    EXPECT_NE(set.GetHashCode(), 1147);
    set.ClearAll();
    // Clearing brings back the hash of an empty set, so the hash depends on the bits and not on
    // what was set before.
    EXPECT_EQ(set.GetHashCode(), 1147);
    EXPECT_THROW(BitSet32().Set(32), std::out_of_range);

    const std::vector<std::uint64_t> words = {1, 2};
    EXPECT_EQ(BitSet128::FromArray(words).bits[1], 2u);
    EXPECT_THROW(BitSet32::FromArray(words), std::invalid_argument);

    BitSet32 small;
    small.Set(0);
    small.Set(2);
    FramePrinter printer;
    printer.Print("bits", small);
    std::string zeros;
    // Bits are printed from 0 upwards: after 1 0 1 for the bits 0 to 2 follow 29 zeros for 3 to
    // 31.
    for (int i = 3; i < 32; ++i) zeros += " 0";
    EXPECT_EQ(printer.Text(), "bits\n  1 0 1" + zeros + "\n");
}

TEST(AssetReferences, HashByTheirKind) {
    EXPECT_EQ(HashOf(AssetRefRoleConfig()), 197 * 31);
    // The equal Ids cancel out, which leaves the difference of the two starting numbers: (197 -
    // 199) * 31 = -62.
    EXPECT_EQ(HashOf(AssetRefRoleConfig{{-1}}) - HashOf(AssetRefSkillConfig{{-1}}), -62);
    EXPECT_EQ(HashOf(Lockstep::AssetRef<Lockstep::SimulationConfig>{{5}}), 5);
    EXPECT_EQ(AssetRefRoleConfig{{255}}.ToString(), "Id: [00000000000000FF]");
}

}  // namespace
}  // namespace Simulation::Testing
