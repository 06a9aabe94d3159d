#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/LuaTableMeta.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "framework/data/tables/LuaValues.h"
#include "framework/data/tables/TableNesting.h"
#include "framework/data/tables/TemplateDataCenter.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/data/tables/Rows.schema.h"

namespace Varnis {
namespace {

using Samples::Rows::Item;
using Samples::Rows::Quality;

class LuaTemplateLoaderTest : public testing::Test {
protected:
    LuaTemplateLoaderTest() { TemplateLoader::SetInstance(loader_); }
    ~LuaTemplateLoaderTest() override { TemplateLoader::SetInstance(nullptr); }

    // Writes a file into the folder of the workbook Item.xlsx.
    void Write(const std::string& name, std::string_view code) { folder_.Write("Item.xlsx/" + name, code); }
    std::string Book() const { return Root() + "/Item.xlsx"; }
    std::string Root() const { return folder_.Path().string(); }

    HashMap<int, Ref<Item>> Load(std::string_view sheet = "Item") {
        return loader_->LoadTemplates<int, Item>(Book(), sheet, "Id");
    }
    // Loads a row whose column contains this cell.
    Ref<Item> LoadCell(const std::string& column, const std::string& cell) {
        Write("Item.lua", "return {_key_ = {'Id', '" + column + "'}, [7] = {7, " + cell + "}}");
        return *Load().Find(7);
    }

