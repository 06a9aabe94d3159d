#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Ref.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

struct lua_State;

namespace Varnis {

class LuaState;

// An error in a script. The text names the file and the line.
class LuaException : public Exception {
public:
    LuaException(std::string message, std::string callStack)
        : Exception(std::move(message)), callStack_(std::move(callStack)) {}

    // A line for each call in Lua, innermost first.
    const std::string& CallStack() const noexcept { return callStack_; }
    // The text, and below it the calls.
    std::string FullText() const { return callStack_.empty() ? Message() : Message() + '\n' + callStack_; }

private:
    std::string callStack_;
};

// Keeps something that only its Lua state can hold: a table, a function, a coroutine. Several of these may
// stand for one table. Any thread may drop them.
class LuaReference final : public Object {
public:
    explicit LuaReference(Ref<LuaState> state) : state_(std::move(state)) {}
    ~LuaReference() override;
    const TypeInfo& GetType() const override;

    const Ref<LuaState>& State() const noexcept { return state_; }
    bool IsTable() const noexcept { return kind_ == Kind::Table; }
    bool IsFunction() const noexcept { return kind_ == Kind::Function; }
    // One for all references of the same table or function, as long as one of them keeps it.
    const void* Address() const noexcept { return address_; }

private:
    friend class LuaState;
    enum class Kind : std::uint8_t { Other, Table, Function };

    const Ref<LuaState> state_;
    const void* address_ = nullptr;
    int slot_ = -1;  // none
    Kind kind_ = Kind::Other;
};

// A function of the program. As a value in Lua it is one that scripts call. What it raises is an error there.
class LuaHostFunction final : public Object {
public:
    using Function = std::function<std::vector<Value>(const std::vector<Value>& arguments)>;

    explicit LuaHostFunction(Function function) : Call(std::move(function)) {}
    const TypeInfo& GetType() const override;

    const Function Call;
};

// How far one run of a script may go. One that never ends, or grows without end, fails like any other broken
// script. Nothing interrupts the search for a pattern in one text, which a hostile pattern can make endless.
struct LuaBudget {
    std::int64_t Instructions = 200'000'000;       // 16 bytes of new memory count as one more
    std::size_t Memory = std::size_t{1024} << 20;  // bytes, on top of what the state held before
    std::chrono::milliseconds Time{30'000};        // for instructions that each take long
};

// One Lua 5.4 interpreter with its globals, as safe as data from outside needs it. Scripts are texts, never
// precompiled; they reach neither files nor programs, but for those that `require`, `dofile` and `loadfile`
// get from the ScriptLoader.
//
// Values in Lua are null, truth values, numbers, texts, and a LuaReference for everything else. Enumeration
// members go in as numbers, times and bytes as texts; a value that Lua cannot hold raises
// NotSupportedException, and so does a reference of another state.
//
// One thread at a time uses a state and its references. It closes with the last of them.
class LuaState : public std::enable_shared_from_this<LuaState> {
public:
    using Pair = std::pair<Value, Value>;

    struct Settings {
        std::function<void(std::string_view text)> Print = nullptr;  // what scripts print and warn of
        // Integers come as std::int64_t. Otherwise every number is a double.
        bool KeepIntegers = false;
        LuaBudget Budget = {};
    };

    explicit LuaState(Settings settings);
    LuaState(const LuaState&) = delete;
    LuaState& operator=(const LuaState&) = delete;

    // Before the last reference is gone. Everything but letting go of references then raises
    // ObjectDisposedException.
    void Close();
    // Frees all that no script and no reference can reach any more.
    void Collect();

    // What fails in a script, also in one that the program's functions run, is a LuaException. Each of these
    // gives the first result.
    Value Run(std::string_view code);
    Value RunFile(std::string_view file);
    Value Call(const LuaReference& function, const std::vector<Value>& arguments);

    // The value as Lua would give it back.
    Value PassThrough(const Value& value);
    Value GetGlobal(std::string_view name);
    void SetGlobal(std::string_view name, const Value& value);

    // ---- Tables, without regard to metatables

    Ref<LuaReference> NewTable();
    Value Get(const LuaReference& table, const Value& key);
    void Set(const LuaReference& table, const Value& key, const Value& value);
    int Length(const LuaReference& table);
    // By their keys: 1, 2, 3 … up to the length, the other numbers ascending, texts by their bytes, and then
    // the rest.
    std::vector<Pair> Pairs(const LuaReference& table);
    void Clear(const LuaReference& table);

private:
    friend class LuaReference;
    struct Library;
    using Clock = std::chrono::steady_clock;

    template <class Body>
    void Protect(const Body& body);
    lua_State* Thread() const;
    Value Read(lua_State* lua, int index);
    void Push(lua_State* lua, const Value& value);
    void Push(lua_State* lua, const LuaReference& reference);
    void FreeDropped(lua_State* lua);

    Settings settings_;
    lua_State* running_ = nullptr;  // the coroutine, or main_, that called into this program last
    std::size_t memory_ = 0;
    std::size_t memoryBefore_ = 0;  // the run
    std::int64_t instructions_ = 0;
    Clock::time_point deadline_;
    bool exhausted_ = false;
    std::string error_;
    std::string callStack_;
    std::mutex dropping_;
    std::vector<int> dropped_;  // slots of references that are gone
    // Behind all that it uses while it closes.
    std::unique_ptr<lua_State, void (*)(lua_State*)> main_;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::LuaReference);
DESCRIBE_TYPE(Varnis::LuaHostFunction);
