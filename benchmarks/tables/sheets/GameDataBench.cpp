/*
 * Compares two ways to load the tables of the game, by time and by heap: running each sheet in a
 * bare Lua state, and building a GameDataManager. Both take the heap use before and after while
 * the loaded data is still alive, and report the growth in the last iteration.
 */
#include <benchmark/benchmark.h>
#include <fstream>
#include <iterator>
#include <lua5.4/lua.hpp>
#include <malloc.h>
#include <string>

#include "tables/sheets/GameDataManager.h"

using namespace Kavra::Data;

namespace {

double HeapUse() {
    return static_cast<double>(mallinfo2().uordblks) / 1e6;
}

// The yardstick: Lua runs the files of the game and keeps the results.
void SheetsInPlainLua(benchmark::State& state) {
    double megabytes = 0;
    for (auto _ : state) {
        const double before = HeapUse();
        lua_State* const lua = luaL_newstate();
        const auto run = [&](std::string_view workbook, std::string_view sheet, const auto&) {
            std::ifstream file("data/templates/templates_lua/" + std::string(workbook) + "/" +
                               std::string(sheet) + ".lua");
            const std::string code{std::istreambuf_iterator<char>(file), {}};
            luaL_loadbuffer(lua, code.data(), code.size(), "=sheet");
            lua_call(lua, 0, 1);
            // Takes the result off the stack and anchors it in the registry, so that the
            // collection below can't free it.
            luaL_ref(lua, LUA_REGISTRYINDEX);
        };
        const GameSheets sheets;
        ForEachSheet(sheets, run);
        ForEachClientSheet(sheets, run);
        // Clears garbage first, so that just the data that is kept counts.
        lua_gc(lua, LUA_GCCOLLECT);
        megabytes = HeapUse() - before;
        lua_close(lua);
    }
    state.counters["MB"] = megabytes;
}
BENCHMARK(SheetsInPlainLua)->Unit(benchmark::kMillisecond);

void GameTables(benchmark::State& state) {
    const auto languages =
        Varnis::LanguageManager::LoadLanguages("data/templates/templates_lua/lang", "lang.properties");
    // Set once before the loop, so its cost is not measured.
    GameDataManager::SetLangManager(languages.Get("zh_cn"));
    double megabytes = 0;
    for (auto _ : state) {
        const double before = HeapUse();
        GameDataManager tables(nullptr, "data", true);
        tables.LoadClientTables();
        // Must be read inside the loop body, as the tables are destroyed at its end.
        megabytes = HeapUse() - before;
    }
    state.counters["MB"] = megabytes;
}
BENCHMARK(GameTables)->Unit(benchmark::kMillisecond);

}  // namespace
