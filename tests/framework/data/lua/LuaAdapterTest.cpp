#include <filesystem>
#include <gtest/gtest.h>
#include <limits>

#include "framework/data/lua/LuaState.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/lua/SorvuAdapter.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;

namespace {

// Tests for both adapters, which have to behave alike.
class LuaAdapterTest : public testing::TestWithParam<bool> {
protected:
    const Ref<ILuaAdapter> adapter = GetParam() ? Ref<ILuaAdapter>(MakeRef<LumoraLuaAdapter>())
                                                : Ref<ILuaAdapter>(MakeRef<SorvuAdapter>());
    const Ref<ILuaSystem> lua = adapter->CreateLuaSystem(nullptr, nullptr);

    Ref<ILuaTable> Table(std::string_view code) const { return lua->CastToLuaTable(lua->DoString(code)); }
};
INSTANTIATE_TEST_SUITE_P(, LuaAdapterTest, testing::Bool(),
                         [](const auto& adapter) { return adapter.param ? "Lumora" : "Sorvu"; });

TEST_P(LuaAdapterTest, WrappersShareTheirTable) {
    lua->DoString("t = {10, 20, x = {5}, f = function(a, b) return b end}");
    const auto table = lua->GetGlobalValue("t").As<Ref<ILuaTable>>();
    const auto again = lua->CastToLuaTable(lua->GetGlobalValue("t"));
    EXPECT_NE(table, again);
    table->Set("y", "new");
    EXPECT_EQ(again->Get("y"), "new");
    EXPECT_EQ(table->Length(), 2);
    EXPECT_EQ(table->Pairs().size(), 5);
    EXPECT_EQ(table->First().first.ToString(), "1");
    EXPECT_EQ(lua->CreateTable()->First(), ILuaTable::Pair());
    EXPECT_EQ(table->Get("x").As<Ref<ILuaTable>>()->Get(1).ToString(), "5");

    const auto function = table->Get("f").As<Ref<ILuaFunction>>();
    EXPECT_EQ(lua->CastToLuaTable(function->Call({1, table}))->Get("y"), "new");
    table->Set("copy", function);
    EXPECT_EQ(lua->DoString("return t.copy == t.f"), true);

    EXPECT_EQ(lua->CastToLuaTable(nullptr), nullptr);
    EXPECT_EQ(lua->CastToLuaFunction(nullptr), nullptr);
    EXPECT_TRUE(lua->GetGlobalValue("missing").IsNull());
    EXPECT_THROW(table->ContainsKey(std::int64_t{1}), ArgumentException);
    Value value;
    EXPECT_FALSE(table->TryGetValue(std::int64_t{1}, value));
    EXPECT_TRUE(table->TryGetValue("missing", value) && value.IsNull());
}

TEST_P(LuaAdapterTest, UnionValuesGoInAndComeBack) {
    const UnionValue array = lua->InnerObjectToUnionValue(lua->DoString("return {10, 'b', {x = true}}"));
    ASSERT_TRUE(array.IsArray());
    EXPECT_EQ(array.GetElement(0).ToInt64(), 10);
    EXPECT_EQ(array.GetElement(2).GetElement("x"), true);
    lua->SetGlobalValue("t", lua->UnionValueToInnerObject(array));
    EXPECT_EQ(lua->DoString("return #t .. t[1] .. t[2] .. tostring(t[3].x)"), "310btrue");

    // Keys with a fraction and large keys stay distinct.
    const UnionValue map = lua->InnerObjectToUnionValue(
        lua->DoString("return {[2] = 'a', [2.5] = 'b', [4294967298] = 'c', f = string.upper}"));
    ASSERT_TRUE(map.IsMap());
    EXPECT_EQ(map.ElementCount(), 4);
    EXPECT_EQ(map.GetElement(4294967298).ToString(), "c");
    lua->SetGlobalValue("t", lua->UnionValueToInnerObject(map));
    EXPECT_EQ(lua->DoString("return t.f(t[2] .. t[2.5] .. t[4294967298])"), "ABC");

    for (const char* const keys : {"[4294967297] = 1", "[1] = 1, [1.5] = 2", "[true] = 1"})
        EXPECT_TRUE(lua->InnerObjectToUnionValue(lua->DoString("return {" + std::string(keys) + "}")).IsMap())
            << keys;
    const UnionValue large =
        lua->InnerObjectToUnionValue(lua->DoString("local t = {} for i = 1, 70000 do t[i] = i end return t"));
    EXPECT_EQ(large.ElementCount(), 70000);

    EXPECT_TRUE(lua->InnerObjectToUnionValue(nullptr).IsNull());
    EXPECT_TRUE(lua->UnionValueToInnerObject({}).IsNull());
    UnionValue wrongKey = UnionValue::NewMap();
    wrongKey.SetElement(array, 1);
    EXPECT_THROW(lua->UnionValueToInnerObject(wrongKey), ArgumentException);
}

TEST_P(LuaAdapterTest, ConversionsEnd) {
    const char* const nested = "local t = 1 for i = 1, %d do t = {t} end return t";
    const auto convert = [&](int depth) {
        std::string code = nested;
        code.replace(code.find("%d"), 2, std::to_string(depth));
        return lua->UnionValueToInnerObject(lua->InnerObjectToUnionValue(lua->DoString(code)));
    };
    EXPECT_NO_THROW(convert(256));
    EXPECT_THROW(convert(257), Exception);
    EXPECT_THROW(lua->InnerObjectToUnionValue(lua->DoString("local t = {} t.t = t return t")), Exception);
    const Value doubled = lua->DoString("local t = {} for i = 1, 200 do t = {t, t} end return t");
    const UnionValue shared = lua->InnerObjectToUnionValue(doubled);
    EXPECT_EQ(shared.GetElement(0), shared.GetElement(1));
    EXPECT_EQ(lua->CastToLuaTable(lua->UnionValueToInnerObject(shared))->Length(), 2);
    const UnionValue map = UnionValue::NewMap();
    map.SetElement("map", map);
    EXPECT_THROW(lua->UnionValueToInnerObject(map), Exception);
    map.Map()->Clear();
}

TEST(LumoraLuaAdapter, KeepsToItsOwnWays) {
    const auto lua = MakeRef<LumoraLuaAdapter>()->CreateLuaSystem(nullptr, nullptr);
    const Ref<ILuaTable> table = lua->CastToLuaTable(lua->DoString("t = {1, nil, 3} return t"));
    EXPECT_EQ(table->First(), ILuaTable::Pair(1.0, 1.0));
    EXPECT_EQ(lua->UnpackInnerArray(table->InnerTable()), (std::vector<Value>{1.0, nullptr, 3.0}));
    for (const char* const code : {"return {x = 1}", "return {[1e15] = 1}", "return 5"}) {
        const Value value = lua->DoString(code);
        EXPECT_EQ(lua->UnpackInnerArray(value), std::vector<Value>{value}) << code;
    }
    EXPECT_THROW(lua->CastToLuaTable(5), InvalidCastException);
    EXPECT_EQ(lua->UnionValueToInnerObject(5), 5.0);

    lua->Dispose();
    table->Dispose();
    EXPECT_EQ(lua->DoString("return next(t)"), nullptr);
    try {
        lua->DoString("error('no')");
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(lua->FormatException(error), "chunk:1: no\n[C]: in global 'error'\nchunk:1:\n");
    }
    EXPECT_EQ(lua->FormatException(Exception("other")), nullptr);
}

TEST(SorvuAdapter, KeepsToItsOwnWays) {
    std::string errors;
    const auto adapter = MakeRef<SorvuAdapter>();
    const auto lua = adapter->CreateLuaSystem(nullptr, [&](std::string_view text) { errors += text; });
    const struct {
        Value In;
        UnionValue Out;
    } numbers[] = {{3.0, 3}, {3.5, 3.5}, {std::numeric_limits<double>::quiet_NaN(), {}}};
    for (const auto& number : numbers) EXPECT_EQ(lua->InnerObjectToUnionValue(number.In), number.Out);

    const Ref<ILuaTable> table = lua->CastToLuaTable(lua->DoString("return {1, nil, 3}"));
    EXPECT_THROW(table->Get(std::int64_t{1}), ArgumentException);
    EXPECT_EQ(lua->UnpackInnerArray(table->InnerTable()), std::vector<Value>{table->InnerTable()});
    EXPECT_EQ(lua->UnpackInnerArray(lua->DoString("return {7, 8}")),
              (std::vector<Value>{std::int64_t{7}, std::int64_t{8}}));
    EXPECT_EQ(lua->CastToLuaTable(5), nullptr);
    EXPECT_EQ(lua->InnerObjectToUnionValue(table).ElementCount(), 2);
    EXPECT_EQ(table->ToUnionValue().GetElement(3), 3);

    lua->DoString("function fail() error('why') end");
    try {
        lua->GetGlobalValue("fail").As<Ref<ILuaFunction>>()->Call({});
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "lua call error");
    }
    EXPECT_EQ(errors.substr(0, errors.find('\n')), "chunk:1: why");

