#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/core/log/Logger.h"
#include "framework/core/threading/Monitor.h"
#include "framework/data/lua/ILuaAdapter.h"

namespace Varnis {

// Finds rows of design tables by the values of their columns, in Lua. A table is the Lua module RootPath +
// its path, which is loaded and indexed on first use. Each row becomes a record: a Lua table with a field for
// each column.
//
// The Lua system is made on first use. Any thread may call the functions. Objects that come from Lua may only
// be used while the caller holds the lock that TakeLuaSystem gives.
class LuaDataCenter : public Disposable {
public:
    struct LuaAccess {
        std::unique_lock<Monitor> Lock;
        Ref<ILuaSystem> System;
        Ref<ILuaTable> Hooks;  // the functions of the script that runs in the system
        Ref<ILuaFunction> Finder;
    };

    LuaDataCenter(Ref<ILuaAdapter> adapter, std::string root)
        : adapter_(std::move(adapter)), rootPath_(std::move(root)) {}

    // The data centre of the program; null until one is set.
    static const Ref<LuaDataCenter>& Instance();
    static void SetInstance(Ref<LuaDataCenter> center);

    const std::string& RootPath() const noexcept { return rootPath_; }

    LuaAccess TakeLuaSystem();
    // Ends the Lua system. The next call makes a new one, which loads the tables again.
    void ResetLuaSystem();

    // GetData finds records by `id`. The key of a row gives that record, or null. A function that says yes or
    // no to a record gives a list of records. So does a table: for each column that counts, it holds the
    // value to look for, or a function that says yes or no to a value. An empty table gives all records by
    // their keys.
    //
    // A list has at most `limitCount` records. With a function for records the limit is never less than one.
    //
    // Results are inner objects (see ILuaSystem) of the centre's own system, or of `lua` where that is given;
    // `id` then comes from `lua` as well.
    Value GetData(std::string_view tbKey, const Value& id, std::int32_t limitCount);
    Value GetData(ILuaSystem& lua, std::string_view tbKey, const Value& id, std::int32_t limitCount);
    UnionValue GetCLRData(std::string_view tbKey, const UnionValue& args, std::int32_t limitCount);
    // The table as its file returns it; null when it cannot be loaded.
    Value GetSourceTable(std::string_view key);
    Value GetSourceTable(ILuaSystem& lua, std::string_view key);
    Value CallLuaFunction(std::string_view key, const std::vector<Value>& args);

    void PreLoad(std::string_view key) { CallLuaFunction("pre_load", {key}); }
    // Forgets all records, or those of one table. They are made again from the Lua modules that are loaded.
    void ClearCache() { CallLuaFunction("clear_cache", {}); }
    void RemoveCache(std::string_view key) { CallLuaFunction("remove_cache", {key}); }

    // The content of a table's file; nothing when it cannot be read.
    std::optional<std::vector<std::uint8_t>> GetFileBytes(std::string_view key) const;

protected:
    void Disposing() override { ResetLuaSystem(); }

private:
    static Log::Logger& Log();

    const Ref<ILuaAdapter> adapter_;
    const std::string rootPath_;
    Monitor locker_;
    Ref<ILuaSystem> system_;
    Ref<ILuaTable> hooks_;
    Ref<ILuaFunction> finder_;
};

}  // namespace Varnis
