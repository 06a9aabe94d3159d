/*
 * Tests how functions are loaded from Lua workbooks and how their cells are laid over the fields
 * of skills and units. Templates are found by ID and level; FillData takes the levels from its
 * caller, FillFromFuncID from the objects. A second part covers the bindings that tell which units
 * a function affects: they are saved as XML, loaded again, and used by FillTemplates to change
 * copies of those units. Loading bindings discards the loaded functions, so the workbooks have to
 * be loaded afterwards.
 */
#include <csignal>
#include <sys/resource.h>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/data/DataAssembly.h"
#include "framework/data/functions/LuaFuncDataManager.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/data/functions/Functions.h"
#include "tests/framework/data/functions/Units.schema.h"

namespace Samples::Units {
namespace {

using enum FieldOperation;

class UnitsCodec : public IO::MessageFactoryGenerator {
public:
    UnitsCodec() { RegistCodeGenFields({UnitsCodecs()}); }
};

class FuncDataManagerTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // Allocated and never freed, so that the registered assembly stays valid until the process
        // ends.
        static const auto& units = *new Assembly("units", {UnitsTypes()});
        ReflectionUtil::RegistAssembly(DataAssembly());
        ReflectionUtil::RegistAssembly(units);
    }

    // Loads a workbook with one sheet: the names of its columns, and a row for each function.
    void Load(const std::string& columns, const std::string& rows) {
        // The workbook is a folder with the name of an Excel file, and its sheet is a Lua file
        // inside. _key_ holds the column names, and the rows follow as unnamed entries.
        folder_.Write("skill.xlsx/Skill.lua", "return {_key_ = {" + columns + "}, " + rows + "}");
        manager_.LoadTemplates({Book()});
    }
    std::string Book() const { return (folder_ / "skill.xlsx").string(); }

    static Ref<Skill> Make(const Ref<FuncTable::FuncFields>& function) {
        auto skill = MakeRef<Skill>();
        skill->FuncID = MakeRef<FuncTable>(function);
        // The sums expected in the tests start from this 10.
        skill->Power = 10;
        return skill;
    }
    static Ref<Unit> MakeUnit(const char* id, std::vector<Ref<Skill>> skills) {
        auto unit = MakeRef<Unit>();
        unit->ID = id;
        unit->Skills = MakeRef<ArrayList<Ref<Skill>>>(std::move(skills));
        return unit;
    }

    const TempFolder folder_;
    // Declared before the manager, whose loader is made from it, so it is constructed first and
    // destroyed last.
    LumoraLuaAdapter adapter_;
    LuaFuncDataManager manager_{MakeRef<UnitsCodec>(), MakeRef<LuaTemplateLoader>(adapter_)};
};

TEST_F(FuncDataManagerTest, ReadsFunctions) {
    // The second row has just an ID, written as a number, and its fourth cell. Its name is
    // therefore taken from the ID, and its level is 0.
    Load(R"("FuncID", "FuncLevel", "FuncName", ".Power", ".Power@Boss", ".a@b@c", "Cost", "Tags")",
         R"({"fire", 2, "Fire", 5, 6, 7, 1.5, {"x"}}, {3, [4] = 8})");
    const Ref<const FuncDataTemplate> fire = manager_.GetTemplate("fire", 2);
    EXPECT_EQ(fire->ToString(), "Fire(fire)");
    EXPECT_EQ(fire->FuncDesc, "fire");
    EXPECT_EQ(fire->SheetName, "Skill");
    EXPECT_EQ(fire->FileName, "skill.xlsx");
    EXPECT_EQ(fire->FilePath, Book());
    // Columns for the same field share one entry in the order of the sheet, so index 1 is the
    // variant for Boss.
    EXPECT_EQ((*fire->FieldsTable.Find("Power"))[1].ToString(), "Power@Boss");
    // The last @ separates the type from the field name, which may itself contain one.
    EXPECT_EQ((*fire->FieldsTable.Find("a@b"))[0].FieldType, "c");
    EXPECT_FALSE(fire->AcceptField(TypeOf<Skill>(), "a@b"));
    EXPECT_EQ(fire->Attributes["Cost"], Value(Decimal::Parse("1.5")));
    // Cost and Tags have no leading dot, so they are kept as attributes and not as fields.
    EXPECT_EQ(fire->Attributes.Count(), 2);

    EXPECT_EQ(manager_.GetTemplate("fire", 1), nullptr);
    EXPECT_EQ(manager_.GetTemplate("3")->FuncName, "3");
    EXPECT_EQ(manager_.GetTemplate("3")->FuncLevel, 0);
    EXPECT_EQ(manager_.GetAllTemplates().size(), 2u);
    EXPECT_EQ(manager_.LoadTemplatesDataAsList<Boss>(Book()).Count(), 2);
    EXPECT_EQ(manager_.LoadTemplatesDataAsMap<Boss>(Book(), "Other").Count(), 0);
    const Ref<Boss> boss = manager_.CreateData<Boss>(*fire);
    EXPECT_EQ(boss->Power, 5) << "the first cell that fits";
    EXPECT_EQ(boss->Func, "fire");
}

