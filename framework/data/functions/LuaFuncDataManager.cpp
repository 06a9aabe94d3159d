#include "framework/data/functions/LuaFuncDataManager.h"

#include <algorithm>
#include <filesystem>

#include "framework/core/types/Convert.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/core/util/Format.h"
#include "framework/data/tables/LuaTableMeta.h"
#include "framework/data/tables/LuaValues.h"
#include "framework/io/files/CFiles.h"

namespace Varnis {

namespace {

using FuncFields = FuncTable::FuncFields;
using ValueTable = LuaTableMeta::ValueTable;

// The name of a folder on the disk, without the path to it; any other path as it is.
std::string ShortNameOf(std::string_view file) {
    std::error_code error;
    if (!std::filesystem::is_directory(file, error)) return std::string(file);
    return std::filesystem::path(IO::CFiles::FullName(file)).filename().string();
}

// ".hp@Boss" is a cell for the field "hp".
void AddCell(FuncDataTemplate& row, std::string_view column, const Value& data) {
    const std::size_t at = column.rfind('@');
    const Text type = at != std::string_view::npos ? Text(column.substr(at + 1)) : nullptr;
    const Text field = column.substr(1, at - 1);
    if (!row.FieldsTable.ContainsKey(field)) row.FieldsTable.Add(field, {});
    row.FieldsTable.Find(field)->push_back({row, field, type, data});
}

const TypeInfo& DeclaringType(const TypeInfo& type, const FieldInfo& field) {
    const auto isSame = [&](const FieldInfo& own) { return &own == &field; };
    return std::ranges::any_of(type.OwnFields(), isSame) || type.Base() == nullptr
               ? type
               : DeclaringType(*type.Base(), field);
}

// The part of a cell that goes into the field.
Value PartFor(const IDynamicFieldInfo& field, const Value& cell, const FuncFieldIndex* index) {
    const auto table = ObjectOf<ValueTable>(cell);
    if (table == nullptr) return cell;
    if (index == nullptr)
        return ReflectionExt::IsPrimitiveData(field.MemberType()) ? table->FirstValue() : cell;
    return index->IsInclude ? table->Values()[index->Index + 1] : cell;
}

Value ValueFor(const Value& data, const IDynamicFieldInfo& field, const FuncFieldCellData& cell,
               const FuncFieldIndex* index) {
    try {
        return LuaValueToFieldValue(PartFor(field, cell.FieldData, index), field);
    } catch (const std::exception& error) {
        throw Exception(
            Format("data={0} fieldName={1} fieldType={2} fieldValue={3} xls={4}: {5}",
                   DeclaringType(data.Type(), field.Field()).FullName(), field.Name(),
                   field.MemberType().FullName(), cell.FieldData, cell.Table.FileName, error.what()),
            std::current_exception());
    }
}

}  // namespace

LuaFuncDataManager::LuaFuncDataManager(Ref<const IO::IExternalizableFactory> codec,
                                       Ref<LuaTemplateLoader> luaLoader)
    : FuncDataManager(std::move(codec)), luaLoader_(std::move(luaLoader)) {
    instance_ = this;
}

LuaFuncDataManager::~LuaFuncDataManager() {
    if (instance_ == this) instance_ = nullptr;
}

void LuaFuncDataManager::LoadTemplatesInternal(std::string_view file, const OnLoadTemplate& onLoad) {
    const std::string shortName = ShortNameOf(file);
    const auto loadRow = [&](std::string_view sheetName, const LuaTableMeta::Row& row) {
        const auto cellOr = [&](std::string_view name, const Value& missing) {
            const Value cell = row.Get(name);
            return cell.IsNull() ? missing : cell;
        };
        const Value id = row.Get("FuncID");
        if (id.IsNull()) throw Exception("FuncID not exist");
        const Value name = cellOr("FuncName", id);
        const Value level = cellOr("FuncLevel", 0);
        const Value desc = cellOr("FuncDesc", id);
        try {
            auto temp = MakeRef<FuncDataTemplate>();
            temp->FuncID = LuaValueToObject<Text>(id);
            temp->FuncLevel = LuaValueToObject<std::int32_t>(level);
            temp->FuncName = LuaValueToObject<Text>(name);
            temp->FuncDesc = LuaValueToObject<Text>(desc);
            temp->SheetName = sheetName;
            temp->FileName = shortName;
            temp->FilePath = file;
            for (const auto& [column, cell] : row.Cells()) {
                if (column == "FuncID" || column == "FuncName" || column == "FuncLevel" ||
                    column == "FuncDesc")
                    continue;
                if (column.View().starts_with('.')) {
                    AddCell(*temp, column, cell);
                } else {
                    temp->Attributes.Add(column, LuaValueToObject(cell));
                }
            }
            onLoad(temp);
        } catch (const std::exception& error) {
            throw Exception(Format("FuncID={0} FuncLevel={1} FuncName={2} FuncFile={3}: {4}", id, level, name,
                                   file, error.what()),
                            std::current_exception());
        }
    };
    luaLoader_->LoadLuaTable(file, [&](std::string_view sheetName, const Ref<ILuaTable>& table) {
        const LuaTableMeta meta(*table);
        for (const auto& [key, row] : meta.Rows()) loadRow(sheetName, row);
    });
    luaLoader_->CheckLuaGC();
}

void LuaFuncDataManager::FillDataFieldInternal(const Value& data, const IDynamicFieldInfo& field,
                                               const FuncFieldCellData& cell, const FuncFields* ffields) {
    const Ref<FuncFieldIndex> index = ffields != nullptr ? ffields->GetFieldIndex(field.Name()) : nullptr;
    if (index != nullptr && index->IsExclude) return;
    const Value value = ValueFor(data, field, cell, index.Get());
    const auto change = [&](auto operation) {
        const Decimal result = operation(ConvertTo<Decimal>(field.GetValue(data)), ConvertTo<Decimal>(value));
        field.SetValue(data, Convert(result, field.MemberType()));
    };
    switch (index != nullptr ? index->OP : FieldOperation::SET) {
        case FieldOperation::SET:
            return field.SetValue(data, value);
        case FieldOperation::ADD:
            return change(std::plus<Decimal>());
        case FieldOperation::SUB:
            return change(std::minus<Decimal>());
    }
}

void LuaFuncDataManager::FillFromFuncInternal(const Value& data, const IDynamicFieldInfo& field,
                                              const FuncFieldCellData& cell, const FuncFields* ffields) {
    const Ref<FuncFieldIndex> index = ffields != nullptr ? ffields->GetFieldIndex(field.Name()) : nullptr;
    if (index == nullptr || index->OP == FieldOperation::SET)
        FillDataFieldInternal(data, field, cell, ffields);
}

bool LuaFuncDataManager::ForEachFuncCellData(const FuncFieldCellData& cell, const OnFuncCellData& action) {
    const auto table = ObjectOf<ValueTable>(cell.FieldData);
    if (table == nullptr) return false;
    for (const auto& [key, value] : table->Values()) {
        try {
            action(LuaValueToObject<std::int32_t>(key) - 1, value);
        } catch (const std::exception& error) {
            log_.Error(error);
        }
    }
    return true;
}

}  // namespace Varnis
