#include <cstdio>
#include <cstdlib>

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

// A script may end with any error, but must not end the process. The next script runs in the same system.
void Try(std::string_view input) {
    static LumoraLuaAdapter adapter({.Instructions = 1'000'000, .Memory = 16 << 20});
    const Ref<ILuaSystem> lua = adapter.CreateLuaSystem(nullptr, nullptr);
    try {
        lua->UnionValueToInnerObject(lua->InnerObjectToUnionValue(lua->DoString(input)));
    } catch (const Exception&) {
    }
    if (lua->DoString("local t = {1} return #t") == 1.0) return;
    std::fprintf(stderr, "The system is broken.\n");
    std::abort();
}
