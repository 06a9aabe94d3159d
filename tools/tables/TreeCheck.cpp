#include "tools/tables/TreeCheck.h"

#include <algorithm>
#include <functional>
#include <iostream>
#include <set>
#include <string_view>

#include "framework/core/util/Format.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "framework/data/tables/SheetReader.h"
#include "framework/data/tables/TemplateDataCenter.h"
#include "framework/io/Resource.h"
#include "tools/tables/SampleRows.schema.h"
#include "tools/tables/SheetText.h"

namespace Tools::Tables {

using namespace Varnis;
using XLSLoader = TemplateLoader::XLSLoader;

namespace {

// The sheets whose rows have a class.
struct KnownSheet {
    std::string_view Workbook;
    std::string_view Sheet;
    const TypeInfo& Row;
    std::function<int(const XLSLoader&)> Load;
};

template <class K, class T>
KnownSheet Known(std::string_view workbook, std::string_view sheet, std::string_view keyField) {
    return {workbook, sheet, TypeOf<T>(),
            [=](const XLSLoader& file) { return file.LoadTemplates<K, T>(keyField, sheet).Count(); }};
}

const std::vector<KnownSheet>& KnownSheets() {
    static const std::vector<KnownSheet> sheets{
        Known<int, ItemInfo>("Item.xlsx", "Item", "Id"),
        Known<int, Drop>("Item.xlsx", "Drop", "Id"),
        Known<std::uint32_t, Avatar>("Item.xlsx", "Avatar", "Id"),
        Known<Text, Recharge>("Store.xlsx", "Recharge", "ProductId"),
        Known<int, Position>("Common.xlsx", "Position", "Id"),
    };
    return sheets;
}

std::set<std::string> Sorted(const IO::ResourceNames& names) {
    return names ? std::set<std::string>(names->begin(), names->end()) : std::set<std::string>();
}

std::string CountOf(int count, std::string_view what) {
    return Format(count == 1 ? "{0} {1}" : "{0} {1}s", count, what);
}

class Check {
public:
    explicit Check(const std::string& root) : root_(root) {}

    void Workbook(const std::string& name) {
        std::cout << name << '\n';
        for (const std::string& sheet : SheetsOf(name)) {
            std::vector<std::string> doubts;
            std::string result;
            try {
                result = Sheet(name, sheet, doubts);
            } catch (const std::exception& error) {
                ++errors;
                result = std::string("error\n        ") + error.what();
            }
            std::cout << Format("    {0,-20} {1}\n", sheet, result);
            for (const std::string& doubt : doubts) std::cout << "        warning: " << doubt << '\n';
            ++sheets;
            warnings += static_cast<int>(doubts.size());
        }
    }

    int sheets = 0;
    int errors = 0;
    int warnings = 0;

private:
    // Those that are there, and those that the game wants.
    std::set<std::string> SheetsOf(const std::string& workbook) const {
        std::set<std::string> names;
        for (const std::string& file : Sorted(IO::Resource::ListFiles(root_ + "/" + workbook, false)))
            if (file.ends_with(".lua")) names.insert(file.substr(0, file.size() - 4));
        for (const KnownSheet& known : KnownSheets())
            if (known.Workbook == workbook) names.emplace(known.Sheet);
        return names;
    }

    // What there is to say of its rows.
    std::string Sheet(const std::string& workbook, const std::string& sheet,
                      std::vector<std::string>& doubts) const {
        const auto known = std::ranges::find_if(KnownSheets(), [&](const KnownSheet& candidate) {
            return candidate.Workbook == workbook && candidate.Sheet == sheet;
        });
        const bool isKnown = known != KnownSheets().end();
        const std::string folder = root_ + "/" + workbook;
        int rows = 0;
        loader_->LoadLuaTable(folder, sheet, [&](std::string_view, const Ref<ILuaTable>& table) {
            for (const Column& column : ColumnsOf(*table))
                if (isKnown && known->Row.Field(column.Name) == nullptr)
                    doubts.push_back("the class has no field " + column.Name);
            ForEachRow(*table, [&](const Value&, const ILuaTable&) { ++rows; });
        });
        if (ReadSheet(IO::Resource::LoadAllText(folder + "/" + sheet + ".lua"), nullptr) == nullptr)
            doubts.push_back("the sheet holds more than data, or a key twice, so its rows lose their order");
        if (!isKnown) return Format("{0,11}", CountOf(rows, "row"));
        return Format("{0,11} of {1}", CountOf(known->Load(XLSLoader(folder)), "row"), known->Row.FullName());
    }

    const std::string root_;
    const Ref<TemplateLoader> installed_ = TemplateLoader::Instance();
    const Ref<LuaTemplateLoader> loader_ = installed_.Cast<LuaTemplateLoader>();
};

// As the game does it: one listener for each workbook, one reload.
int LoadAsTheGame(const std::string& root) {
    TemplateDataCenter center(root + "/");
    int rows = 0;
    std::string_view last;
    for (const KnownSheet& sheet : KnownSheets()) {
        if (sheet.Workbook == last) continue;
        last = sheet.Workbook;
        center.ListenLoader(last, [&rows, workbook = last](const XLSLoader& file) {
            for (const KnownSheet& known : KnownSheets())
                if (known.Workbook == workbook) rows += known.Load(file);
        });
    }
    center.ReloadAll();
    return rows;
}

}  // namespace

bool CheckTree(const std::string& dataRoot) {
    ILuaAdapter::SetDefaultAdapter(MakeRef<LumoraLuaAdapter>());
    TemplateLoader::SetInstance(MakeRef<LuaTemplateLoader>(*ILuaAdapter::DefaultAdapter()));

    const std::string root = dataRoot + "/templates/templates_lua";
    std::set<std::string> workbooks = Sorted(IO::Resource::ListDirectories(root, false));
    workbooks.erase("lang");  // texts by language
    Check check(root);
    for (const std::string& workbook : workbooks) check.Workbook(workbook);
    std::cout << Format("{0}, {1}: {2}, {3}\n", CountOf(static_cast<int>(workbooks.size()), "workbook"),
                        CountOf(check.sheets, "sheet"), CountOf(check.errors, "error"),
                        CountOf(check.warnings, "warning"));
    if (workbooks.empty()) std::cout << "There are no tables in " << root << ".\n";
    if (check.errors > 0 || workbooks.empty()) return false;

    const bool hasAllKnown = std::ranges::all_of(KnownSheets(), [&](const KnownSheet& sheet) {
        return workbooks.contains(std::string(sheet.Workbook));
    });
    if (hasAllKnown) std::cout << Format("The game would start with {0} rows.\n", LoadAsTheGame(root));
    return true;
}

}  // namespace Tools::Tables
