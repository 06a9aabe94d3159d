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

// Finds rows of design tables by the values of their columns, in Lua. A table is the module RootPath + its
// path, loaded and indexed when it is first asked for. Its rows are records: tables with a field for each
// column.
//
// The centre makes its Lua system when it first needs one. Any thread may call; what comes from Lua is used
// only while the caller holds what TakeLuaSystem gives.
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

    // The program's own; null as long as it sets none.
    static const Ref<LuaDataCenter>& Instance();
    static void SetInstance(Ref<LuaDataCenter> center);

    const std::string& RootPath() const noexcept { return rootPath_; }

    LuaAccess TakeLuaSystem();
    // The next call begins with a new system, which reads the tables again.
    void ResetLuaSystem();

    // Each gives an inner object of the centre's system, or of `lua`, from which `id` then comes, too.
    //
    // `id` is the key of a row, a function that says yes or no to a record, or a table with a value, or such
    // a function for values, for each column that counts. An empty one finds every record, under its key. The
    // other two give a list of at most `limitCount`; for functions that is at least one.
    Value GetData(std::string_view tbKey, const Value& id, std::int32_t limitCount);
    Value GetData(ILuaSystem& lua, std::string_view tbKey, const Value& id, std::int32_t limitCount);
    UnionValue GetCLRData(std::string_view tbKey, const UnionValue& args, std::int32_t limitCount);
    // The table as its file returns it; null when it cannot be loaded.
    Value GetSourceTable(std::string_view key);
    Value GetSourceTable(ILuaSystem& lua, std::string_view key);
    Value CallLuaFunction(std::string_view key, const std::vector<Value>& args);

    void PreLoad(std::string_view key) { CallLuaFunction("pre_load", {key}); }
    // The records are made anew from the files that were read.
    void ClearCache() { CallLuaFunction("clear_cache", {}); }
    void RemoveCache(std::string_view key) { CallLuaFunction("remove_cache", {key}); }

    // The file of a table.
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
