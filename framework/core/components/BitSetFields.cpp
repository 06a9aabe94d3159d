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
    const auto found = values_.find(index);
    value = found != values_.end() ? found->second : Value();
    return ExistsField(index);
}

void BitSetFields::Clear() {
    mask_.Clear();
    values_.clear();
}

}  // namespace Varnis
