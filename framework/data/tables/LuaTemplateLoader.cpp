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

constexpr std::string_view Extension = ".lua";

std::string_view SheetOf(std::string_view sheetFile) {
    return sheetFile.substr(0, sheetFile.size() - Extension.size());
}

// The file of one sheet. Without a name, those of all sheets of the workbook, in the order of the folder.
std::vector<std::string> SheetFiles(const std::string& folder, std::string_view sheetName) {
    if (!sheetName.empty()) return {std::string(sheetName).append(Extension)};
    IO::ResourceNames names = IO::Resource::ListFiles(folder, false);
    if (!names) throw Exception("Template File Not Found : " + folder);
    std::erase_if(*names, [](std::string_view name) {
        return name.size() < Extension.size() ||
               !CUtils::StringEqualsIgnoreCase(name.substr(name.size() - Extension.size()), Extension);
    });
    return *std::move(names);
}

std::string PathOf(std::string_view folder, std::string_view sheetFile) {
    return IO::Resource::FormatPath(Format("{0}/{1}", folder, sheetFile));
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
        for (const std::string& file : SheetFiles(folder, sheetName)) {
            const std::string luaPath = PathOf(folder, file);
            try {
                onLoad(SheetOf(file), LoadLuaFile(luaPath));
            } catch (const std::exception& error) {
                ThrowAgain(Format("sheetName={0} file={1} : ", SheetOf(file), luaPath), error);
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
    int count = 0;
    for (const std::string& file : SheetFiles(folder, sheetName))
        count += LoadSheet(folder, file, dataType, keyField, onLoad);
    return count;
}

int LuaTemplateLoader::LoadSheet(std::string_view xlsFile, std::string_view sheetFile,
                                 const TypeInfo& dataType, std::string_view keyField,
                                 const OnLoadTempaletData& onLoad) {
    const std::string_view sheetName = SheetOf(sheetFile);
    const std::string luaPath = PathOf(xlsFile, sheetFile);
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
                if (value.IsNull() && !CHECK_TYPE_ERROR) return;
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
