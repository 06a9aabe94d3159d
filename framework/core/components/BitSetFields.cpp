#include "framework/core/components/BitSetFields.h"

namespace Varnis {

bool BitSetFields::SetField(int index, const Value& value) {
    Value present;
    if (TryGetField(index, present) && present == value) return false;
    mask_.Set(index, true);
    if (value.IsNull())
        values_.erase(index);
    else
        values_.insert_or_assign(index, value);
    return true;
}

bool BitSetFields::TryGetField(int index, Value& value) const {
    value = Value();
    if (!ExistsField(index)) return false;
    const auto found = values_.find(index);
    if (found != values_.end()) value = found->second;
    return true;
}

void BitSetFields::Clear() {
    mask_.Clear();
    values_.clear();
}

}  // namespace Varnis