    const TempFolder folder;
    folder.Write("a.lua",
                 "\xEF\xBB\xBF"
                 "ab");
    EXPECT_EQ(adapter->GetOrLoadFileBytes((folder / "a.lua").string()),
              (std::vector<std::uint8_t>{'a', 'b'}));
    EXPECT_EQ(adapter->GetOrLoadFileBytes(std::filesystem::temp_directory_path().string()), std::nullopt);

    lua->Dispose();
    EXPECT_THROW(table->Length(), ObjectDisposedException);
}

TEST(SorvuAdapter, ValuesMoveToAnotherSystem) {
    const auto adapter = MakeRef<SorvuAdapter>();
    const auto from = adapter->CreateLuaSystem(nullptr, nullptr);
    const auto to = adapter->CreateLuaSystem(nullptr, nullptr);
    const auto move = [&](std::string_view code) {
        to->SetGlobalValue("x", from->ConvertToTargetInnerObject(from->DoString(code), *to));
    };
    move("return {1, {y = 'deep'}, [2.5] = 3, [{}] = 4}");
    EXPECT_EQ(to->DoString("return x[1] .. x[2].y .. x[2.5] .. type(next(x, 2.5))"), "1deep3nil");
    move("return function(a, b, t) return a + b + t.c end");
    EXPECT_EQ(to->DoString("local ok, sum = x(1, 2, {c = 3}) return tostring(ok) .. sum"), "true6");
    move("return function() error('here') end");
    EXPECT_EQ(to->DoString("return select(2, pcall(x))"), "call error");
    EXPECT_THROW(move("local t = {} t[1] = t return t"), Exception);

    EXPECT_THROW(to->CastToLuaFunction(from->DoString("return print")), NotSupportedException);
    const auto other = MakeRef<LumoraLuaAdapter>()->CreateLuaSystem(nullptr, nullptr);
    EXPECT_THROW(from->ConvertToTargetInnerObject(1, *other), NotSupportedException);
}

}  // namespace
