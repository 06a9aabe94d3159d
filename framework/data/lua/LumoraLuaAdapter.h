#pragma once

#include "framework/data/lua/ILuaAdapter.h"
#include "framework/data/lua/LuaState.h"

namespace Varnis {

// The adapter that the game loads its tables with. Every number comes as a double.
//
// Systems and functions live as long as something refers to them; Dispose does nothing to them. Dispose
// empties a table. Errors in scripts are LuaExceptions, for which FormatException gives the text with the
// call stack.
class LumoraLuaAdapter : public ILuaAdapter {
public:
    explicit LumoraLuaAdapter(const LuaBudget& budget = {}) : budget_(budget) {}

    // `errorHandler` is not used.
    Ref<ILuaSystem> CreateLuaSystem(TextHandler logHandler, TextHandler errorHandler) override;
    void ClearFileCache() override;
    void RemoveFileCache(std::string_view file) override;

private:
    const LuaBudget budget_;
};

}  // namespace Varnis
