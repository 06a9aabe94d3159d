/*
 * Runs Lua scripts under limits on instructions, memory and time, and carries values between C++
 * and Lua. The operations on scripts, globals and tables share one pattern: Protect opens a
 * guarded call, Push puts the arguments on the Lua stack, and Read takes the result before the
 * stack is cleared. Allocate and Count charge the work to a budget that the outermost Protect
 * starts. Tables and functions come out as LuaReference objects that hold a slot in the Lua
 * registry; a dropped reference only queues its slot, and FreeDropped releases it during a later
 * call.
 */
#include "framework/data/lua/LuaState.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <lua.hpp>
#include <new>
#include <type_traits>
#include <variant>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/util/Format.h"
#include "framework/data/lua/ILuaFunction.h"
#include "framework/data/lua/ILuaTable.h"
#include "framework/data/lua/ScriptLoader.h"

// The Lua library is built as C++: its errors are exceptions, so destructors run when one is raised. These
// exceptions are no std::exception, and only the library may catch them. In turn, the library cannot pass on
// any other exception. So all code that may raise an error in Lua runs inside LuaState::Protect, and all
// functions that Lua calls run inside LuaState::Library::Host. Both turn one kind of error into the other.

namespace Varnis {

namespace {

constexpr int InstructionsBetweenTests = 1000;
// Growth by 1600 bytes costs 100 instructions; growth by less than 16 bytes costs none.
constexpr std::size_t BytesPerInstruction = 16;

// Up to this number a double can hold every integer exactly.
constexpr double ExactIntegers = 9007199254740992.0;

// Whole numbers become integers in Lua, so that their texts have no fraction.
void PushNumber(lua_State* lua, double number) {
    // 3.0 is pushed as the integer 3. Infinity and NaN fail the tests and stay floats, and so does
    // -0.0, because an integer has no negative zero. The range test also keeps the cast within
    // what an integer can hold.
    if (std::abs(number) <= ExactIntegers && number == std::trunc(number) &&
        !(number == 0 && std::signbit(number)))
        lua_pushinteger(lua, static_cast<lua_Integer>(number));
    else
        lua_pushnumber(lua, number);
}

void PushText(lua_State* lua, std::string_view text) {
    lua_pushlstring(lua, text.data(), text.size());
}

std::string_view TextAt(lua_State* lua, int index) {
    std::size_t length = 0;
    const char* const text = lua_tolstring(lua, index, &length);
    return {text, length};
}

// Leaves the compiled function on the stack.
void Load(lua_State* lua, std::string_view code, const std::string& name) {
    // Mode "t" refuses precompiled chunks. On failure the message is on top of the stack, and
    // lua_error raises it.
    if (luaL_loadbufferx(lua, code.data(), code.size(), name.c_str(), "t") != LUA_OK) lua_error(lua);
}

// These two functions use no memory of Lua, so they work even when none is left.
std::string LineOf(const lua_Debug& call) {
    return call.currentline > 0 ? Format("{0}:{1}:", call.short_src, call.currentline)
                                : std::string(call.short_src) + ':';
}

std::string CallsOn(lua_State* lua, int level) {
    constexpr int longest = 30;
    std::string lines;
    int count = 0;
    for (lua_Debug call; lua_getstack(lua, level, &call) != 0; ++level) {
        lua_getinfo(lua, "Sln", &call);
        const bool isOurs = call.currentline < 0 && call.name == nullptr;
        if (isOurs) continue;
        if (++count > longest) return lines + "...\n";
        lines += LineOf(call);
        if (call.name != nullptr) lines += Format(" in {0} '{1}'", call.namewhat, call.name);
        lines += '\n';
    }
    return lines;
}

// The order of LuaState::Pairs, for a table of that length.
class KeyOrder {
public:
    explicit KeyOrder(double length) : length_(length) {}

    // With length 2, the keys "b", 10, 2, 0.5 and 1 sort as 1, 2, 0.5, 10, "b". Keys of rank 3,
    // such as truth values and tables, compare as equal, so a stable sort leaves them as they
    // came.
    bool operator()(const LuaState::Pair& a, const LuaState::Pair& b) const {
        const int rank = RankOf(a.first);
        if (rank != RankOf(b.first)) return rank < RankOf(b.first);
        if (rank < 2) return NumberOf(a.first) < NumberOf(b.first);
        return rank == 2 && std::get<std::string>(a.first.Get()) < std::get<std::string>(b.first.Get());
    }

private:
    static double NumberOf(const Value& key) {
        const auto* const exact = std::get_if<double>(&key.Get());
        return exact != nullptr ? *exact : static_cast<double>(*key.Integer());
    }