TEST_F(FuncDataManagerTest, SaysWhichRowIsWrong) {
    const std::string place =
        "Load Lua Error : " + Book() + " : sheetName=Skill file=" + Book() + "/Skill.lua : ";
    EXPECT_EQ(ErrorOf([&] { Load("'FuncName'", "{'x'}"); }), place + "FuncID not exist");
    EXPECT_EQ(ErrorOf([&] { Load("'FuncID', 'FuncLevel'", "{'x', 1}, {'x', 1}"); }),
              place + "FuncID=x FuncLevel=1 FuncName=x FuncFile=" + Book() + ": " +
                  DuplicateKeyException().Message());
    // The first of the two equal rows stays loaded although the load has failed.
    EXPECT_NE(manager_.GetTemplate("x", 1), nullptr);
    // Only the beginning is compared: the position 0 means that the message starts with this text,
    // whatever reason follows.
    EXPECT_EQ(ErrorOf([&] {
                  Load("'FuncID', 'FuncLevel'", "{'y', 'high'}");
              }).find(place + "FuncID=y FuncLevel=high FuncName=y FuncFile="),
              0u);
}

TEST_F(FuncDataManagerTest, LaysValuesOverFields) {
    Load("'FuncID', 'FuncLevel', '.Power', '.Range', '.Slots', '.Steps', '.Missing'",
         "{'f', 1, 3, 0.2, 3, {5, 7, 9}, 1}, {'list', 1, {5, 7, 9}}");
    // The object names level 9, which no row has, while the levels passed to FillData say 1. A
    // field that changes thus proves that the passed levels count. The field "-" stands for no
    // instruction on a real field.
    const auto filled = [&](const char* id, const char* field, Ref<FuncFieldIndex> instruction) {
        const Ref<Skill> skill = Make(Function(id, 9, {{field, instruction}}));
        skill->Range = 0.1;
        manager_.FillData(skill, {{id, 1}});
        return skill;
    };
    EXPECT_EQ(filled("f", "-", nullptr)->Power, 3);
    EXPECT_EQ(filled("f", "-", nullptr)->Func, "f");
    EXPECT_EQ(filled("f", "-", nullptr)->Steps->Count(), 3);
    // The cell holds 3 and the skill starts with 10, so the operations give 10 + 3 and 10 - 3.
    EXPECT_EQ(filled("f", "Power", Instruction(ADD))->Power, 13);
    EXPECT_EQ(filled("f", "Power", Instruction(SUB))->Power, 7);
    EXPECT_EQ(filled("f", "Power", Excluded())->Power, 10);
    EXPECT_EQ(filled("f", "Power", Instruction(FieldOperation(3)))->Power, 10);
    // Added as binary doubles, 0.1 and 0.2 would give 0.30000000000000004.
    EXPECT_EQ(filled("f", "Range", Instruction(ADD))->Range, 0.3) << "the sum is a decimal one";
    // Without an instruction a list gives its first element; otherwise the index chooses, counted
    // from 0. Index 2 is 9, so adding it gives 19.
    EXPECT_EQ(filled("list", "-", nullptr)->Power, 5);
    EXPECT_EQ(filled("list", "Power", Instruction(SET, 1))->Power, 7);
    EXPECT_EQ(filled("list", "Power", Instruction(ADD, 2))->Power, 19);
    // The list has three elements, so index 3 is missing, and the message has to name the field
    // and the workbook.
    EXPECT_EQ(ErrorOf([&] { filled("list", "Power", Instruction(SET, 3)); }),
              "data=Samples.Units.Skill fieldName=Power fieldType=int "
              "fieldValue=Varnis.LuaTableMeta+ValueTable xls=skill.xlsx: " +
                  KeyNotFoundException().Message());

    // -32767 - 3 is below the -32768 of a 16-bit integer. The call must throw and leave the old
    // value, not wrap around.
    const Ref<Skill> deep = Make(Function("f", 1, {{"Slots", Instruction(SUB)}}));
    deep->Slots = -32767;
    EXPECT_THROW(manager_.FillData(deep, {{"f", 1}}), OverflowException);
    EXPECT_EQ(deep->Slots, -32767);
}

