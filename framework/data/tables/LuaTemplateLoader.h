#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "framework/data/lua/ILuaAdapter.h"
#include "framework/data/tables/TemplateLoader.h"

namespace Varnis {

// The loader of the game. A workbook is a folder, "Map.xlsx", with a chunk of Lua for each sheet, "Item.lua":
//
//     return {
//         _key_ = {"Id", "Name", "Tags"},
//         [1001] = {1001, "Apple", {1, 2}},
//     }
//
// `_key_` names the field for each column; every other element is a row. Rows keep the order of the file if
// the file holds nothing but data (see ReadSheet). For any other file a warning is logged. A name in `_key_`
// that is no field of the class is logged as a warning, too. A cell that does not fit its field ends the load
// with an error that names the cell. LuaValues.h tells what cells can be.
class LuaTemplateLoader : public TemplateLoader {
public:
    static constexpr std::string_view KEY_TEXT = "_key_";
    // Whether a cell that gives null, such as an empty text for an object, clears its field. Otherwise the
    // field stays as it is.
    inline static bool CHECK_TYPE_ERROR = false;

    // Sheets run in a Lua system of this loader. What they print goes to the loader's log.
    explicit LuaTemplateLoader(ILuaAdapter& adapter);

    using TemplateLoader::LoadTemplates;
    int LoadTemplates(std::string_view xlsFile, std::string_view sheetName, const TypeInfo& dataType,
                      std::string_view keyField, const OnLoadTempaletData& onLoad) override;

    // Calls `onLoad` with the table of one sheet, or of each sheet of the workbook.
    using OnLoadLuaTable = std::function<void(std::string_view sheetName, const Ref<ILuaTable>& table)>;
    void LoadLuaTable(std::string_view xlsFile, std::string_view sheetName, const OnLoadLuaTable& onLoad);
    void LoadLuaTable(std::string_view xlsFile, const OnLoadLuaTable& onLoad) {
        LoadLuaTable(xlsFile, {}, onLoad);
    }

    void CheckLuaGC() override { luaSystem_->Update(); }

protected:
    void Disposing() override { luaSystem_->Dispose(); }

private:
    Ref<ILuaTable> LoadLuaFile(const std::string& luaPath);
    int LoadSheet(std::string_view xlsFile, std::string_view sheetFile, const TypeInfo& dataType,
                  std::string_view keyField, const OnLoadTempaletData& onLoad);

    const Ref<ILuaSystem> luaSystem_;
};

}  // namespace Varnis
