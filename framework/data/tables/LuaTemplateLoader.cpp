#include "framework/data/tables/LuaTemplateLoader.h"

#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/data/tables/LuaValues.h"
#include "framework/data/tables/SheetReader.h"
#include "framework/io/Resource.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"

namespace Varnis {

namespace {

// Never destroyed, because tables that outlive their loader may still print.
Log::Logger& Logger() {
    static auto& log = *new Log::LazyLogger("LuaTemplateLoader");
    return log;
}

// The sheets of a workbook in the order in which its files are listed.
std::vector<std::string> SheetsOf(const std::string& folder) {
    constexpr std::string_view extension = ".lua";
    IO::ResourceNames names = IO::Resource::ListFiles(folder, false);
    if (!names) throw Exception("Template File Not Found : " + folder);
    std::vector<std::string> sheets;
    for (std::string& name : *names) {
        if (name.size() < extension.size()) continue;
        const std::size_t length = name.size() - extension.size();
        if (!CUtils::StringEqualsIgnoreCase(std::string_view(name).substr(length), extension)) continue;
        name.resize(length);
        sheets.push_back(std::move(name));
    }
    return sheets;
}

// Values as texts for error messages.
constexpr auto* const TextOf = &LuaValueToObject<Text>;

[[noreturn]] void ThrowAgain(std::string text, const std::exception& error) {
    throw Exception(std::move(text) + error.what(), std::current_exception());
}

}  // namespace

LuaTemplateLoader::LuaTemplateLoader(ILuaAdapter& adapter)
    : luaSystem_(adapter.CreateLuaSystem([](std::string_view text) { Logger().Info(text); },
                                         [](std::string_view text) { Logger().Error(text); })) {}

std::string LuaTemplateLoader::PathOf(std::string_view folder, std::string_view sheetFile) {
    return IO::Resource::FormatPath(Format("{0}/{1}.lua", folder, sheetFile));
}

Ref<ILuaTable> LuaTemplateLoader::LoadLuaFile(const std::string& luaPath) {
    const Text code = IO::Resource::LoadAllText(luaPath);
    if (code.IsNull()) throw Exception("Template File Not Found : " + luaPath);
    if (Ref<ILuaTable> table = ReadSheet(code, luaSystem_)) return table;
    try {
        const Value result = luaSystem_->DoString(code);
        if (result.AsObject() == nullptr) throw Exception("The file returned no table");
        Logger().WarnFormat(
            "The rows lose their order, because the sheet holds more than data, or a key twice : {0}",
            luaPath);
        return luaSystem_->CastToLuaTable(result);
    } catch (const std::exception& error) {
        ThrowAgain(luaPath + " :", error);
    }
}

void LuaTemplateLoader::LoadLuaTable(std::string_view xlsFile, std::string_view sheetName,
                                     const OnLoadLuaTable& onLoad) {
    const std::string folder = IO::Resource::FormatPath(xlsFile);
    try {
        const std::vector<std::string> sheets =
            sheetName.empty() ? SheetsOf(folder) : std::vector<std::string>{std::string(sheetName)};
        for (const std::string& sheet : sheets) {
            const std::string luaPath = PathOf(folder, sheet);
            try {
                onLoad(sheet, LoadLuaFile(luaPath));
            } catch (const std::exception& error) {
                ThrowAgain("sheetName=" + sheet + " file=" + luaPath + " : ", error);
            }
        }
    } catch (const std::exception& error) {
        ThrowAgain("Load Lua Error : " + folder + " : ", error);
    }
}

int LuaTemplateLoader::LoadTemplates(std::string_view xlsFile, std::string_view sheetName,
                                     const TypeInfo& dataType, std::string_view keyField,
                                     const OnLoadTempaletData& onLoad) {
    const std::string folder = IO::Resource::FormatPath(xlsFile);
    if (!sheetName.empty()) return LoadSheet(folder, sheetName, dataType, keyField, onLoad);
    int count = 0;
    for (const std::string& sheet : SheetsOf(folder))
        count += LoadSheet(folder, sheet, dataType, keyField, onLoad);
    return count;
}

int LuaTemplateLoader::LoadSheet(std::string_view xlsFile, std::string_view sheetName,
                                 const TypeInfo& dataType, std::string_view keyField,
                                 const OnLoadTempaletData& onLoad) {
    const std::string luaPath = PathOf(xlsFile, sheetName);
    const Ref<ILuaTable> table = LoadLuaFile(luaPath);
    const auto type = DynamicTypeFactory::Instance().GetTypeInfo(dataType);

    const auto keys = ObjectOf<ILuaTable>(table->Get(KEY_TEXT));
    if (keys == nullptr)
        throw Exception(Format("No Key Field '{0}' : Sheet={1} File={2}", KEY_TEXT, sheetName, xlsFile));
    HashMap<int, Ref<const IDynamicFieldInfo>> columns;
    keys->ForEach([&](const Value& column, const Value& name) {
        const auto field = type->GetField(name.ToString());
        if (field == nullptr) {
            Logger().WarnFormat("No field {0}.{1} : Sheet={2} File={3}", dataType.FullName(), name, sheetName,
                                xlsFile);
            return;
        }
        try {
            columns.Add(LuaValueToObject<std::int32_t>(column), field);
        } catch (const std::exception& error) {
            ThrowAgain(Format("Load Lua Head Error : dataType={0} field={1} entry={2} value={3} file={4} : ",
                              dataType.FullName(), field->Name(), TextOf(column), TextOf(name), luaPath),
                       error);
        }
    });

    int count = 0;
    table->ForEach([&](const Value& rowKey, const Value& row) {
        if (rowKey == Value(KEY_TEXT)) return;
        const auto cells = ObjectOf<ILuaTable>(row);
        if (cells == nullptr)
            throw Exception(Format("No row : dataType={0} entry={1} value={2} file={3}", dataType.FullName(),
                                   TextOf(rowKey), TextOf(row), luaPath));
        const Value data = type->CreateInstance();
        Value key;
        cells->ForEach([&](const Value& column, const Value& cell) {
            const Ref<const IDynamicFieldInfo>* const found =
                columns.Find(LuaValueToObject<std::int32_t>(column));
            if (found == nullptr) return;
            const IDynamicFieldInfo& field = **found;
            try {
                const Value value = LuaValueToFieldValue(cell, field);
                if (value.IsNull()) return;
                field.SetValue(data, value);
                if (field.Name() == keyField) key = value;
            } catch (const std::exception& error) {
                ThrowAgain(
                    Format("Load Lua Field Error : dataType={0} field={1} entry={2} cell={3} value={4} "
                           "file={5} : ",
                           dataType.FullName(), field.Name(), TextOf(rowKey), TextOf(column), TextOf(cell),
                           luaPath),
                    error);
            }
        });
        try {
            onLoad(sheetName, key, data);
        } catch (const std::exception& error) {
            if (!key.IsNull()) throw;
            ThrowAgain(Format("Row without a key : entry={0} file={1} : ", TextOf(rowKey), luaPath), error);
        }
        ++count;
    });
    return count;
}

}  // namespace Varnis
