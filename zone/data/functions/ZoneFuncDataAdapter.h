#pragma once

#include <string>

#include "framework/data/functions/LuaFuncDataManager.h"
#include "framework/data/lua/ILuaAdapter.h"
#include "zone/data/ZoneDataFactory.h"

namespace Orbel::Data {

// Gives a variant of the game function data: tables beside the data root, from which templates take values,
// and func_affect.xml in it, which tells what each function reaches. Its manager is that of the process.
//
//     void InitLuaFactory() override { ZoneFuncDataAdapter::Add(*this, lua, "/func"); }
class ZoneFuncDataAdapter {
public:
    // The listeners of the factory keep it. `luaDataSuffix` follows the path of the folder around the data
    // root.
    static void Add(ZoneDataFactory& factory, Varnis::ILuaAdapter& luaAdapter, std::string luaDataSuffix);

    // For Add.
    ZoneFuncDataAdapter(ZoneDataFactory& factory, Varnis::ILuaAdapter& luaAdapter, std::string luaDataSuffix);

private:
    const std::string luaFuncDataSuffix_;
    Varnis::LuaFuncDataManager manager_;
};

}  // namespace Orbel::Data