    const TempFolder folder_;
    LumoraLuaAdapter adapter_;
    const Ref<LuaTemplateLoader> loader_ = MakeRef<LuaTemplateLoader>(adapter_);
};

TEST_F(LuaTemplateLoaderTest, FillsEveryKindOfField) {
    Write("Item.lua", R"(-- Exported, do not edit.
local sheet = {
    _key_ = {"Id", "Name", "Skin", "Sex", "Time", "Speed", "Scale", "IsUse", "Rank", "Tags", "Words", "Offsets",
             "Sell", "Rewards", "Steps", "Notes", "Prices"},
    [1002] = {1002, "Hat", 4294967295, -1, 1e12, 0.5, -0.25, true, "fine", {1, 2.5}, {"a", "", "c"}, {},
              {id = 5, num = 6}, {{id = 1, num = 2}, {id = 3}}, {3, [2] = 4}, {"x"}, {["5"] = "five", [6] = "six"}},
    [1001] = {1001, 12, [9] = 0},
}
return sheet)");
    const HashMap<int, Ref<Item>> items = Load();
    const Ref<Item> hat = *items.Find(1002);
    EXPECT_EQ((*items.begin()).key, 1002) << "rows keep the order of the file";
    EXPECT_EQ(hat->Name, "Hat");
    EXPECT_EQ(hat->Skin, 4294967295);
    EXPECT_EQ(hat->Sex, -1);
    EXPECT_EQ(hat->Time, 1000000000000);
    EXPECT_EQ(hat->Speed, 0.5f);
    EXPECT_EQ(hat->Scale, -0.25);
    EXPECT_TRUE(hat->IsUse);
    EXPECT_EQ(hat->Rank, Quality::Fine);
    EXPECT_EQ((*hat->Tags)[1], 2);
    EXPECT_EQ((*hat->Words)[1], "");
    EXPECT_EQ(hat->Offsets->Count(), 0);
    EXPECT_EQ(hat->Sell->num, 6);
    EXPECT_EQ((*hat->Rewards)[1]->id, 3);
    EXPECT_EQ((*hat->Steps)[1], 4);
    EXPECT_EQ((*hat->Notes)[0], "x");
    EXPECT_EQ(hat->Prices->Count(), 1) << "maps have texts as keys";
    EXPECT_EQ(*hat->Prices->Find(5), "five");

    const Ref<Item> other = *items.Find(1001);
    EXPECT_EQ(other->Name, "12");
    EXPECT_EQ(other->Sex, 2) << "a cell that is missing changes nothing";
    EXPECT_EQ(other->Rank, Quality::Plain);
    EXPECT_EQ(other->Tags, nullptr);
}

TEST_F(LuaTemplateLoaderTest, ConvertsCells) {
    EXPECT_EQ(LoadCell("Tags", "{4.5, 5.5, '6'}")->Tags->Count(), 3);
    EXPECT_EQ(LoadCell("Rank", "'white'")->Rank, Quality::Plain) << "by its caption";
    EXPECT_EQ(LoadCell("Rank", "4")->Rank, Quality::Fine);
    EXPECT_EQ(LoadCell("Name", "3000000000000000")->Name, "3000000000000000");
    EXPECT_NE(LoadCell("Bonus", "''")->Bonus, nullptr);
    LuaTemplateLoader::CHECK_TYPE_ERROR = true;
    EXPECT_EQ(LoadCell("Bonus", "''")->Bonus, nullptr);
    LuaTemplateLoader::CHECK_TYPE_ERROR = false;
    EXPECT_EQ(LoadCell("Extra", "{id = 2}")->Extra.Type(), TypeOf<Value>());
    EXPECT_EQ(LoadCell("Time", "{8, 9}")->Time, 8) << "a table in the place of one value gives its first";
    EXPECT_EQ((*LoadCell("Rewards", "{nil, {id = 2}}")->Rewards)[0], nullptr);
    EXPECT_EQ((*LoadCell("Notes", "{nil, 'b'}")->Notes)[0], nullptr);

    std::string far = "{";  // Lua takes this table for a list of a billion elements
    for (int i = 0; i <= 30; ++i) far += "[" + std::to_string(1 << i) + "] = 1, ";
    EXPECT_THROW(LoadCell("Tags", far + "}"), Exception);

    const Ref<ILuaSystem> lua = adapter_.CreateLuaSystem(nullptr, nullptr);
    const Value map = LuaValueToObject(lua->CastToLuaTable(lua->DoString("return {1, a = {true}}")));
    EXPECT_EQ((*map.As<Ref<HashMap<Text, Value>>>()->Find("1")), Value(Decimal(1)));

    const Ref<ILuaTable> circle = lua->CastToLuaTable(lua->DoString("local t = {} t[1] = t return t"));
    EXPECT_THROW(LuaValueToObject(circle), Exception);
    for (const char* const code : {"local t = {} t[1] = t return t", "return {{print}}",
                                   "local t = {} for i = 1, 60 do t = {t, t} end return t"}) {
        TableNesting nesting;
        const Ref<ILuaTable> table = lua->CastToLuaTable(lua->DoString(code));
        EXPECT_THROW((LuaTableMeta::ValueTable{*table, nesting}), Exception) << code;
    }
}

TEST_F(LuaTemplateLoaderTest, SaysWhereAnErrorIs) {
    const auto error = [&] { return ErrorOf([&] { Load(); }); };
    const std::string path = Book() + "/Item.lua";
    EXPECT_EQ(ErrorOf([&] { Load(""); }), "Template File Not Found : " + Book());
    Write("Other.lua", "");
    EXPECT_EQ(error(), "Template File Not Found : " + path);

    Write("Item.lua", "return {_key_ = {'Id', 'Time'}, [7] = {7, 'soon'}}");
    EXPECT_EQ(error().find("Load Lua Field Error : dataType=Samples.Rows.Item field=Time entry=7 cell=2 "
                           "value=soon file=" +
                           path + " : "),
              0u);
    Write("Item.lua", "return {_key_ = {'Id', [1.2] = 'Time'}, [7] = {7}}");
    EXPECT_EQ(error().find("Load Lua Head Error : dataType=Samples.Rows.Item field=Time entry=1.2 "
                           "value=Time file=" +
                           path + " : "),
              0u);
    Write("Item.lua", "return {[7] = {7}}");
    EXPECT_EQ(error(), "No Key Field '_key_' : Sheet=Item File=" + Book());
    Write("Item.lua", "return 5");
    EXPECT_EQ(error().find(path + " :"), 0u);
    Write("Item.lua", "return {\n}}");
    EXPECT_EQ(error().find(path + " :chunk:2:"), 0u);
    Write("Item.lua", "return {_key_ = {'Id'}, {7}, {7}}");
    EXPECT_NE(error().find("模板Key冲突"), std::string::npos);
}

TEST_F(LuaTemplateLoaderTest, WarnsOfNamesWithoutField) {
    RecordedLog::Take();
    Write("Item.lua", "return {_key_ = {'Id', 'Colour'}, [7] = {7, 'red'}}");
    EXPECT_EQ(Load().Count(), 1);
    EXPECT_EQ(RecordedLog::Take(),
              std::vector<std::string>{"WARNNING LuaTemplateLoader - No field Samples.Rows.Item.Colour : "
                                       "Sheet=Item File=" +
                                       Book()});
}

TEST_F(LuaTemplateLoaderTest, WarnsOfRowsThatLoseTheirOrder) {
    const auto order = [&](const std::string& cell) {
        Write("Item.lua",
              "return {_key_ = {'Id', 'Name'}, [9] = {9, " + cell + "}, [8] = {[2] = nil, [1] = 8}}");
        std::string ids;
        for (const auto& [id, item] : Load()) ids += std::to_string(id);
        return ids;
    };
    RecordedLog::Take();
    EXPECT_EQ(order("'\\x41'"), "98");
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{});
    EXPECT_EQ(order("'a' .. 'b'"), "89");
    EXPECT_EQ(
        RecordedLog::Take(),
        std::vector<std::string>{"WARNNING LuaTemplateLoader - The rows lose their order, because the sheet "
                                 "holds more than data, or a key twice : " +
                                 Book() + "/Item.lua"});
}

TEST_F(LuaTemplateLoaderTest, TablesMayOutliveIt) {
    Write("Item.lua", "return {f = function() print('late') end}");
    Ref<ILuaTable> kept;
    LuaTemplateLoader(adapter_).LoadLuaTable(
        Book(), "Item", [&](std::string_view, const Ref<ILuaTable>& table) { kept = table; });
    RecordedLog::Take();
    kept->Get("f").As<Ref<ILuaFunction>>()->Call({});
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{"? LuaTemplateLoader - late"});
}

