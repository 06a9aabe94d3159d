#include "framework/core/collections/Clone.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/util/Hex.h"
#include "framework/data/functions/FuncTableUtil.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "tests/framework/data/functions/Functions.h"
#include "tests/framework/data/functions/Units.schema.h"

namespace Samples::Units {
namespace {

TEST(FuncTable, HasATextForPeople) {
    const auto fire =
        Function("fire", 2, {{"damage", Instruction(FieldOperation::ADD)}, {"range", Excluded()}});
    EXPECT_EQ(fire->ToString(true), "fire-Lv2(damage[+],range[╳])");
    EXPECT_EQ(Value(Table({fire, nullptr, Function("ice", 1)})).ToString(),
              "fire(damage[+],range[╳]), , ice");
    EXPECT_EQ(Instruction(FieldOperation::SUB, 1)->ToString(), "[1]-");
    EXPECT_EQ(Instruction(FieldOperation(7), 0)->ToString(), "[0]");
    EXPECT_EQ(FuncTable().ToString(), "");
}

TEST(FuncTable, FindsItsFunctions) {
    const auto table = Table({Function("a", 1), Function("b", 3), Function("a", 2)});
    const HashMap<Text, int> owned = table->GetOwnerFuncs();
    EXPECT_EQ(owned.Count(), 2);
    EXPECT_EQ(owned["a"], 2);
    EXPECT_EQ(table->GetFuncFields("a")->Level, 1);
    Ref<FuncTable::FuncFields> found;
    EXPECT_TRUE(table->TryGetFuncFields("a", 2, found));
    EXPECT_EQ(found, (*table->FuncID)[2]);
    EXPECT_FALSE(table->TryGetFuncFields("b", 2, found));
    EXPECT_EQ(found, nullptr);
    EXPECT_EQ(FuncTable().GetFuncFields("a"), nullptr);
}

TEST(FuncTable, ClonesShareOnlyInstructions) {
    const auto table = Table({Function("a", 1, {{"hp", Instruction(FieldOperation::SET)}}), nullptr});
    const Ref<FuncTable> clone = CUtils::TryClone(table);
    (*clone->FuncID)[0]->GetFieldIndex("hp")->IsExclude = true;
    (*clone->FuncID)[0]->Fields->Put("mp", Excluded());
    EXPECT_EQ(table->ToString(), "a(hp[╳]), ");
    EXPECT_EQ(CUtils::TryClone(MakeRef<FuncTable>())->FuncID, nullptr);
}

TEST(FuncTable, TravelsBehindAFlag) {
    const auto instruction = Instruction(FieldOperation::SUB, 5);
    const std::pair<Ref<FuncTable>, std::string_view> cases[] = {
        {nullptr, "00"},
        {MakeRef<FuncTable>(), "01ffffffff"},
        {Table({}), "0100000000"},
        {Table({Function("a", 2)}),
         "0101000000"
         "01006100"
         "02000000"
         "ffffffff"},
        {Table({Function("a", 2, {{"b", instruction}})}),
         "0101000000"
         "01006100"
         "02000000"
         "01000000"
         "01006200"
         "05000000"
         "01"
         "00"
         "02"},
    };
    for (const auto& [table, hex] : cases) {
        IO::MemoryOutputStream output;
        FuncTableUtil::WriteFuncID(output, table);
        EXPECT_EQ(CUtils::BinToHex(output.Buffer()->ToArray()), hex);

        output.Buffer()->SetPosition(0);
        IO::MemoryInputStream input(output.Buffer());
        const Ref<FuncTable> again = FuncTableUtil::ReadFuncID(input);
        EXPECT_EQ(Value(again).ToString(), Value(table).ToString());
        ASSERT_EQ(again == nullptr, table == nullptr);
        if (table != nullptr) EXPECT_EQ(again->FuncID == nullptr, table->FuncID == nullptr);
    }
}

TEST(FuncTable, ObjectsAreVisitedUntilOneStopsIt) {
    const auto skill = MakeRef<Skill>();
    Ref<FuncTable::FuncFields> first;
    EXPECT_FALSE(FuncTableUtil::HasFuncID(skill));
    skill->FuncID = Table({});
    EXPECT_TRUE(FuncTableUtil::HasFuncID(skill));
    EXPECT_FALSE(FuncTableUtil::TryGetFirstFuncFields(skill, first));
    skill->FuncID = Table({Function("a", 1), Function("b", 1)});
    EXPECT_TRUE(FuncTableUtil::TryGetFirstFuncFields(skill, first));
    EXPECT_EQ(first->ID, "a");

    const auto list =
        MakeRef<ArrayList<Ref<Skill>>>(std::vector<Ref<Skill>>{MakeRef<Skill>(), nullptr, skill});
    std::string seen;
    const auto visit = [&](const Ref<IFuncData>&, const Ref<FuncTable::FuncFields>& fields) {
        seen += fields->ID;
        return fields->ID == "b";
    };
    EXPECT_TRUE(FuncTableUtil::ForEachFillFromFuncIDAttribute(list, visit));
    EXPECT_TRUE(FuncTableUtil::ForEachFillFromFuncIDAttribute(skill, visit));
    EXPECT_FALSE(FuncTableUtil::ForEachFillFromFuncIDAttribute(nullptr, visit));
    EXPECT_FALSE(FuncTableUtil::ForEachFillFromFuncIDAttribute(list, [&](const Ref<IFuncData>& func) {
        seen += func == skill ? "!" : "?";
        return false;
    }));
    EXPECT_EQ(seen, "abab!");
}

}  // namespace
}  // namespace Samples::Units
