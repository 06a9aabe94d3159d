/*
 * Answers queries on design tables by calling functions of one Lua script, in a Lua system that is
 * built on demand. Queries go through TakeLuaSystem, which hands out the system together with its
 * held lock, and they call one another while they hold it, so the lock must be one that a thread
 * can take again. The overloads for a foreign system move the arguments in and the results out.
 * ResetLuaSystem drops the system, and the next query builds another.
 */
#include "framework/data/lua/LuaDataCenter.h"

#include <utility>

#include "framework/core/log/LazyLogger.h"
#include "framework/data/lua/LuaDataCenterCode.h"

namespace Varnis {

namespace {

Ref<LuaDataCenter>& Current() {
    static auto& center = *new Ref<LuaDataCenter>();
    return center;
}

}  // namespace

const Ref<LuaDataCenter>& LuaDataCenter::Instance() {
    return Current();
}

void LuaDataCenter::SetInstance(Ref<LuaDataCenter> center) {
    Current() = std::move(center);
}

Log::Logger& LuaDataCenter::Log() {
    static auto& log = *new Log::LazyLogger("LuaDataCenter");
    return log;
}

LuaDataCenter::LuaAccess LuaDataCenter::TakeLuaSystem() {
    std::unique_lock lock(locker_);
    if (system_ == nullptr) {
        const Ref<ILuaSystem> system =
            adapter_->CreateLuaSystem([](std::string_view text) { Log().Info(text); },
                                      [](std::string_view text) { Log().Error(text); });
        system->DoString(LuaDataCenterCode);
        hooks_ = system->CastToLuaTable(system->GetGlobalValue("__globalhooks_datacenter"));
        hooks_->Set("path_prefix", rootPath_);
        // get_source can only return what the script keeps because of this switch.
        hooks_->Set("store_source", true);
        finder_ = system->CastToLuaFunction(hooks_->Get("find"));
        // Assigned last: if the script or a lookup above raises an error, system_ is still null
        // and the next call starts over.
        system_ = system;
    }
    // Lock is the first member of LuaAccess and so the last to be destroyed: the references go
    // while it is still held.
    return {std::move(lock), system_, hooks_, finder_};
}

void LuaDataCenter::ResetLuaSystem() {
    std::scoped_lock lock(locker_);
    if (system_ == nullptr) return;
    // Cleared first: Dispose raises an error while the system runs a script.
    const Ref<ILuaSystem> system = std::exchange(system_, nullptr);
    std::exchange(finder_, nullptr)->Dispose();
    std::exchange(hooks_, nullptr)->Dispose();
    system->Dispose();
}

Value LuaDataCenter::CallLuaFunction(std::string_view key, const std::vector<Value>& args) {
    const LuaAccess access = TakeLuaSystem();
    return access.System->CastToLuaFunction(access.Hooks->Get(key))->Call(args);
}

Value LuaDataCenter::GetSourceTable(std::string_view key) {
    return CallLuaFunction("get_source", {key});
}

Value LuaDataCenter::GetSourceTable(ILuaSystem& lua, std::string_view key) {
    const LuaAccess access = TakeLuaSystem();
    const Value source = GetSourceTable(key);
    return access.System.Get() == &lua ? source : access.System->ConvertToTargetInnerObject(source, lua);
}

Value LuaDataCenter::GetData(std::string_view tbKey, const Value& id, std::int32_t limitCount) {
    // The temporary LuaAccess lives until the end of the statement, so the lock covers the whole
    // call.
    return TakeLuaSystem().Finder->Call({tbKey, id, limitCount});
}

Value LuaDataCenter::GetData(ILuaSystem& lua, std::string_view tbKey, const Value& id,
                             std::int32_t limitCount) {
    const LuaAccess access = TakeLuaSystem();
    if (access.System.Get() == &lua) return GetData(tbKey, id, limitCount);
    const Value moved = lua.ConvertToTargetInnerObject(id, *access.System);
    // adopt wraps functions from `lua`, which answer true and then their result, so that the
    // finder sees only the result.
    const Value data = GetData(tbKey, CallLuaFunction("adopt", {moved}), limitCount);
    return access.System->ConvertToTargetInnerObject(data, lua);
}

UnionValue LuaDataCenter::GetCLRData(std::string_view tbKey, const UnionValue& args,
                                     std::int32_t limitCount) {
    const LuaAccess access = TakeLuaSystem();
    const Value data = GetData(tbKey, access.System->UnionValueToInnerObject(args), limitCount);
    return access.System->InnerObjectToUnionValue(data);
}

std::optional<std::vector<std::uint8_t>> LuaDataCenter::GetFileBytes(std::string_view key) const {
    // No separator is added: the root "data/" and the key "item" give "data/item.lua", as does the
    // key "item.lua".
    std::string file = rootPath_ + std::string(key);
    if (!key.ends_with(".lua")) file += ".lua";
    return adapter_->GetOrLoadFileBytes(file);
}

}  // namespace Varnis
