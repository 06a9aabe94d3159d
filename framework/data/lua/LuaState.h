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
    // The text, and the call stack below it.
    std::string FullText() const { return callStack_.empty() ? Message() : Message() + '\n' + callStack_; }

private:
    std::string callStack_;
};

// Keeps a Lua value alive that C++ cannot hold itself: a table, a function or a coroutine. Several references
// may stand for one table. Any thread may destroy a reference.
class LuaReference final : public Object {
public:
    explicit LuaReference(Ref<LuaState> state) : state_(std::move(state)) {}
    ~LuaReference() override;
    const TypeInfo& GetType() const override;

    const Ref<LuaState>& State() const noexcept { return state_; }
    bool IsTable() const noexcept { return kind_ == Kind::Table; }
    bool IsFunction() const noexcept { return kind_ == Kind::Function; }
    // Equal for all references to one table or function, as long as one of these references exists.
    const void* Address() const noexcept { return address_; }

private:
    friend class LuaState;
    enum class Kind : std::uint8_t { Other, Table, Function };

    const Ref<LuaState> state_;
    const void* address_ = nullptr;
    int slot_ = -1;  // -1 means none
    Kind kind_ = Kind::Other;
};

// A C++ function that can be given to Lua, where scripts call it. An exception from it becomes an error in
// the script.
class LuaHostFunction final : public Object {
public:
    using Function = std::function<std::vector<Value>(const std::vector<Value>& arguments)>;

    explicit LuaHostFunction(Function function) : Call(std::move(function)) {}
    const TypeInfo& GetType() const override;

    const Function Call;
};

// The limits for one run of a script. A script that never ends, or that needs ever more memory, fails like
// any other broken script. One thing cannot be interrupted: the search for a pattern in a text, which a
// hostile pattern can make endless.
struct LuaBudget {
    std::int64_t Instructions = 200'000'000;       // 16 bytes of new memory count as one more
    std::size_t Memory = std::size_t{1024} << 20;  // bytes, on top of what the state held before
    std::chrono::milliseconds Time{30'000};        // catches scripts whose single instructions take long
};

// One Lua 5.4 interpreter with its globals, made safe for scripts from outside. Scripts are texts, never
// precompiled. They reach neither files nor programs, except for the script files that `require`, `dofile`
// and `loadfile` get from the ScriptLoader.
//
// Values in Lua are null, truth values, numbers and texts; everything else is a LuaReference. Members of
// enumerations become numbers in Lua, times and bytes become texts. A value that Lua cannot hold raises
// NotSupportedException, and so does a reference of another state.
//
// Only one thread at a time may use a state and its references. The state closes when the last of them is
// gone.
class LuaState : public std::enable_shared_from_this<LuaState> {
public:
    using Pair = std::pair<Value, Value>;

    struct Settings {
        std::function<void(std::string_view text)> Print = nullptr;  // what scripts print, and their warnings
        // Whether integers come from Lua as std::int64_t. Otherwise every number comes as a double.
        bool KeepIntegers = false;
        LuaBudget Budget = {};
    };

    explicit LuaState(Settings settings);
    LuaState(const LuaState&) = delete;
    LuaState& operator=(const LuaState&) = delete;

    // Closes the state while there are still references to it. Afterwards every use raises
    // ObjectDisposedException, but references can still be destroyed.
    void Close();
    // Frees everything that no script and no reference can reach any more.
    void Collect();

    // Run, RunFile and Call give the first result. Any error in a script raises LuaException.
    Value Run(std::string_view code);
    Value RunFile(std::string_view file);
    Value Call(const LuaReference& function, const std::vector<Value>& arguments);

    // The value as it comes back when it has been given to Lua.
    Value PassThrough(const Value& value);
    Value GetGlobal(std::string_view name);
    void SetGlobal(std::string_view name, const Value& value);

    // ---- Tables, without regard to metatables

    Ref<LuaReference> NewTable();
    Value Get(const LuaReference& table, const Value& key);
    void Set(const LuaReference& table, const Value& key, const Value& value);
    int Length(const LuaReference& table);
    // All entries, sorted by keys: 1, 2, 3 … up to the length, the other numbers ascending, texts by their
    // bytes, then the rest.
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
    std::size_t memoryBefore_ = 0;  // when the run began
    std::int64_t instructions_ = 0;
    Clock::time_point deadline_;
    bool exhausted_ = false;
    std::string error_;
    std::string callStack_;
    std::mutex dropping_;
    std::vector<int> dropped_;  // slots of references that are gone
    // The last member: when it closes the state, it still uses the others.
    std::unique_ptr<lua_State, void (*)(lua_State*)> main_;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::LuaReference);
DESCRIBE_TYPE(Varnis::LuaHostFunction);
