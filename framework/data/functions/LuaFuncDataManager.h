#pragma once

#include "framework/data/functions/FuncDataManager.h"
#include "framework/data/tables/LuaTemplateLoader.h"

namespace Varnis {

// Reads functions from workbooks as LuaTemplateLoader does. The columns FuncID, FuncLevel, FuncName and
// FuncDesc describe the function; only the first has to be there. ".hp" is the value for the field hp, and
// ".hp@Boss" the one for types whose full name ends with "Boss". Every other column is an attribute.
//
// When a cell holds a list and the field a single value, the field gets the first element, or the one whose
// index stands in the object's reference to the function.
class LuaFuncDataManager : public FuncDataManager {
public:
    LuaFuncDataManager(Ref<const IO::IExternalizableFactory> codec, Ref<LuaTemplateLoader> luaLoader);
    ~LuaFuncDataManager() override;

    // The LuaFuncDataManager that was constructed last; null when it no longer exists.
    static LuaFuncDataManager* Instance() { return instance_; }

    // An error for one element is logged, and the next elements follow.
    bool ForEachFuncCellData(const FuncFieldCellData& cell, const OnFuncCellData& action) override;

protected:
    // The first bad row ends the load with an error that names the function.
    void LoadTemplatesInternal(std::string_view file, const OnLoadTemplate& onLoad) override;
    void FillDataFieldInternal(const Value& data, const IDynamicFieldInfo& field,
                               const FuncFieldCellData& cell, const FuncFields* ffields) override;
    void FillFromFuncInternal(const Value& data, const IDynamicFieldInfo& field,
                              const FuncFieldCellData& cell, const FuncFields* ffields) override;

private:
    static inline constinit LuaFuncDataManager* instance_ = nullptr;

    const Ref<LuaTemplateLoader> luaLoader_;
};

}  // namespace Varnis
