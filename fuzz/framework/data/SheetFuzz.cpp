#include <cstdio>
#include <cstdlib>

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/SheetReader.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

namespace {

// The text of a table with sorted keys, so that their order makes no difference.
std::string TextOf(const Value& value) {
    const auto table = ObjectOf<ILuaTable>(value);
    if (table == nullptr) return value.IsNull() ? "nil" : value.Type().FullName() + " " + value.ToString();
    std::vector<std::string> elements;
    table->ForEach([&](const Value& key, const Value& element) {
        elements.push_back("[" + TextOf(key) + "] = " + TextOf(element));
    });
    std::sort(elements.begin(), elements.end());
    std::string text = "{" + std::to_string(table->Length());
    for (const std::string& element : elements) text += ", " + element;
    return text + "}";
}

}  // namespace

// The reader of sheets and the Lua interpreter must get the same from a chunk.
void Try(std::string_view input) {
    static LumoraLuaAdapter adapter({.Instructions = 1'000'000, .Memory = 16 << 20});
    static const Ref<ILuaSystem> lua = adapter.CreateLuaSystem(nullptr, nullptr);
    const Ref<ILuaTable> read = ReadSheet(input, nullptr);
    if (read == nullptr) return;
    std::string expected;
    try {
        expected = TextOf(lua->CastToLuaTable(lua->DoString(input)));
    } catch (const Exception& error) {
        expected = error.what();
    }
    if (TextOf(read) == expected) return;
    std::fprintf(stderr, "Lua gives\n%s\nthe reader\n%s\n", expected.c_str(), TextOf(read).c_str());
    std::abort();
}
