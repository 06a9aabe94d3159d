#include "tools/art/wanted/WantedArt.h"

#include "framework/core/util/Utf16.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "tables/sheets/ReadSheet.h"
#include "tables/sheets/References.h"

namespace Art {

using namespace Varnis;

WantedArt::WantedArt() {
    LumoraLuaAdapter adapter;
    TemplateLoader::SetInstance(MakeRef<LuaTemplateLoader>(adapter));
    Kavra::Data::GameSheets sheets;
    Kavra::Data::ForEachSheet(sheets, [this](const std::string& workbook, const char* sheet, auto& rows) {
        Kavra::Data::ReadSheet(TemplateLoader::XLSLoader("data/templates/templates_lua/" + workbook), sheet,
                               rows);
        const auto add = [this](const Value& row) {
            for (const Kavra::Data::Reference& reference : Kavra::Data::ReferencesOf(row))
                if (const auto item = reference.Mark.As<const PackageItemAttribute>())
                    Names[std::string(item->Package)].insert(reference.Name);
        };
        if constexpr (requires { rows.Values(); })
            for (const auto& row : rows.Values()) add(Value(row));
        else
            for (const auto& row : rows) add(Value(row));
    });
    for (const auto& row : sheets.AvatarTemplates.Values())
        Wears.push_back({std::string(row->Resource), row->Part});
}

void WriteNames(IOutput& output, const std::string& folder, const std::set<std::string>& names,
                const std::set<std::string>& placeholders) {
    std::string lines;
    for (const std::string& name : names) lines += name + (placeholders.contains(name) ? "?\n" : "\n");
    output.Write(folder + "/names.txt", BytesOf(lines));
}

}  // namespace Art
