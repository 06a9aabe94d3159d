/*
 * Times the framework's Lua layer on one sheet of 5,000 rows: running its text, walking through
 * its rows, and converting the result to a union value and back. Walking and converting run the
 * sheet once before their timed loops, so only the access counts there.
 */
#include <benchmark/benchmark.h>
#include <lua5.4/lua.hpp>
#include <string>

#include "framework/data/lua/LumoraLuaAdapter.h"

using namespace Varnis;

namespace {

// One large sheet.
const std::string& Sheet() {
    static const std::string sheet = [] {
        std::string code = "return {_key_ = {'Id', 'Name', 'Price', 'Rate', 'Open', 'Tags'},\n";
        // The ids 1001 to 6000 make 5,000 rows, the first being [1001] = {1001, 'Item 1001', 5,
        // 0.25, true, {1, 2, 3}}.
        for (int id = 1001; id <= 6000; ++id) {
            const std::string number = std::to_string(id);
            code += "[" + number + "] = {" + number + ", 'Item " + number + "', 5, 0.25, true, {1, 2, 3}},\n";
        }
        return code + "}";
    }();
    return sheet;
}

Ref<ILuaSystem> NewSystem() {
    return LumoraLuaAdapter().CreateLuaSystem(nullptr, nullptr);
}

// The yardstick: plain Lua runs the same sheet.
void PlainLua(benchmark::State& state) {
    for (auto _ : state) {
        // No Lua library is opened, since the sheet consists of literals only.
        lua_State* const lua = luaL_newstate();
        luaL_loadbuffer(lua, Sheet().data(), Sheet().size(), "=sheet");
        lua_call(lua, 0, 1);
        lua_close(lua);
    }
}
BENCHMARK(PlainLua);

void RunSheet(benchmark::State& state) {
    // The system is new in each iteration, just as PlainLua makes a new state each time.
    for (auto _ : state) NewSystem()->DoString(Sheet());
}
BENCHMARK(RunSheet);

void WalkThroughCells(benchmark::State& state) {
    const Ref<ILuaSystem> lua = NewSystem();
    const Ref<ILuaTable> sheet = lua->CastToLuaTable(lua->DoString(Sheet()));
    for (auto _ : state)
        for (const auto& [key, row] : sheet->Pairs())
            benchmark::DoNotOptimize(row.As<Ref<ILuaTable>>()->Pairs());
}
BENCHMARK(WalkThroughCells);

void ToUnionValueAndBack(benchmark::State& state) {
    const Ref<ILuaSystem> lua = NewSystem();
    const Value sheet = lua->DoString(Sheet());
    for (auto _ : state)
        benchmark::DoNotOptimize(lua->UnionValueToInnerObject(lua->InnerObjectToUnionValue(sheet)));
}
BENCHMARK(ToUnionValueAndBack);

}  // namespace