    int RankOf(const Value& key) const {
        if (key.Is<std::string>()) return 2;
        if (!key.Is<double>() && !key.Is<std::int64_t>()) return 3;
        const double number = NumberOf(key);
        return number >= 1 && number <= length_ && number == std::trunc(number) ? 0 : 1;
    }

    const double length_;
};

}  // namespace

// The functions that Lua calls.
struct LuaState::Library {
    using Function = int (*)(LuaState& state, lua_State* lua);

    // Lua copies the extra space of the main thread into each new coroutine, so this works on any
    // thread of the state once the constructor has filled it.
    static LuaState& Of(lua_State* lua) { return **static_cast<LuaState**>(lua_getextraspace(lua)); }

    // For its lifetime, calls from C++ go to this Lua thread.
    class Running {
    public:
        // A host function called in a coroutine may call back into Lua. That must use the
        // coroutine's stack, and the former thread has to return when the nested call ends, even
        // by an exception.
        Running(LuaState& state, lua_State* lua) : state_(state), before_(state.running_) {
            state.running_ = lua;
        }
        ~Running() { state_.running_ = before_; }

    private:
        LuaState& state_;
        lua_State* const before_;
    };

    template <Function Body>
    static int Host(lua_State* lua) {
        LuaState& state = Of(lua);
        const Running running(state, lua);
        try {
            return Body(state, lua);
        } catch (const std::exception& error) {
            PushText(lua, error.what());
        }
        // Called after the handler has ended, so that the C++ exception is destroyed before Lua
        // raises its own. Lua's own exceptions are not caught above and pass through.
        return lua_error(lua);
    }

    // Serves Lua as its allocator and charges the budget. A null result for growth makes Lua
    // collect garbage and try again, and then raise its memory error. Shrinking is not tested
    // against the budget, because Lua relies on it to succeed.
    static void* Allocate(void* owner, void* block, std::size_t size, std::size_t newSize) {
        auto& state = *static_cast<LuaState*>(owner);
        if (block == nullptr) size = 0;  // without a block, Lua gives the kind of object here
        if (newSize == 0) {
            std::free(block);
            state.memory_ -= size;
            return nullptr;
        }
        if (newSize > size) {
            // One call of a library function is one instruction, but can do a lot of work. The memory that it
            // needs is the measure for that.
            state.instructions_ += static_cast<std::int64_t>((newSize - size) / BytesPerInstruction);
            const LuaBudget& budget = state.settings_.Budget;
            // The limit counts from the memory in use when the run began: with 5 MB in use and a
            // budget of 10 MB, requests fail above 15 MB.
            if (state.instructions_ > budget.Instructions ||
                state.memory_ + newSize - size > state.memoryBefore_ + budget.Memory)
                return nullptr;
        }
        void* const moved = std::realloc(block, newSize);
        if (moved != nullptr) state.memory_ += newSize - size;
        return moved;
    }

    // Lua calls this after every InstructionsBetweenTests instructions.
    static void Count(lua_State* lua, lua_Debug* call) {
        LuaState& state = Of(lua);
        state.instructions_ += lua_gethookcount(lua);
        if (state.instructions_ <= state.settings_.Budget.Instructions && Clock::now() < state.deadline_)
            return;
        // Only the first time is recorded. Later errors come from wherever the script goes on, and
        // would hide the place where it ran too long.
        if (!state.exhausted_) {
            lua_getinfo(lua, "Sl", call);
            state.error_ = LineOf(*call) + " the script does not end";
            state.callStack_ = CallsOn(lua, 0);
            state.exhausted_ = true;
        }
        // A script can catch this error. Then it gets the error again at its next instruction.
        lua_sethook(lua, &Count, LUA_MASKCOUNT, 1);
        // Hooks belong to one Lua thread. If a coroutine ran out, the main thread has to be
        // stopped as well.
        lua_sethook(state.main_.get(), &Count, LUA_MASKCOUNT, 1);
        lua_pushnil(lua);
        lua_error(lua);
    }