TEST_F(FuncDataManagerTest, TakesLevelsFromTheOwnerOrTheObjects) {
    Load("'FuncID', 'FuncLevel', '.Power'", "{'a', 1, 1}, {'a', 2, 20}, {'b', 1, 5}");
    const Ref<Skill> skill = Make(Function("a", 1));
    // The first function sets Power, the second adds to it, and the third has no row in the
    // workbook.
    skill->FuncID =
        Table({Function("a", 1), Function("b", 1, {{"Power", Instruction(ADD)}}), Function("c", 1)});
    // The empty place in the list has to be passed over.
    const Ref<Unit> unit = MakeUnit("u", {nullptr, skill});

    // Neither missing levels nor level 3, for which there is no row, may change anything.
    manager_.FillData(unit, {});
    manager_.FillData(unit, {{"a", 3}});
    EXPECT_EQ(skill->Power, 10);
    manager_.FillData(unit, {{"a", 2}, {"b", 1}});
    // "a" at level 2 sets 20, then "b" adds 5. The order in the table matters, and Func names the
    // last one applied.
    EXPECT_EQ(skill->Power, 25) << "one function after the other";
    EXPECT_EQ(skill->Func, "b");
    manager_.FillFromFuncID(unit);
    EXPECT_EQ(skill->Power, 1) << "sums are for owners only";

    EXPECT_EQ(manager_.GetFuncUsage(unit)["a"], 1);
    // "c" is left out here because it has no template. The static functions below list what the
    // object names, so they include it.
    EXPECT_EQ(manager_.GetFuncUsage(unit).Count(), 2);
    EXPECT_EQ(LuaFuncDataManager::GetFuncUsageVersionText({unit}), "Unit[u]:a-Lv1, b-Lv1(Power[+]), c-Lv1\n");
    EXPECT_EQ(LuaFuncDataManager::GetFuncUsageList(skill->FuncID)->Count(), 3);
    EXPECT_EQ(LuaFuncDataManager::GetFuncUsageList(nullptr), nullptr);

    unit->Skills->Add(skill);
    skill->FuncID = nullptr;
    // A list that contains itself has to end in an exception and not in endless recursion.
    const auto circle = MakeRef<ArrayList<Value>>();
    circle->Add(circle);
    EXPECT_THROW(manager_.FillFromFuncID(circle), Exception);
    // Removes the reference to itself, which would keep the list alive.
    circle->Clear();
}

TEST_F(FuncDataManagerTest, GivesTheElementsOfACell) {
    Load("'FuncID', '.Steps', '.Power'", "{'f', {5, 7, x = 1}, 3}");
    const auto cell = [&](const char* name) {
        return *manager_.GetTemplate("f")->FindCell(TypeOf<Skill>(), name);
    };
    std::string seen;
    const auto see = [&](int index, const Value& value) {
        seen += std::to_string(index) + "=" + value.ToString() + " ";
    };
    // Empties the log, so that the next Take returns just the messages of the call in between.
    RecordedLog::Take();
    EXPECT_TRUE(manager_.ForEachFuncCellData(cell("Steps"), see));
    // Indexes start at 0, although Lua counts from 1. The named element x is not passed on but
    // leads to one message in the log.
    EXPECT_EQ(seen, "0=5 1=7 ");
    EXPECT_EQ(RecordedLog::Take().size(), 1u);
    // A plain number has no elements to walk through.
    EXPECT_FALSE(manager_.ForEachFuncCellData(cell("Power"), see));
}

