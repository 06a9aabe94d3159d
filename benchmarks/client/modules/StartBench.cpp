/*
 * Measures how long the client needs to start and how much heap it then holds. Start does this for
 * a folder and for packed archives, which differ in the root that it writes into the
 * configuration, and StartInPlainLua gives the figures of bare Lua. The memory is the heap in use
 * after the start minus that before it, and the value of the last iteration is the one reported.
 */
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <lua5.4/lua.hpp>
#include <malloc.h>
#include <optional>
#include <string>

#include "client/modules/KavraClientManager.h"
#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/packer/Packer.h"
#include "framework/core/CoreAssembly.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/io/IOAssembly.h"
#include "framework/reflect/ReflectionUtil.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

using namespace Varnis;
using Kavra::Client::KavraClientManager;

// The start of the client with all data of the game: server list, both languages and all design tables. The
// memory is what the client keeps in use after its start.

namespace {

std::size_t HeapUse() {
    malloc_trim(0);
    return mallinfo2().uordblks;
}

void TellMemory(benchmark::State& state, std::size_t bytes) {
    state.counters["in use MB"] = static_cast<double>(bytes) / 1e6;
}

// The yardstick: plain Lua runs the sheets and keeps what they return.
void StartInPlainLua(benchmark::State& state) {
    std::size_t memory = 0;
    for (auto _ : state) {
        const std::size_t before = HeapUse();
        lua_State* const lua = luaL_newstate();
        for (const auto& entry :
             std::filesystem::recursive_directory_iterator("data/templates/templates_lua")) {
            if (entry.path().extension() != ".lua") continue;
            std::ifstream file(entry.path());
            const std::string code{std::istreambuf_iterator<char>(file), {}};
            if (luaL_loadbuffer(lua, code.data(), code.size(), "=sheet") != LUA_OK) {
                // The message lives on the Lua stack, so it has to be handed over before
                // lua_close.
                state.SkipWithError(lua_tostring(lua, -1));
                break;
            }
            // Leaves exactly one value, nil if the sheet returns nothing. The next line pops it
            // into a global named after the path, so the value survives the collection below.
            lua_call(lua, 0, 1);
            lua_setglobal(lua, entry.path().c_str());
        }
        state.PauseTiming();
        // Frees what loading left behind, such as the compiled chunks, so that the kept tables
        // count and the garbage does not. The heap must be read before lua_close, which releases
        // the tables too.
        lua_gc(lua, LUA_GCCOLLECT);
        memory = HeapUse() - before;
        lua_close(lua);
        state.ResumeTiming();
    }
    TellMemory(state, memory);
}
BENCHMARK(StartInPlainLua)->Unit(benchmark::kMillisecond);

void Prepare() {
    // A static initializer runs once, so the assemblies are registered a single time however often
    // the benchmarks call this.
    static const bool isReady = [] {
        for (const Assembly* assembly :
             {&CoreAssembly(), &IO::IOAssembly(), &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        return true;
    }();
    static_cast<void>(isReady);
}

void Start(benchmark::State& state, const std::string& root) {
    using Config = Gate::Client::GateClientConfig;
    Prepare();
    Config::ClientCodecClass = "Kavra.Gen.Client.Serializer";
    Config::DataRootDir = root;
    Config::ServerListUrl = root + "/serverlist.xml";
    Config::LanguageRootDir = root + "/templates/templates_lua/lang";
    std::size_t memory = 0;
    for (auto _ : state) {
        state.PauseTiming();
        const std::size_t before = HeapUse();
        // The optional lets the manager be built within the timed span and destroyed outside it.
        std::optional<KavraClientManager> manager;
        state.ResumeTiming();
        manager.emplace("zh_cn");
        state.PauseTiming();
        // Taken while the manager still lives, since reset gives its memory back.
        memory = HeapUse() - before;
        manager.reset();
        // This is set through a static function and not through the manager, so it is cleared
        // separately. Otherwise the next iteration could begin with what this one left.
        Kavra::Data::GameDataManager::SetLangManager(nullptr);
        state.ResumeTiming();
    }
    TellMemory(state, memory);
}

void StartFromAFolder(benchmark::State& state) {
    Start(state, "file://" + std::filesystem::absolute("data").string());
}
BENCHMARK(StartFromAFolder)->Unit(benchmark::kMillisecond);

// Packing the data and loading the archives come before Start, so they count neither in its time
// nor in its memory.
void StartFromArchives(benchmark::State& state) {
    const auto release = std::filesystem::temp_directory_path() / "start-bench";
    const auto files = MakeRef<MPQ::MPQFileSystem>();
    for (const MPQ::PackedArchive& archive : MPQ::Pack("data", release))
        files->LoadMPQ((release / archive.Name).string());
    IO::DefaultResourceLoader::SetMPQ(files);
    Start(state, "mpq://");
    // The loader lets go of the archives before their folder is deleted.
    IO::DefaultResourceLoader::SetMPQ(nullptr);
    std::filesystem::remove_all(release);
}
BENCHMARK(StartFromArchives)->Unit(benchmark::kMillisecond);

}  // namespace
