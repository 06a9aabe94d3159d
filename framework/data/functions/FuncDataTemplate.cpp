#include "framework/data/functions/FuncDataTemplate.h"

#include <algorithm>

namespace Varnis {

std::string FuncFieldCellData::ToString() const {
    return FieldType.IsNullOrEmpty() ? FieldName.Str() : FieldName.Str() + "@" + FieldType.Str();
}

const FuncFieldCellData* FuncDataTemplate::FindCell(const TypeInfo& ownerType,
                                                    std::string_view fieldName) const {
    const std::vector<FuncFieldCellData>* const cells = FieldsTable.Find(fieldName);
    if (cells == nullptr) return nullptr;
    const auto found = std::ranges::find_if(
        *cells, [&](const FuncFieldCellData& cell) { return cell.AcceptType(ownerType); });
    return found != cells->end() ? &*found : nullptr;
}

}  // namespace Varnis
