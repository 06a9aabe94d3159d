/*
 * Measures time and heap use of loading 77 sheets with 20,000 rows in all into typed rows, beside
 * plain Lua that runs the same files. The files are written once, at the first use of the tree,
 * and removed when the program exits. Both benchmarks ask for the tree before their timed loops,
 * so writing it is not timed.
 */
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <lua5.4/lua.hpp>
#include <malloc.h>
#include <string>

#include "benchmarks/framework/data/tables/Wares.schema.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/LuaTemplateLoader.h"

using namespace Varnis;
using Benchmarks::Wares;

namespace {

constexpr int Sheets = 77;
constexpr int Rows = 20000;

// One large sheet, and many small ones.
class Tree {
public:
    Tree() : folder_(std::filesystem::temp_directory_path() / "table-bench") {
        int id = 0;
        for (int sheet = 0; sheet < Sheets; ++sheet) {
            std::string code =
                "return {\n_key_ = {'Id', 'Name', 'Des', 'Icon', 'Quality', 'ItemClass', 'Type', 'DropId', "
                "'AutoUse', 'IsUse', 'Sex', 'reward', 'ItemTime', 'Scale', 'Tags', 'price'},\n";
            // The first sheet takes 5,000 rows and the other 76 share 15,000. Sheet 1 ends at 5000
            // + 15000 * 1 / 76 = 5197, sheet 2 at 5394 and sheet 76 at 20000. Rounding the running
            // end, not the size of each sheet, loses no row.
            const int end = sheet == 0 ? Rows / 4 : Rows / 4 + (Rows - Rows / 4) * sheet / (Sheets - 1);
            // The id runs on from sheet to sheet, so keys are unique in the whole tree: 100000 to
            // 119999.
            for (; id < end; ++id) {
                const std::string number = std::to_string(100000 + id);
                code += "[" + number + "] = {" + number + ", 'Wares_Name_" + number + "', 'Wares_Des_" +
                        number + "', 'icon/wares/" + number +
                        ".png', 3, 1, 201, 0, false, true, 2, {{id = 1001, num = 5}}, "
                        "1609430400, 0.75, {1, 2, 3}, {{id = 1, num = 300}, {id = 2, num = 3}}},\n";
            }
            std::filesystem::create_directories(Book(sheet));
            // The stream is a temporary, so the file is flushed and closed at the end of this
            // statement.
            std::ofstream(Book(sheet) + "/Sheet.lua") << code << "}\n";
        }
    }
    ~Tree() { std::filesystem::remove_all(folder_); }

    std::string Book(int sheet) const { return (folder_ / (std::to_string(sheet) + ".xlsx")).string(); }

private:
    const std::filesystem::path folder_;
};

const Tree& MadeTree() {
    static const Tree tree;
    return tree;
}

// The yardstick: plain Lua runs the files and drops what they return.
void TablesInPlainLua(benchmark::State& state) {
    const Tree& tree = MadeTree();
    for (auto _ : state) {
        lua_State* const lua = luaL_newstate();
        for (int sheet = 0; sheet < Sheets; ++sheet) {
            std::ifstream file(tree.Book(sheet) + "/Sheet.lua");
            const std::string code{std::istreambuf_iterator<char>(file), {}};
            luaL_loadbuffer(lua, code.data(), code.size(), "=sheet");
            lua_call(lua, 0, 1);
            // Takes the returned table off the stack, so that Lua may collect it while later
            // sheets run.
            lua_settop(lua, 0);
        }
        lua_close(lua);
    }
}
BENCHMARK(TablesInPlainLua)->Unit(benchmark::kMillisecond);

// Bytes in allocated blocks of malloc's arenas, as glibc counts them.
std::size_t HeapUse() {
    return mallinfo2().uordblks;
}

void TablesAsTypedRows(benchmark::State& state) {
    const Tree& tree = MadeTree();
    LumoraLuaAdapter adapter;
    std::size_t rows = 0;
    std::size_t most = 0;
    for (auto _ : state) {
        // Taken before the loader and the tables exist, so the differences below include both.
        const std::size_t before = HeapUse();
        LuaTemplateLoader loader(adapter);
        std::vector<HashMap<int, Ref<Wares>>> tables;
        for (int sheet = 0; sheet < Sheets; ++sheet) {
            // The reference holds only until the next emplace_back, which may move the tables.
            HashMap<int, Ref<Wares>>& table = tables.emplace_back();
            loader.LoadTemplates<int, Wares>(tree.Book(sheet), "Sheet", "Id",
                                             [&](std::string_view, const int& key, const Ref<Wares>& wares) {
                                                 // The table is still empty only at the sheet's first
                                                 // row, so the heap is sampled once for each sheet,
                                                 // before that row is added.
                                                 if (table.Count() == 0)
                                                     most = std::max(most, HeapUse() - before);
                                                 table.Add(key, wares);
                                             });
        }
        // Read while the loader and all tables are still alive. The last iteration's value is
        // reported, whereas the other counter keeps the largest of all iterations.
        rows = HeapUse() - before;
    }
    state.counters["finished MB"] = static_cast<double>(rows) / 1e6;
    state.counters["most MB at a sheet's first row"] = static_cast<double>(most) / 1e6;
}
BENCHMARK(TablesAsTypedRows)->Unit(benchmark::kMillisecond);

}  // namespace
