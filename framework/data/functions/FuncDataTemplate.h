#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"

namespace Varnis {

struct FuncDataTemplate;

// A cell in the row of a function: a value for the field `FieldName`.
struct FuncFieldCellData {
    const FuncDataTemplate& Table;  // the row of this cell
    Text FieldName;
    Text FieldType;   // the end of the full name of the object's type; empty for every type
    Value FieldData;  // as it stands in the workbook, not yet converted to the type of the field

    bool AcceptType(const TypeInfo& ownerType) const { return ownerType.FullName().ends_with(FieldType); }
    // For example "hp@Boss".
    std::string ToString() const;
};

// A row of the function design data: one function at one level.
struct FuncDataTemplate {
    FuncDataTemplate() = default;
    FuncDataTemplate(const FuncDataTemplate&) = delete;
    FuncDataTemplate& operator=(const FuncDataTemplate&) = delete;

    Text FuncID;
    std::int32_t FuncLevel = 0;
    Text FuncName;
    Text FuncDesc;
    Text SheetName;
    Text FileName;
    Text FilePath;
    // By field name. A field has several cells when objects of different types get different values.
    HashMap<Text, std::vector<FuncFieldCellData>> FieldsTable;
    HashMap<Text, Value> Attributes;

    // The first cell for this field that is meant for `ownerType`; null when there is none.
    const FuncFieldCellData* FindCell(const TypeInfo& ownerType, std::string_view fieldName) const;
    bool AcceptField(const TypeInfo& ownerType, std::string_view fieldName) const {
        return FindCell(ownerType, fieldName) != nullptr;
    }
    // The name and the FuncID, as in "Fire(fire)".
    std::string ToString() const { return FuncName.Str() + "(" + FuncID.Str() + ")"; }
};

}  // namespace Varnis