TEST_F(FuncDataManagerTest, FindsWorkbooks) {
    const auto root = (folder_ / "root").string();
    folder_.Write("root/readme.txt", "");
    EXPECT_FALSE(manager_.LoadAllTemplates(root));
    // A folder without workbooks is not remembered as the root either.
    EXPECT_EQ(manager_.LoadTemplatesRoot(), "");
    folder_.Write("root/a/b/x.xlsx/S.lua", "return {_key_ = {'FuncID'}, {'x'}}");
    folder_.Write("root/y.xls/S.lua", "return {_key_ = {'FuncID'}, {'y'}}");
    folder_.Write("root/y.xls/z.xls/S.lua", "return {_key_ = {'FuncID'}, {'z'}}");
    // This folder does not have the name of a workbook, so its content is not read and cannot
    // fail.
    folder_.Write("root/notes/S.lua", "no table");
    EXPECT_TRUE(manager_.LoadAllTemplates(root));
    EXPECT_EQ(manager_.LoadTemplatesRoot(), root);
    EXPECT_EQ(manager_.GetAllTemplates().size(), 2u);
    EXPECT_EQ(manager_.GetTemplate("z"), nullptr) << "a workbook is not searched";

    manager_.RefreshFromEditor({});
    EXPECT_EQ(manager_.GetAllTemplates().size(), 2u);
}

TEST_F(FuncDataManagerTest, CopiesTheTemplatesThatAnOwnerChanges) {
    Load("'FuncID', 'FuncLevel', '.Power'", "{'a', 1, 1}, {'a', 2, 20}");
    // The units cover a subtraction, a function without a row, an excluded field and no skills at
    // all.
    const auto one =
        MakeUnit("1", {Make(Function("a", 1, {{"Power", Instruction(SUB)}})), Make(Function("late", 1))});
    const auto two = MakeUnit("2", {Make(Function("a", 1, {{"Power", Excluded()}}))});
    const FuncDataManager::FuncTemplates units{one, two, MakeUnit("3", {})};
    const std::string file = (folder_ / "out/func_affect.xml").string();
    manager_.SavingFromEditor(units, file);
    manager_.LoadAffects(file);
    EXPECT_EQ(manager_.GetTemplate("a"), nullptr) << "the functions have to be loaded again";
    manager_.LoadTemplates({Book()});

    const auto binding = manager_.GetAffectBinding("a");
    const auto usages = *binding->TypeTemplateIDAffects.Find(&TypeOf<Unit>());
    // The text gives the path to the field, through element 0 of Skills, and then the operation.
    EXPECT_EQ((*(*usages)["1"]->FieldsUsage)[0], "Skills;0;Power <- Power-");
    // The excluded field is not listed, but the unit stays bound to the function.
    EXPECT_EQ((*usages)["2"]->FieldsUsage->Count(), 0);
    // Bindings come from the units, so a function without a row has one too.
    EXPECT_EQ(manager_.GetAffectBinding("late")->TypeTemplateIDAffects.Count(), 1);
    EXPECT_EQ(manager_.GetAffectBinding("b"), nullptr);

    const auto copies = manager_.FillTemplatesInt32({{"a", 2}}, units)[&TypeOf<Unit>()];
    // The units 1 and 2 are copied, the second one although its Power is excluded. Unit 3 uses no
    // function and is left out.
    EXPECT_EQ(copies.Count(), 2);
    // The copy starts from the template's 10, and level 2 subtracts 20.
    EXPECT_EQ((*copies[1].Cast<Unit>()->Skills)[0]->Power, -10);
    EXPECT_EQ((*one->Skills)[0]->Power, 10) << "the template stays as it is";

    RecordedLog::Take();
    EXPECT_EQ(manager_.FillTemplates({{"a", 2}}, {two})[&TypeOf<Unit>()].Count(), 1);
    // Unit 1 is bound to the function but was not passed in, which is logged and does not stop the
    // call.
    EXPECT_EQ(RecordedLog::Take()[0],
              "? FuncDataManager - a(a) : Can not found Binding Samples.Units.Unit : 1");
    EXPECT_THROW(manager_.FillTemplates({}, {one, one}), DuplicateKeyException);
    one->ID = "x";
    // The bindings are renewed with the new ID, so the call below finds the unit and then fails to
    // turn "x" into a number.
    manager_.RefreshFromEditor({one});
    EXPECT_THROW(manager_.FillTemplatesInt32({{"a", 2}}, {one}), FormatException);
}