    // Runs where the error was raised, when the Lua stack still shows the calls.
    static int DescribeError(lua_State* lua) {
        LuaState& state = Of(lua);
        if (state.exhausted_) return 1;
        // Level 1 leaves out this handler itself. luaL_tolstring then gives a text for any error
        // value, also for a table.
        state.callStack_ = CallsOn(lua, 1);
        luaL_tolstring(lua, 1, nullptr);
        return 1;
    }

    // ---- Functions for scripts

    static int Print(LuaState& state, lua_State* lua) {
        std::string text;
        for (int i = 1, count = lua_gettop(lua); i <= count; ++i) {
            if (i > 1) text += '\t';
            luaL_tolstring(lua, i, nullptr);
            text += TextAt(lua, -1);
            lua_pop(lua, 1);
        }
        if (state.settings_.Print) state.settings_.Print(text);
        return 0;
    }

    // Leaves the compiled file on the stack. False, and nothing on the stack, when the file cannot be read.
    static bool TryLoadFile(lua_State* lua, const std::string& file) {
        const std::shared_ptr<const std::string> code = ScriptLoader::LoadFile(file);
        if (code != nullptr) Load(lua, *code, "@" + file);
        return code != nullptr;
    }

    static int DoFile(LuaState&, lua_State* lua) {
        const std::string file = luaL_checkstring(lua, 1);
        if (!TryLoadFile(lua, file)) luaL_error(lua, "cannot open %s", file.c_str());
        // The chunk takes the place of the file name and everything above it goes, so after the
        // call the stack holds its results and nothing else.
        lua_replace(lua, 1);
        lua_settop(lua, 1);
        lua_call(lua, 0, LUA_MULTRET);
        return lua_gettop(lua);
    }

    static int LoadFile(LuaState&, lua_State* lua) {
        const std::string file = luaL_checkstring(lua, 1);
        const std::shared_ptr<const std::string> code = ScriptLoader::LoadFile(file);
        // Asked before anything is pushed: given two arguments, the compiled chunk would itself
        // lie at 3 and pass for an environment.
        const bool hasEnvironment = !lua_isnone(lua, 3);
        if (code == nullptr) {
            lua_pushnil(lua);
            lua_pushfstring(lua, "cannot open %s", file.c_str());
            return 2;
        }
        if (luaL_loadbufferx(lua, code->data(), code->size(), ("@" + file).c_str(), "t") != LUA_OK) {
            lua_pushnil(lua);
            lua_insert(lua, -2);
            return 2;
        }
        if (hasEnvironment) {
            lua_pushvalue(lua, 3);
            lua_setupvalue(lua, -2, 1);
        }
        return 1;
    }

