#pragma once

#include "framework/data/lua/ILuaAdapter.h"
#include "framework/data/lua/LuaState.h"

namespace Varnis {

// An adapter whose systems can exchange values with each other, and which gives access to script files.
//
// Whole numbers come as integers. The keys of tables are ints and texts; any other key raises
// ArgumentException. A function that fails raises an Exception with the text "lua call error" and tells the
// error handler why. Dispose ends a system, and no object from it can be used afterwards. Dispose makes a
// single wrapper of a table or a function unusable.
class SorvuAdapter : public ILuaAdapter {
public:
    explicit SorvuAdapter(const LuaBudget& budget = {}) : budget_(budget) {}

    Ref<ILuaSystem> CreateLuaSystem(TextHandler logHandler, TextHandler errorHandler) override;
    void ClearFileCache() override;
    void RemoveFileCache(std::string_view file) override;
    std::optional<std::vector<std::uint8_t>> GetOrLoadFileBytes(std::string_view file) override;
    std::vector<const TypeInfo*> GetInnerTypes() const override;

private:
    const LuaBudget budget_;
};

}  // namespace Varnis
