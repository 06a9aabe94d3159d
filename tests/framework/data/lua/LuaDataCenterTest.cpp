#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "framework/data/lua/LuaDataCenter.h"
#include "framework/data/lua/SorvuAdapter.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;

namespace {

class LuaDataCenterTest : public testing::Test {
protected:
    LuaDataCenterTest() {
        folder.Write(
            "Items.lua",
            "loads = (loads or 0) + 1\n"
            "return {_key_ = {'Id', 'Type', 'Name'}, [1001] = {1001, 3, 'a'}, [1002] = {1002, 3, 'b'}, "
            "[1003] = {1003, 4, 'c', 'beyond'}}");
        folder.Write("Plain.lua", "return {{'Id', 'Type'}, {7, 1}, {8, 2}}");
        folder.Write("Gap.lua", "return {{'Id', 'Type', 'Level'}, {1001, nil, 5}}");
        folder.Write("Short.lua", "return {{'Id', 'Type'}, {1001}}");
    }

    // Runs code in which `find` is the function of the data centre, so that tests can pass functions as
    // conditions.
    std::string Run(const std::string& code) {
        const auto access = center.TakeLuaSystem();
        return access.System
            ->DoString(
                "local hooks = __globalhooks_datacenter local find = hooks.find\n"
                "local function ids(list) local t = {} for _, r in ipairs(list) do t[#t + 1] = r.Id end\n"
                "table.sort(t) return table.concat(t, ' ') end\n" +
                code)
            .ToString();
    }
    std::string ErrorOf(const std::string& code) {
        return Run("return select(2, pcall(function() " + code + " end))");
    }

    const TempFolder folder;
    LuaDataCenter center{MakeRef<SorvuAdapter>(), (folder / "").string()};
};

using LuaDataCenterThreads = LuaDataCenterTest;

TEST_F(LuaDataCenterTest, FindsRecords) {
    const struct {
        const char* Call;
        const char* Ids;
    } cases[] = {
        {"find('Items', {Type = 3})", "1001 1002"},
        {"find('Items', {Type = 3, Id = 1002})", "1002"},
        {"find('Items', {Type = 3, Id = 1003})", ""},
        {"find('Items', {Type = 5})", ""},
        {"find('Items', {Type = function(v) return v > 2 end, Name = function(n) return n > 'a' end})",
         "1002 1003"},
        {"find('Items', {Missing = 1})", ""},
        {"find('Items', {Missing = 1, Type = 4})", "1003"},
        {"find('Items', function(r) return r.Id > 1001 end)", "1002 1003"},
        {"find('Items', {Type = 3}, 0)", ""},
        {"{{Id = #find('Items', {Type = 3}, 1)}}", "1"},
        {"{{Id = #find('Items', function() return true end, 0)}}", "1"},
        {"{find('Items', 1003)}", "1003"},
        {"{find('Plain', 2), find('Plain', {})[3], find('Plain', 1)}", "7 8"},
    };
    for (const auto& c : cases) EXPECT_EQ(Run(std::string("return ids(") + c.Call + ")"), c.Ids) << c.Call;
    EXPECT_EQ(Run("return tostring(find('Items', nil)) .. tostring(find('Items', 'HasWriteAccess'))"),
              "nilnil");
}

TEST_F(LuaDataCenterTest, BadTablesAreErrors) {
    const struct {
        const char* Code;
        const char* Error;
    } cases[] = {
        {"find('Gap', 1)", "3 -- Type is nil"},
        {"find('Short', 1)", "index is nil"},
        {"find('Missing', 1)", "no table Missing"},
    };
    for (const auto& c : cases)
        EXPECT_NE(ErrorOf(c.Code).find(c.Error), std::string::npos) << ErrorOf(c.Code);
    EXPECT_TRUE(center.GetSourceTable("Missing").IsNull());
    EXPECT_THROW(center.GetData("Gap", 1, 1), Exception);
}

TEST_F(LuaDataCenterTest, RecordsAreGuarded) {
    const std::string error = "attempt to update a read-only table . you must call EnableWriteAccess first";
    EXPECT_EQ(Run("local r = find('Items', 1001) r.New = 1 r.Type = 5 return r.New + r.Type"), "6");
    Run("hooks.enable_readonly = true");
    const std::string write = "find('Items', 1002).New = 1";
    EXPECT_NE(ErrorOf(write).find(error), std::string::npos);
    EXPECT_EQ(Run("local r = find('Items', 1001) r:EnableWriteAccess(true) r.Newer = 1 return r.Newer"), "1");
    EXPECT_NE(ErrorOf(write).find(error), std::string::npos);
    EXPECT_EQ(Run("find('Items', {}):EnableWriteAccess(true) " + write + " return find('Items', 1002).New"),
              "1");
    // The table also stores whether it may be written. That entry must not be returned as a record.
    EXPECT_EQ(Run("return #find('Items', function(r) return r.Id end, 9)"), "3");
}

TEST_F(LuaDataCenterTest, TablesStayLoaded) {
    center.PreLoad("Items");
    center.RemoveCache("Items");
    center.GetData("Items", 1001, 1);
    center.ClearCache();
    EXPECT_FALSE(center.GetSourceTable("Items").IsNull());
    EXPECT_EQ(Run("return loads"), "1");
    center.ResetLuaSystem();
    EXPECT_EQ(Run("return tostring(loads)"), "nil");
    center.Dispose();
    EXPECT_EQ(center.GetFileBytes("Plain")->size(), 39);
    EXPECT_EQ(center.GetFileBytes("Plain.lua")->size(), 39);
}

TEST_F(LuaDataCenterTest, OtherSystemsAsk) {
    const auto lua = MakeRef<SorvuAdapter>()->CreateLuaSystem(nullptr, nullptr);
    const Value above = lua->DoString("return {Id = function(id) return id > 1001 end}");
    const Ref<ILuaTable> found = lua->CastToLuaTable(center.GetData(*lua, "Items", above, 9));
    EXPECT_EQ(found->Length(), 2);
    EXPECT_EQ(lua->CastToLuaTable(center.GetSourceTable(*lua, "Plain"))->Length(), 3);

    const UnionValue condition = UnionValue::NewMap();
    condition.SetElement("Type", 4);
    const UnionValue records = center.GetCLRData("Items", condition, 9);
    ASSERT_EQ(records.ElementCount(), 1);
    EXPECT_EQ(records.GetElement(0).GetElement("Name").ToString(), "c");
}

TEST_F(LuaDataCenterThreads, AskTogether) {
    std::atomic<int> found = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] {
            for (int round = 0; round < 20; ++round) {
                if (i == 0 && round % 5 == 0) center.ResetLuaSystem();
                found += center.GetData("Items", 1001, 1).IsNull() ? 0 : 1;
            }
        });
    threads.clear();
    EXPECT_EQ(found, 80);
}

}  // namespace