    static int Require(LuaState&, lua_State* lua) {
        const std::string name = luaL_checkstring(lua, 1);
        luaL_getsubtable(lua, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
        if (lua_getfield(lua, 2, name.c_str()) != LUA_TNIL) return 1;
        // For "a/b" these are "./a/b", "./a/b.lua" and "a/b.lua". The first file that can be read
        // decides, even if it then fails; dots in a name are not turned into separators.
        for (const std::string& file : {"./" + name, "./" + name + ".lua", name + ".lua"}) {
            if (!TryLoadFile(lua, file)) continue;
            PushText(lua, name);
            PushText(lua, file);
            lua_call(lua, 2, 1);
            if (!lua_isnil(lua, -1)) lua_setfield(lua, 2, name.c_str());
            // The module may have registered itself.
            if (lua_getfield(lua, 2, name.c_str()) != LUA_TNIL) return 1;
            // The module gave nothing and registered nothing. True marks it as loaded, or the next
            // require would run it again.
            lua_pushboolean(lua, 1);
            lua_pushvalue(lua, -1);
            lua_setfield(lua, 2, name.c_str());
            return 1;
        }
        return luaL_error(lua, "module '%s' not found", name.c_str());
    }

    static int CallOriginal(lua_State* lua) {
        lua_pushvalue(lua, lua_upvalueindex(1));
        lua_insert(lua, 1);
        lua_call(lua, lua_gettop(lua) - 1, LUA_MULTRET);
        return lua_gettop(lua);
    }

    // Compiles texts only: precompiled chunks can do anything to the process.
    static int LoadText(LuaState&, lua_State* lua) {
        // Only filled up to the mode. A fourth argument would be taken as the environment of the
        // chunk, even when it is nil.
        if (lua_gettop(lua) < 3) lua_settop(lua, 3);
        lua_pushliteral(lua, "t");
        lua_replace(lua, 3);
        return CallOriginal(lua);
    }

    // Refuses finalizers. Lua would run them whenever it frees memory, and nothing could end one that hangs.
    static int SetMetatable(LuaState&, lua_State* lua) {
        // One test is enough: Lua marks an object for finalization when the metatable is set, so a
        // __gc added to it later has no effect.
        if (lua_istable(lua, 2)) {
            lua_pushliteral(lua, "__gc");
            if (lua_rawget(lua, 2) != LUA_TNIL) luaL_error(lua, "finalizers are not supported");
            lua_pop(lua, 1);
        }
        return CallOriginal(lua);
    }

    // For functions that repeat something as often as their arguments say: as many times as the argument with
    // the number `Last` says, or from the argument `First` up to it. `First` is 0 when there is none.
    template <int First, int Last>
    static int Repeat(LuaState& state, lua_State* lua) {
        // With Repeat<2, 3>, table.move(t, 1, 500, 2) is charged 499 instructions. A missing bound
        // counts as 0, and doubles keep extreme bounds from overflowing in the subtraction.
        const double count = lua_tonumber(lua, Last) - (First != 0 ? lua_tonumber(lua, First) : 0);
        const std::int64_t left = state.settings_.Budget.Instructions - state.instructions_;
        if (count > static_cast<double>(left)) luaL_error(lua, "the script does not end");
        if (count > 0) state.instructions_ += static_cast<std::int64_t>(count);
        return CallOriginal(lua);
    }

    // For functions that walk through a whole table in one instruction. Real elements need memory, so a
    // length beyond the budget is invented, or comes from a few keys that lie far apart.
    static int Walk(LuaState& state, lua_State* lua) {
        // The table functions take the length from __len, which could give any number and run
        // script code, so the raw length below would prove nothing.
        if (luaL_getmetafield(lua, 1, "__len") != LUA_TNIL)
            luaL_error(lua, "tables with __len are not supported");
        if (lua_rawlen(lua, 1) > static_cast<lua_Unsigned>(state.settings_.Budget.Instructions))
            luaL_error(lua, "the script does not end");
        return CallOriginal(lua);
    }

    static int OpenClock(lua_State* lua) {
        // os.execute, os.exit and the rest stay in a table that no script gets; the new one holds
        // four functions and becomes the global os.
        luaopen_os(lua);
        lua_newtable(lua);
        for (const char* const name : {"time", "date", "clock", "difftime"}) {
            lua_getfield(lua, -2, name);
            lua_setfield(lua, -2, name);
        }
        return 1;
    }

    // Replaces a function of the table on top of the stack by `Body`, which gets the old function as its
    // upvalue.
    template <Function Body>
    static void Replace(lua_State* lua, const char* name) {
        lua_getfield(lua, -1, name);
        lua_pushcclosure(lua, &Host<Body>, 1);
        lua_setfield(lua, -2, name);
    }

    static void Open(lua_State* lua) {
        luaL_requiref(lua, LUA_GNAME, &luaopen_base, 1);
        luaL_requiref(lua, LUA_TABLIBNAME, &luaopen_table, 1);
        luaL_requiref(lua, LUA_STRLIBNAME, &luaopen_string, 1);
        luaL_requiref(lua, LUA_MATHLIBNAME, &luaopen_math, 1);
        luaL_requiref(lua, LUA_UTF8LIBNAME, &luaopen_utf8, 1);
        luaL_requiref(lua, LUA_COLIBNAME, &luaopen_coroutine, 1);
        luaL_requiref(lua, LUA_OSLIBNAME, &OpenClock, 1);
        lua_getglobal(lua, LUA_STRLIBNAME);
        Replace<&Repeat<0, 2>>(lua, "rep");
        lua_getglobal(lua, LUA_TABLIBNAME);
        Replace<&Repeat<2, 3>>(lua, "move");
        Replace<&Repeat<3, 4>>(lua, "concat");
        // concat is wrapped twice: Walk tests the table first, then calls Repeat, which charges
        // the range and calls the original.
        for (const char* const name : {"concat", "insert", "remove", "sort"}) Replace<&Walk>(lua, name);
        lua_pushglobaltable(lua);
        Replace<&Print>(lua, "print");
        Replace<&Print>(lua, "warn");
        Replace<&LoadText>(lua, "load");
        Replace<&SetMetatable>(lua, "setmetatable");
        Replace<&DoFile>(lua, "dofile");
        Replace<&LoadFile>(lua, "loadfile");
        Replace<&Require>(lua, "require");
        lua_newtable(lua);
        // This is the same table that Require reads, so a script that sets package.loaded[name] to
        // nil makes the next require load the file again.
        luaL_getsubtable(lua, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
        lua_setfield(lua, -2, "loaded");
        lua_setglobal(lua, "package");

        // Lua would make this text in a place where nothing could catch that memory has run out.
        lua_pushliteral(lua, "error in error handling");
        luaL_ref(lua, LUA_REGISTRYINDEX);
    }

    // ---- Functions of the program

    using HostFunction = Ref<LuaHostFunction>;

    static int CallHostFunction(LuaState& state, lua_State* lua) {
        const auto& function = *static_cast<HostFunction*>(lua_touserdata(lua, lua_upvalueindex(1)));
        std::vector<Value> arguments;
        for (int i = 1, count = lua_gettop(lua); i <= count; ++i) arguments.push_back(state.Read(lua, i));
        const std::vector<Value> results = function->Call(arguments);
        luaL_checkstack(lua, static_cast<int>(results.size()) + LUA_MINSTACK, nullptr);
        for (const Value& result : results) state.Push(lua, result);
        return static_cast<int>(results.size());
    }

    static int FreeHostFunction(LuaState&, lua_State* lua) {
        // Only the reference inside the block is destroyed; Lua frees the block. This also runs
        // inside lua_close.
        static_cast<HostFunction*>(lua_touserdata(lua, 1))->~HostFunction();
        return 0;
    }

    static void PushHostFunction(lua_State* lua, const HostFunction& function) {
        void* const room = lua_newuserdatauv(lua, sizeof(HostFunction), 0);
        // Making the metatable can raise an error, so it comes before the object exists. The
        // object then exists before it gets the metatable, so __gc neither misses it nor meets raw
        // memory.
        if (luaL_newmetatable(lua, "LuaHostFunction")) {
            lua_pushcfunction(lua, &Host<&FreeHostFunction>);
            lua_setfield(lua, -2, "__gc");
        }
        new (room) HostFunction(function);
        lua_setmetatable(lua, -2);
        lua_pushcclosure(lua, &Host<&CallHostFunction>, 1);
    }
};

// lua_newstate already calls Allocate, which reads the settings and the counters, so these members
// must be ready before main_. The extra space is filled before the first Protect, because hooks
// and host functions find the state through it.
LuaState::LuaState(Settings settings)
    : settings_(std::move(settings)), main_(lua_newstate(&Library::Allocate, this), &lua_close) {
    if (main_ == nullptr) throw std::bad_alloc();
    *static_cast<LuaState**>(lua_getextraspace(main_.get())) = this;
    Protect([](lua_State* lua) { Library::Open(lua); });
}

void LuaState::Close() {
    // Closing frees the stacks that the running script and its callers still stand on.
    if (running_ != nullptr) throw InvalidOperationException("A Lua state is closed by its own script.");
    main_.reset();
}

lua_State* LuaState::Thread() const {
    if (main_ == nullptr) Throw<ObjectDisposedException>();
    return running_ != nullptr ? running_ : main_.get();
}

// Runs `body` in a Lua call of its own and throws its failure as a C++ exception. The body reaches
// that call as a light pointer to `call`, which also brings back a C++ exception with its type.
// The stack is restored afterwards, so whatever is to be kept must be read inside the body.
template <class Body>
void LuaState::Protect(const Body& body) {
    struct Call {
        const Body& Run;
        std::exception_ptr Error;
    } call{body, nullptr};

    lua_State* const lua = Thread();
    // Only the outermost call starts a budget. A host function that calls Lua again spends what is
    // left of it, so nesting cannot prolong a script. The hook is set anew because Count may have
    // left it at 1.
    if (running_ == nullptr) {
        instructions_ = 0;
        memoryBefore_ = memory_;
        deadline_ = Clock::now() + settings_.Budget.Time;
        exhausted_ = false;
        lua_sethook(lua, &Library::Count, LUA_MASKCOUNT, InstructionsBetweenTests);
    }
    // Outside lua_pcall, an error of Lua would end the process. lua_checkstack reports failure by
    // its result, and the values pushed below need no memory.
    if (!lua_checkstack(lua, LUA_MINSTACK)) throw LuaException("stack overflow", "");
    FreeDropped(lua);
    const int top = lua_gettop(lua);
    lua_pushcfunction(lua, &Library::DescribeError);
    lua_pushcfunction(lua, [](lua_State* thread) -> int {
        Call& called = *static_cast<Call*>(lua_touserdata(thread, 1));
        // Bodies can rely on index 1 for the first value they push, as Pairs and Clear do.
        lua_settop(thread, 0);
        const Library::Running running(Library::Of(thread), thread);
        try {
            called.Run(thread);
            return 0;
        } catch (const std::exception&) {
            // Kept here and thrown again below, because Lua can carry only a value of its own
            // through lua_pcall.
            called.Error = std::current_exception();
        }
        lua_pushnil(thread);
        return lua_error(thread);
    });
    lua_pushlightuserdata(lua, &call);
    const int status = lua_pcall(lua, 1, 0, top + 1);
    std::string error = exhausted_ ? error_ : "unknown error";
    if (status != LUA_OK && !exhausted_ && lua_type(lua, -1) == LUA_TSTRING) error = TextAt(lua, -1);
    lua_settop(lua, top);
    if (call.Error != nullptr) std::rethrow_exception(call.Error);
    // A script can catch the error of an exhausted budget and still end normally; that counts as a
    // failure too.
    if (status == LUA_OK && !exhausted_) return;
    // The call stack is not known when memory has run out.
    throw LuaException(std::move(error), status == LUA_ERRRUN || exhausted_ ? callStack_ : "");
}

void LuaState::Collect() {
    Protect([](lua_State* lua) { lua_gc(lua, LUA_GCCOLLECT); });
}

// ---- Values

Value LuaState::Read(lua_State* lua, int index) {
    // Has to run under Protect, since luaL_ref can raise an error. Plain values are copied; a
    // table, function, coroutine or userdata stays in Lua and is held by a registry slot, which
    // keeps it alive until the reference is dropped.
    switch (lua_type(lua, index)) {
        case LUA_TNIL:
            return {};
        case LUA_TBOOLEAN:
            return lua_toboolean(lua, index) != 0;
        case LUA_TNUMBER:
            if (settings_.KeepIntegers && lua_isinteger(lua, index))
                return std::int64_t{lua_tointeger(lua, index)};
            return double{lua_tonumber(lua, index)};
        case LUA_TSTRING:
            return TextAt(lua, index);
        default:
            break;
    }
    // Freed slots are used again by luaL_ref below, so the registry does not grow with each read.
    FreeDropped(lua);
    const auto reference = MakeRef<LuaReference>(shared_from_this());
    reference->address_ = lua_topointer(lua, index);
    if (lua_istable(lua, index)) reference->kind_ = LuaReference::Kind::Table;
    if (lua_isfunction(lua, index)) reference->kind_ = LuaReference::Kind::Function;
    lua_pushvalue(lua, index);
    reference->slot_ = luaL_ref(lua, LUA_REGISTRYINDEX);
    return reference;
}

void LuaState::Push(lua_State* lua, const Value& value) {
    const auto object = [&](const Ref<Object>& held) {
        if (const auto table = held.As<ILuaTable>()) return Push(lua, table->InnerTable());
        if (const auto function = held.As<ILuaFunction>()) return Push(lua, function->InnerFunction());
        if (const auto function = held.As<LuaHostFunction>()) return Library::PushHostFunction(lua, function);
        if (const auto reference = held.As<LuaReference>()) return Push(lua, *reference);
        throw NotSupportedException(value.Type().FullName());
    };
    // The order of the branches matters: bool and std::uint64_t are integral too and must be taken
    // out before the general case, and char16_t is excluded there to become a text.
    std::visit(
        [&]<class T>(const T& held) {
            if constexpr (std::is_same_v<T, std::monostate>) {
                lua_pushnil(lua);
            } else if constexpr (std::is_same_v<T, bool>) {
                lua_pushboolean(lua, held);
            } else if constexpr (std::is_floating_point_v<T>) {
                PushNumber(lua, held);
            } else if constexpr (std::is_same_v<T, std::uint64_t>) {
                // 2^63 - 1 is the largest integer of Lua; anything above becomes a float and may
                // lose its last digits.
                held <= INT64_MAX ? lua_pushinteger(lua, static_cast<lua_Integer>(held))
                                  : lua_pushnumber(lua, static_cast<double>(held));
            } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, char16_t>) {
                lua_pushinteger(lua, held);
            } else if constexpr (std::is_same_v<T, Value::EnumNumber>) {
                lua_pushinteger(lua, held.Number);
            } else if constexpr (std::is_same_v<T, std::string>) {
                PushText(lua, held);
            } else if constexpr (std::is_same_v<T, char16_t> || std::is_same_v<T, DateTime> ||
                                 std::is_same_v<T, TimeSpan>) {
                PushText(lua, value.ToString());
            } else if constexpr (std::is_same_v<T, Ref<Object>>) {
                object(held);
            } else if (value.Is<Ref<Array<std::uint8_t>>>()) {
                const auto bytes = value.As<Ref<Array<std::uint8_t>>>()->AsSpan();
                PushText(lua, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
            } else {
                throw NotSupportedException(value.Type().FullName());
            }
        },
        value.Get());
}

void LuaState::Push(lua_State* lua, const LuaReference& reference) {
    // A slot is only a number in one registry. In another state the same number would give an
    // unrelated object.
    if (reference.state_.Get() != this)
        throw NotSupportedException("This value belongs to another Lua state.");
    lua_rawgeti(lua, LUA_REGISTRYINDEX, reference.slot_);
}

void LuaState::FreeDropped(lua_State* lua) {
    std::scoped_lock lock(dropping_);
    for (const int slot : dropped_) luaL_unref(lua, LUA_REGISTRYINDEX, slot);
    dropped_.clear();
}

// ---- Scripts

Value LuaState::Run(std::string_view code) {
    Value result;
    Protect([&](lua_State* lua) {
        Load(lua, code, "=chunk");
        lua_call(lua, 0, 1);
        result = Read(lua, -1);
    });
    return result;
}

Value LuaState::RunFile(std::string_view file) {
    Value result;
    Protect([&](lua_State* lua) {
        // The function is taken from here and not from the global dofile, which a script may have
        // replaced.
        lua_pushcfunction(lua, &Library::Host<&Library::DoFile>);
        PushText(lua, file);
        lua_call(lua, 1, 1);
        result = Read(lua, -1);
    });
    return result;
}

Value LuaState::Call(const LuaReference& function, const std::vector<Value>& arguments) {
    Value result;
    Protect([&](lua_State* lua) {
        Push(lua, function);
        const int count = static_cast<int>(arguments.size());
        luaL_checkstack(lua, count + LUA_MINSTACK, nullptr);
        for (const Value& argument : arguments) Push(lua, argument);
        lua_call(lua, count, 1);
        result = Read(lua, -1);
    });
    return result;
}

// Gives a value the form in which Lua returns it: without KeepIntegers the integer 3 comes back as
// 3.0, and a host function as a reference to a Lua function.
Value LuaState::PassThrough(const Value& value) {
    Value result;
    Protect([&](lua_State* lua) {
        Push(lua, value);
        result = Read(lua, -1);
    });
    return result;
}

Value LuaState::GetGlobal(std::string_view name) {
    Value value;
    Protect([&](lua_State* lua) {
        lua_pushglobaltable(lua);
        PushText(lua, name);
        lua_rawget(lua, -2);
        value = Read(lua, -1);
    });
    return value;
}

void LuaState::SetGlobal(std::string_view name, const Value& value) {
    Protect([&](lua_State* lua) {
        lua_pushglobaltable(lua);
        PushText(lua, name);
        Push(lua, value);
        lua_rawset(lua, -3);
    });
}

// ---- Tables

Ref<LuaReference> LuaState::NewTable() {
    Value table;
    Protect([&](lua_State* lua) {
        lua_newtable(lua);
        table = Read(lua, -1);
    });
    return table.As<Ref<LuaReference>>();
}

Value LuaState::Get(const LuaReference& table, const Value& key) {
    Value value;
    Protect([&](lua_State* lua) {
        Push(lua, table);
        Push(lua, key);
        // Skips __index: a key that the table does not hold itself gives null.
        lua_rawget(lua, -2);
        value = Read(lua, -1);
    });
    return value;
}

void LuaState::Set(const LuaReference& table, const Value& key, const Value& value) {
    Protect([&](lua_State* lua) {
        Push(lua, table);
        Push(lua, key);
        Push(lua, value);
        // Skips __newindex. A null value removes the entry; a null key or NaN raises an error.
        lua_rawset(lua, -3);
    });
}

int LuaState::Length(const LuaReference& table) {
    int length = 0;
    Protect([&](lua_State* lua) {
        Push(lua, table);
        length = static_cast<int>(std::min<lua_Unsigned>(lua_rawlen(lua, -1), INT_MAX));
    });
    return length;
}

std::vector<LuaState::Pair> LuaState::Pairs(const LuaReference& table) {
    std::vector<Pair> pairs;
    Protect([&](lua_State* lua) {
        Push(lua, table);
        const auto add = [&] { pairs.emplace_back(Read(lua, 2), Read(lua, 3)); };
        // Up to the first hole only: with the keys 1, 2, 4, 8 … the length of a table can be enormous.
        lua_Integer hole = 1;
        // With the keys 1, 2, 4 and "a" this loop takes 1 and 2 and stops with `hole` at 3. The
        // next one passes over 1 and 2 and takes 4 and "a", so no entry comes twice.
        for (;; ++hole) {
            lua_pushinteger(lua, hole);
            if (lua_rawgeti(lua, 1, hole) == LUA_TNIL) break;
            add();
            lua_settop(lua, 1);
        }
        lua_settop(lua, 1);
        const auto others = static_cast<std::ptrdiff_t>(pairs.size());
        for (lua_pushnil(lua); lua_next(lua, 1) != 0; lua_settop(lua, 2)) {
            const lua_Integer key = lua_isinteger(lua, 2) ? lua_tointeger(lua, 2) : 0;
            if (key < 1 || key >= hole) add();
        }
        // The entries before `others` are in order already. Being stable, the sort leaves keys
        // that KeyOrder cannot tell apart as lua_next gave them.
        std::stable_sort(pairs.begin() + others, pairs.end(),
                         KeyOrder(static_cast<double>(lua_rawlen(lua, 1))));
    });
    return pairs;
}

void LuaState::Clear(const LuaReference& table) {
    Protect([&](lua_State* lua) {
        Push(lua, table);
        for (lua_pushnil(lua); lua_next(lua, 1) != 0; lua_settop(lua, 2)) {
            // lua_rawset removes the key it is given, but lua_next needs it, hence the copy.
            // Setting existing entries to nil is allowed during the walk.
            lua_pushvalue(lua, 2);
            lua_pushnil(lua);
            lua_rawset(lua, 1);
        }
    });
}

LuaReference::~LuaReference() {
    // A reference may be dropped on any thread, also while a script runs, so its slot is only
    // noted here and a later Protect frees it.
    std::scoped_lock lock(state_->dropping_);
    state_->dropped_.push_back(slot_);
}

const TypeInfo& LuaReference::GetType() const {
    return TypeOf<LuaReference>();
}

const TypeInfo& TypeEntry<LuaReference>::Get() {
    // Never freed, so that references to it stay valid while the program ends.
    static const auto& type = *new TypeInfo({.FullName = "Varnis.LuaReference"});
    return type;
}

const TypeInfo& LuaHostFunction::GetType() const {
    return TypeOf<LuaHostFunction>();
}

const TypeInfo& TypeEntry<LuaHostFunction>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.LuaHostFunction"});
    return type;
}

}  // namespace Varnis
