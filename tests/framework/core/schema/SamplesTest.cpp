#include <gtest/gtest.h>

#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/PropertyExt.h"
#include "tests/framework/core/schema/Battle.schema.io.h"
#include "tests/framework/core/schema/Lobby.schema.io.h"
#include "tests/framework/core/schema/Recording.h"
#include "tests/framework/core/schema/Samples.h"
#include "tests/framework/core/schema/Tables.schema.io.h"
#include "tests/framework/core/schema/TemplateIDAttribute.h"
#include "tests/framework/core/schema/Zone.schema.io.h"

// Small samples of all families of data classes: the order in which their fields are written, and their type
// descriptions.
namespace Varnis {

const TypeInfo& TypeEntry<Samples::Battle::EntityRef>::Get() {
    static const auto& type =
        *new TypeInfo({.Kind = TypeKind::Struct, .FullName = "Samples.Battle.EntityRef"});
    return type;
}

namespace {

// Writes the value and expects these operations. Reads a copy from them, which has to write the same.
template <class T>
T ExpectTravels(T& value, const char* operations) {
    const Recording recording = Write(value);
    EXPECT_EQ(ToText(recording), operations);
    T copy;
    Read(recording, copy);
    EXPECT_EQ(ToText(Write(copy)), operations);
    return copy;
}

TEST(SamplesTest, LobbyMessages) {
    using namespace Samples::Protocol;
    RegistSamples();
    Player player;
    EXPECT_EQ(player.state, PlayerState::Offline);
    EXPECT_GT(player.created.Year(), 2000);
    player.name = "Ann";
    // An enumeration value without a name is written and read unchanged.
    player.state = static_cast<PlayerState>(77);
    player.created = DateTime(2024, 5, 6);
    player.extra = MakeRef<HashMap<Text, Value>>();
    ExpectTravels(player,
                  "UTF Ann; Enum 77; RawData; RawData Varnis.HashMap`2[[string],[object]]; "
                  "DateTime 05/06/2024 00:00:00");

    // The fields of the base class come first. The code decides which groups of fields follow.
    Lobby_EnterResponse response;
    response.token = MakeRef<Array<std::uint8_t>>(2);
    response.friends = MakeRef<HashMap<Text, Ref<ArrayList<Ref<Player>>>>>();
    response.friends->Put("old", MakeRef<ArrayList<Ref<Player>>>());
    response.friends->Put("new", nullptr);
    response.content = MakeRef<Player>(player);
    ExpectTravels(response,
                  "S32 200; UTF; Obj; Obj; Map 2; UTF old; List 0; UTF new; List -1; Array 2; U8 0; U8 0; "
                  "Obj Samples.Protocol.Player");
    response.s2c_code = 201;
    response.content = nullptr;
    response.queueTime = TimeSpan::FromSeconds(3);
    ExpectTravels(response,
                  "S32 201; UTF; Obj; Obj; Map 2; UTF old; List 0; UTF new; List -1; Array 2; U8 0; U8 0; "
                  "TimeSpan 00:00:03; Obj");
    response.s2c_code = 501;
    ExpectTravels(response, "S32 501; UTF; Obj; Obj");
}

TEST(SamplesTest, RecordsByFieldName) {
    using namespace Samples::Tables;
    Room room;
    EXPECT_EQ(room.Members->Count(), 0);
    EXPECT_EQ(room.MapIds, nullptr);
    ExpectTravels(room, "Members Varnis.HashMap`2[[int],[Samples.Tables.Member]]; MapIds; IsOut True");

    Exchange exchange;
    exchange.default_ = 4;
    ExpectTravels(exchange, "Obj; List -1; Map -1; S32 4; UTF");
    EXPECT_EQ(TypeOf<Exchange>().Field("default")->Get(&exchange), Value(4));

    // A field that is filled after loading is not a column of the table.
    Task task;
    task.AfterTask->Add(5);
    EXPECT_EQ(ExpectTravels(task, "Id 0; Reward").AfterTask->Count(), 0);
}

TEST(SamplesTest, ZoneRecords) {
    using namespace Samples::Zone;
    UnitInfo unit;
    unit.Cache = "changed";
    EXPECT_EQ(ExpectTravels(unit, "Enum TYPE_PLAYER; F32 0.8; List 0").Cache, "none");

    // The base class is written by hand: it writes its number before the fields of the class, and other
    // fields after them.
    Recording around;
    RecordingArchive<true> archive(around);
    unit.FuncID = MakeRef<FuncTable>();
    unit.ioBefore(archive);
    unit.ioAfter(archive);
    EXPECT_EQ(ToText(around), "U32 0; Optional Samples.Zone.FuncTable; UTF");
}

TEST(SamplesTest, ZoneMessages) {
    using namespace Samples::Zone;
    UnitHitEvent hit;
    hit.object_id = 3;
    hit.hp = 80;
    hit.effect_sn = 9;
    hit.buffs = MakeRef<Array<BuffStatus>>(1);
    ExpectTravels(hit, "U8 0; VU32 3; VS32 80; ObjAny; S32 0; VS32 0; Array 1; S32 0; VS32 0; UTF");
    hit.effect = MakeRef<FuncTable>();
    EXPECT_EQ(ToText(Write(hit)), "U8 8; VU32 3; VU32 9; ObjAny; S32 0; VS32 0; Array 1; S32 0; VS32 0; UTF");

    SyncPosEvent positions;
    positions.positions = MakeRef<ArrayList<float>>(std::vector{1.5F, 2.0F});
    EXPECT_EQ(ToText(Write(positions)), "VU32 0; F32 1.5; F32 2");
}

TEST(SamplesTest, EventNodes) {
    using namespace Samples::Events;
    const IntegerValue_Sum sum;
    EXPECT_EQ(sum.Value1.Cast<IntegerValue_VALUE>()->Value, 10);
    EXPECT_EQ(sum.Value2.Cast<IntegerValue_VALUE>()->Value, -1);

    // The field of the base class has another default here, and is written after the fields of the class
    // itself.
    IntegerArray_INDEX index;
    EXPECT_EQ(ToText(Write(index)), "Index Samples.Events.IntegerValue+Sum; Array");
    EXPECT_EQ(index.GetType().Base()->FullName(), "Samples.Events.ArrayIndex`1[[int]]");
    EXPECT_EQ(TypeOf<StringValue_NULL>().FullName(), "Samples.Events.StringValue+NULL");
}

TEST(SamplesTest, SimulationRecords) {
    using namespace Samples::Battle;
    ItemMove move;
    move.targets.Handle = 4;
    move.move.speed = 5;
    ExpectTravels(move, "S32 4; S64 5; S64 0; Bool False; U8 0");
    static_assert(std::is_trivially_copyable_v<ItemMove>);

    // The fields that designers set, in the order in which prototypes visit them.
    std::string authored;
    for (const FieldInfo* field : TypeOf<ItemMove>().FieldsByName())
        if (field->Has(FieldFlags::Authored)) authored += std::string(field->Name) + ' ';
    EXPECT_EQ(authored, "Loop move targets ");

    EventTaskEvent event;
    ExpectTravels(event, "S32 0; S32 0");
    static_assert(EventTaskEvent::HashSeed == 173 && EventTaskEvent::LocalOnly == 1);
}

}  // namespace
}  // namespace Varnis