TEST_F(FuncDataManagerTest, BrokenBindingsLeaveTheOldOnes) {
    // Saving also puts the bindings into the manager: they are found in the loop below although no
    // file has been loaded.
    manager_.SavingFromEditor({MakeUnit("1", {Make(Function("a", 1))})}, (folder_ / "old.xml").string());
    const auto load = [&](std::string_view xml) {
        folder_.Write("affect.xml", xml);
        manager_.LoadAffects((folder_ / "affect.xml").string());
    };
    // The last two are well-formed XML, but their type attribute names something other than
    // bindings.
    for (const std::string_view broken :
         {"", "<", "text", "<AffectBindings type='int'/>", "<AffectBindings type='Samples.Units.Unit'/>"}) {
        EXPECT_THROW(load(broken), Exception) << broken;
        EXPECT_NE(manager_.GetAffectBinding("a"), nullptr) << broken;
    }

    // The file is loaded without the entries that no longer fit.
    std::string xml = folder_.Read("old.xml");
    const auto replace = [&](std::string_view part, std::string_view by) {
        xml.replace(xml.find(part), part.size(), by);
    };
    replace("<key>Samples.Units.Unit</key>", "<key>Samples.Units.Gone</key>");
    RecordedLog::Take();
    load(xml);
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{"WARNNING FuncDataManager - No templates of type "
                                                            "Samples.Units.Gone for the function a"});
    EXPECT_EQ(manager_.GetAffectBinding("a")->TypeTemplateIDAffects.Count(), 0);
    // One element has a key but no value and the other has neither; both are skipped without an
    // exception.
    load(
        "<AffectBindings><FuncIDAffects><element><key>b</key></element><element/></FuncIDAffects></"
        "AffectBindings>");
    EXPECT_EQ(manager_.GetAffectBinding("b"), nullptr);
    // A missing file, unlike a broken one, is not an error.
    manager_.LoadAffects((folder_ / "missing.xml").string());
    EXPECT_EQ(manager_.GetAffectBinding("a"), nullptr);
}

TEST_F(FuncDataManagerTest, AFailedSaveLeavesTheOldFile) {
    folder_.Write("affect.xml", "old");
    // Limits the length of files, as if the disk were full.
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered; a process may raise it again up to the unchanged hard limit.
    const rlimit few{.rlim_cur = 10, .rlim_max = usual.rlim_max};
    // Writing past the limit raises SIGXFSZ, which would end the process. If the signal is
    // ignored, the write fails with an error instead.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &few);
    const std::string error =
        ErrorOf([&] { manager_.SavingFromEditor({}, (folder_ / "affect.xml").string()); });
    // The limit is lifted before the expectations, which may have to write output, and before the
    // signal gets its handler back.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_NE(error, "no error");
    // The old text can only be whole if the new one was first written elsewhere; the names below
    // show that no such file remains.
    EXPECT_EQ(folder_.Read("affect.xml"), "old");
    EXPECT_EQ(folder_.Names(), "/affect.xml");
}

// Does not use the fixture, whose manager would already be the instance.
TEST(FuncDataManager, IsThereBeforeAnyIsMade) {
    const Ref<Skill> skill = MakeRef<Skill>();
    FuncDataManager& dummy = FuncDataManager::Instance();
    // The default instance accepts calls without effect, so a missing workbook is no error here.
    dummy.LoadTemplates({"missing.xlsx"});
    dummy.FillFromFuncID(skill);
    EXPECT_EQ(dummy.GetTemplate("a"), nullptr);
    {
        LumoraLuaAdapter adapter;
        LuaFuncDataManager manager(nullptr, MakeRef<LuaTemplateLoader>(adapter));
        // Constructing a manager makes it the instance of both classes. Its destruction brings the
        // default one back for the base class, while the Lua class then has none.
        EXPECT_EQ(&FuncDataManager::Instance(), &manager);
        EXPECT_EQ(LuaFuncDataManager::Instance(), &manager);
    }
    EXPECT_EQ(&FuncDataManager::Instance(), &dummy);
    EXPECT_EQ(LuaFuncDataManager::Instance(), nullptr);
}

}  // namespace
}  // namespace Samples::Units
