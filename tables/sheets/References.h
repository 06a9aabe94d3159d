#pragma once

#include <string>
#include <vector>

#include "framework/core/types/Value.h"

namespace Kavra::Data {

// Something that a cell refers to.
struct Reference {
    std::string Column;                         // "reward.id"
    Varnis::Ref<const Varnis::Attribute> Mark;  // RowKey, PackageItem, MemberOf or LocalizationText
    std::string Name;                           // the key, the item, the member or the text
};

// All that a row of the design tables refers to, by the attributes of its columns. Tools use it, so that a
// new column needs no line in any of them.
std::vector<Reference> ReferencesOf(const Varnis::Value& row);

}  // namespace Kavra::Data