TEST_F(LuaTemplateLoaderTest, GivesTheTablesThemselves) {
    Write("A.lua", "return {_key_ = {'Id', 'Cost'}, [2] = {2, {id = {5}}}, [1] = {1, 9}}");
    Write("B.LUA", "return {_key_ = 5}");
    Write("C.txt", "");
    std::string seen;
    loader_->LoadLuaTable(Book(), "A", [&](std::string_view sheet, const Ref<ILuaTable>& table) {
        const LuaTableMeta meta(*table);
        seen += sheet;
        for (const auto& [key, row] : meta.Rows()) (seen += " ") += key;
        const auto cost = meta.Rows().Find("2")->Get("Cost").As<Ref<LuaTableMeta::ValueTable>>();
        EXPECT_EQ(LuaValueToObject<Ref<Array<int>>>(cost->FirstValue())->Count(), 1);
        EXPECT_TRUE(meta.Rows().Find("1")->Get("Name").IsNull());
    });
    EXPECT_EQ(seen, "A 2 1");
    const std::string error = ErrorOf([&] {
        loader_->LoadLuaTable(Book(),
                              [&](std::string_view, const Ref<ILuaTable>& table) { LuaTableMeta{*table}; });
    });
    EXPECT_EQ(error, "Load Lua Error : " + Book() + " : sheetName=B file=" + Book() +
                         "/B.LUA : No Key Field '_key_'");
}

TEST_F(LuaTemplateLoaderTest, DataCenterReadsEverythingAtStartUp) {
    Write("Item.lua", "return {_key_ = {'Id', 'Name'}, {2, 'b'}, {1, 'a'}}");
    Write("Special.lua", "return {_key_ = {'Id', 'Name'}, {2, 'c'}}");
    TemplateDataCenter center(Root() + "/");
    std::string heard;
    center.ListenLoader("Item.xlsx", [&](const TemplateLoader::XLSLoader& file) {
        heard += std::to_string(file.LoadTemplates<int, Item>("Id", "Item").Count());
        EXPECT_EQ(center.LoadingThreadID(), std::this_thread::get_id());
    });
    center.Listen<int, Item>("Item.xlsx", "Id", [&](CacheDataOf<int, Item>& items) {
        heard += (*items.GetTemplates().Find(2))->Name;
        for (const Ref<Item>& item : items.GetTemplatesAsList()) heard += item->Name;
        heard += std::to_string(items.GetSheetTemplates("Item").Count());
    });
    center.Listen("Item.xlsx", "Other", [&](CacheData& data) { heard += data.SheetName(); });
    RecordedLog::Take();
    center.ReloadAll();
    EXPECT_EQ(heard, "2cabc2Other");
    EXPECT_EQ(RecordedLog::Take()[0],
              "WARNNING TemplateDataCenter - Reload : CacheData : Key=:: File=Item.xlsx ");
    EXPECT_EQ(center.LoadingThreadID(), std::thread::id());

    heard.clear();
    Write("Item.lua", "return {_key_ = {'Id', 'Name'}, {1, 'a'}}");
    center.Reload("ITEM.xlsx", "item");
    EXPECT_EQ(heard, "1cac2") << "the key maps keep what the file no longer has";

    center.Listen("Item.xlsx", [&](CacheData&) { center.Listen("New.xlsx", nullptr); });
    EXPECT_THROW(center.ReloadAll(), InvalidOperationException);
    Write("Item.lua", "return");
    EXPECT_EQ(ErrorOf([&] { center.Reload("Item.xlsx"); }),
              "Load Tempatles Error : CacheData : Key=int:Samples.Rows.Item:Id File=Item.xlsx ");
}

}  // namespace
}  // namespace Varnis
