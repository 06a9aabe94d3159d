#pragma once

#include <string>

#include "framework/data/functions/LuaFuncDataManager.h"
#include "framework/data/lua/ILuaAdapter.h"
#include "zone/data/ZoneDataFactory.h"

namespace Orbel::Data {

// Adds function data to a variant of the game: tables beside the data root, from which templates take values,
// and func_affect.xml in the data root, which lists the templates that each function changes.
//
//     void InitLuaFactory() override { ZoneFuncDataAdapter::Add(*this, lua, "/func"); }
class ZoneFuncDataAdapter {
public:
    // Adds listeners to the factory, which own the new adapter. `luaDataSuffix` is appended to the path of
    // the editor root, the folder that contains the data root.
    static void Add(ZoneDataFactory& factory, Varnis::ILuaAdapter& luaAdapter, std::string luaDataSuffix);

    // Use Add instead.
    ZoneFuncDataAdapter(ZoneDataFactory& factory, Varnis::ILuaAdapter& luaAdapter, std::string luaDataSuffix);

private:
    const std::string luaFuncDataSuffix_;
    Varnis::LuaFuncDataManager manager_;
};

}  // namespace Orbel::Data
