#pragma once

#include "framework/data/lua/ILuaAdapter.h"
#include "framework/data/lua/LuaState.h"

namespace Varnis {

// The adapter that the game loads its tables with. Every number is a double, whatever Lua holds it as.
//
// Its systems and functions live as long as something refers to them; Dispose does nothing to them. That of a
// table empties it. Errors in scripts arrive as LuaException, and `FormatException` knows them.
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
