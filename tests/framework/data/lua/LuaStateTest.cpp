#include <climits>
#include <gtest/gtest.h>

#include "framework/core/types/DateTime.h"
#include "framework/data/lua/LuaState.h"
#include "framework/data/lua/ScriptLoader.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;

namespace {

Ref<LuaReference> Reference(const Value& value) {
    return value.As<Ref<LuaReference>>();
}

// Returns the message of the error with which the code ends, or an empty text.
std::string ErrorOf(LuaState& lua, std::string_view code) {
    try {
        lua.Run(code);
    } catch (const LuaException& error) {
        return error.Message();
    }
    return {};
}

// A table that Lua takes for a list of 2^40 elements, since it only looks at these keys to find the length.
const std::string FarKeys = [] {
    std::string code = "{";
    for (int i = 0; i <= 40; ++i) code += "[" + std::to_string(std::int64_t{1} << i) + "] = '', ";
    return code + "}";
}();

// Limits that are enough for every script here, so that endless ones end soon.
LuaState::Settings Small() {
    return {.Budget = {.Instructions = 300'000, .Memory = 4 << 20, .Time = std::chrono::milliseconds(200)}};
}

TEST(LuaState, ValuesGoInAndComeBack) {
    struct Case {
        Value In;
        Value Out;
        Value OutWithIntegers;
        const char* Text;
    };
    const std::vector<Case> cases{
        {nullptr, nullptr, nullptr, "nil"},
        {true, true, true, "true"},
        {std::int8_t{-5}, -5.0, std::int64_t{-5}, "-5"},
        {7.0, 7.0, std::int64_t{7}, "7"},
        {0.25F, 0.25, 0.25, "0.25"},
        {std::uint64_t{1} << 63, 9223372036854775808.0, 9223372036854775808.0, "9.2233720368548e+18"},
        {std::string("a\0é", 4), std::string("a\0é", 4), std::string("a\0é", 4), "a"},
        {u'é', "é", "é", "é"},
        {DateTime(2024, 1, 31), DateTime(2024, 1, 31).ToString(), DateTime(2024, 1, 31).ToString(), nullptr},
    };
    for (const bool keep : {false, true}) {
        const auto lua = MakeRef<LuaState>(LuaState::Settings{.KeepIntegers = keep});
        for (const Case& c : cases) {
            lua->SetGlobal("x", c.In);
            EXPECT_EQ(lua->GetGlobal("x"), keep ? c.OutWithIntegers : c.Out) << c.In.ToString();
            if (c.Text != nullptr) EXPECT_EQ(lua->Run("return (tostring(x):gsub('\\0.*', ''))"), c.Text);
        }
        EXPECT_THROW(lua->SetGlobal("x", BigInteger(1)), NotSupportedException);
        EXPECT_THROW(lua->SetGlobal("x", MakeRef<LuaState>(LuaState::Settings())->NewTable()),
                     NotSupportedException);
    }
}

TEST(LuaState, TablesAreSharedAndOrdered) {
    const auto lua = MakeRef<LuaState>(LuaState::Settings());
    const auto table =
        Reference(lua->Run("t = {10, 20, nil, 40, b = 1, B = 2, aa = 3, [-1] = 4, [2.5] = 5, "
                           "[1000] = 6, [true] = 7} return t"));
    std::string keys;
    for (const auto& [key, value] : lua->Pairs(*table)) keys += key.ToString() + "=" + value.ToString() + " ";
    EXPECT_EQ(keys, "1=10 2=20 4=40 -1=4 2.5=5 1000=6 B=2 aa=3 b=1 True=7 ");
    EXPECT_EQ(lua->Length(*table), 4);

    const auto other = Reference(lua->GetGlobal("t"));
    EXPECT_TRUE(other->IsTable() && table->Address() == other->Address());
    EXPECT_NE(table->Address(), lua->NewTable()->Address());
    lua->Set(*table, "b", table);
    EXPECT_EQ(Reference(lua->Get(*other, "b"))->Address(), table->Address());
    EXPECT_THROW(lua->Set(*table, nullptr, 1), LuaException);
    lua->Clear(*table);
    EXPECT_TRUE(lua->Pairs(*other).empty());

    const auto far = Reference(lua->Run("return " + FarKeys));
    EXPECT_EQ(lua->Length(*far), INT_MAX);
    EXPECT_EQ(lua->Pairs(*far).size(), 41u);
}

TEST(LuaState, ErrorsNameLineAndCalls) {
    const auto lua = MakeRef<LuaState>(LuaState::Settings());
    EXPECT_EQ(ErrorOf(*lua, "return {\n1,\n2 2}"), "chunk:3: '}' expected (to close '{' at line 1) near '2'");
    EXPECT_EQ(ErrorOf(*lua, "error({})").substr(0, 6), "table:");
    EXPECT_EQ(ErrorOf(*lua, "error()"), "nil");
    try {
        lua->Run("local function inner() local x = nil + 1 end\nfunction outer() inner() end\nouter()");
        FAIL();
    } catch (const LuaException& error) {
        EXPECT_EQ(error.Message(), "chunk:1: attempt to perform arithmetic on a nil value");
        EXPECT_EQ(error.CallStack(), "chunk:1: in upvalue 'inner'\nchunk:2: in global 'outer'\nchunk:3:\n");
    }
}

TEST(LuaState, ScriptsReachNothingOutside) {
    const auto lua = MakeRef<LuaState>(LuaState::Settings());
    for (const char* const name : {"io", "debug", "os.execute", "os.remove", "os.getenv", "os.exit",
                                   "package.loadlib", "package.cpath", "package.searchers",
                                   "package.loaded.io", "package.loaded.debug", "package.loaded.os.execute"})
        EXPECT_TRUE(lua->Run("return " + std::string(name)).IsNull()) << name;
    EXPECT_EQ(lua->Run("return os.date('!%Y', 0) .. type(os.clock()) .. utf8.char(233)"), "1970numberé");

    const char* const precompiled[] = {
        "return load(string.dump(function() end))",
        "return load(string.dump(function() end), 'x', 'b')",
        "return load(function() local s = code code = nil return s end, 'x', 'bt')",
    };
    for (const char* const code : precompiled) {
        lua->Run("code = string.dump(function() end)");
        EXPECT_TRUE(lua->Run(code).IsNull()) << code;
    }
    const Value dumped = lua->Run("return string.dump(function() end)");
    EXPECT_THROW(lua->Run(dumped.As<std::string>()), LuaException);
    EXPECT_EQ(lua->Run("return load('return x', 'name', 't', {x = 5})()"), 5.0);
    EXPECT_NE(ErrorOf(*lua, "setmetatable({}, {__gc = function() end})"), "");
}

TEST(LuaState, EndlessScriptsFail) {
    const std::string scripts[] = {
        "while true do end",
        "return pcall(function() while true do end end)",
        "while true do collectgarbage() end",
        "table.insert(" + FarKeys + ", 1, 0)",
        "table.insert(setmetatable({}, {__len = function() return 1 << 60 end}), 1, 0)",
        "table.concat(setmetatable({}, {__index = table.concat}), '', 1, 1 << 60)",
        "while true do pcall(function() while true do end end) end",
        "while true do coroutine.wrap(function() pcall(function() while true do end end) end)() end",
        "local function f() return pcall(coroutine.wrap(f)) end while true do f() end",
        "local c <close> = setmetatable({}, {__close = function() while true do end end}) error()",
        "string.rep('x', 1 << 40)",
        "string.rep('', 1 << 60)",
        "table.move({}, 1, 1 << 60, 2)",
        "t = {} while true do t[#t + 1] = {} end",
        "local s = 'x' while true do s = s .. s end",
        "while true do pcall(string.rep, 'x', 3 << 20) end",
        "local function f() return 1 + f() end f()",
        "local function f() return pcall(f) end while true do f() end",
        "local t = {} t.__index = t setmetatable(t, t) return t.x",
        "return load('return ' .. ('('):rep(1000) .. ('{'):rep(100000))()",
    };
    const auto lua = MakeRef<LuaState>(Small());
    for (const std::string& script : scripts) {
        EXPECT_NE(ErrorOf(*lua, script), "") << script;
        EXPECT_EQ(lua->Run("return ('ab'):rep(2)"), "abab") << script;
    }
    EXPECT_EQ(ErrorOf(*lua, "local x\nwhile true do end"), "chunk:2: the script does not end");
}

TEST(LuaState, FunctionsGoBothWays) {
    const auto lua = MakeRef<LuaState>(LuaState::Settings());
    lua->SetGlobal("twice", MakeRef<LuaHostFunction>([&](const std::vector<Value>& arguments) {
                       if (arguments.empty()) throw ArgumentException("nothing to double");
                       const auto function = Reference(arguments[0]);
                       return std::vector<Value>{lua->Call(*function, {1}), lua->Call(*function, {2})};
                   }));
    EXPECT_EQ(lua->Run("return select('#', twice(function(x) return x end))"), 2.0);
    // The function also works in a coroutine, and then calls back into that coroutine.
    EXPECT_EQ(lua->Run("return coroutine.wrap(function() return twice(function(x) return -x end) end)()"),
              -1.0);
    EXPECT_EQ(ErrorOf(*lua, "twice()"), "nothing to double");
    EXPECT_EQ(ErrorOf(*lua, "twice(function() error('inside', 0) end)"), "inside");
    EXPECT_EQ(lua->Run("return select(2, pcall(twice))"), "nothing to double");
}

TEST(LuaState, FilesComeFromTheCache) {
    const TempFolder folder;
    const std::string path = (folder / "m").string();
    folder.Write("m.lua", "\xEF\xBB\xBFloads = (loads or 0) + 1 return {loads = loads, name = ...}");
    folder.Write("bad.lua", "\nreturn +");
    const auto lua = MakeRef<LuaState>(LuaState::Settings());
    const auto load = [&] { return lua->Run("package.loaded[m] = nil return require(m).loads"); };

    lua->SetGlobal("m", path);
    EXPECT_EQ(lua->Run("return require(m) == require(m) and require(m).name == m"), true);
    EXPECT_EQ(lua->Run("return dofile(m .. '.lua').loads"), 2.0);
    EXPECT_EQ(lua->Run("local e = {} loadfile(m .. '.lua', 't', e)() return e.loads"), 1.0);
    EXPECT_TRUE(Reference(lua->RunFile(path + ".lua"))->IsTable());
    folder.Write("m.lua", "return {loads = 'new'}");
    EXPECT_EQ(load(), 4.0);
    ScriptLoader::Reload(path + ".lua");
    EXPECT_EQ(load(), "new");

    const std::string missing = (folder / "late.lua").string();
    EXPECT_EQ(ErrorOf(*lua, "dofile('" + missing + "')"), "chunk:1: cannot open " + missing);
    folder.Write("late.lua", "return 1");
    EXPECT_THROW(lua->RunFile(missing), LuaException);
    ScriptLoader::Reload();
    EXPECT_EQ(lua->RunFile(missing), 1.0);
    EXPECT_EQ(ErrorOf(*lua, "require('" + (folder / "bad").string() + "')"),
              (folder / "bad.lua").string() + ":2: unexpected symbol near '+'");
    EXPECT_EQ(ErrorOf(*lua, "require('no.module')"), "chunk:1: module 'no.module' not found");
}

TEST(LuaState, PrintsAndCloses) {
    std::string printed;
    const auto lua =
        MakeRef<LuaState>(LuaState::Settings{.Print = [&](std::string_view text) { printed += text; }});
    lua->Run("print('a', 1, nil) warn('b') print()");
    EXPECT_EQ(printed, "a\t1\tnilb");

    const Ref<LuaReference> table = lua->NewTable();
    lua->SetGlobal("close", MakeRef<LuaHostFunction>([&](const std::vector<Value>&) {
                       lua->Close();
                       return std::vector<Value>();
                   }));
    EXPECT_THROW(lua->Run("close()"), LuaException);
    lua->Close();
    EXPECT_THROW(lua->Get(*table, 1), ObjectDisposedException);
}

}  // namespace
