#pragma once

#include "framework/data/lua/ILuaAdapter.h"
#include "framework/data/lua/LuaState.h"

namespace Varnis {

// An adapter whose systems exchange values with each other and which gives the files that scripts come from.
//
// Whole numbers arrive as integers. Tables take int and text keys only; any other raises ArgumentException. A
// function that fails raises an Exception with the text "lua call error" and tells the error handler why.
// Dispose ends a system with all that came from it, and lets a wrapper go.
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
