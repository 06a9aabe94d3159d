#include "framework/core/components/DiffTrackingBitSetFields.h"

#include <algorithm>
#include <utility>

namespace Varnis {

bool DiffTrackingBitSetFields::ExistsField(int index) const {
    return (changed_ && changed_->ExistsField(index)) || BitSetFields::ExistsField(index);
}

bool DiffTrackingBitSetFields::TryGetField(int index, Value& value) const {
    return (changed_ && changed_->TryGetField(index, value)) || BitSetFields::TryGetField(index, value);
}

bool DiffTrackingBitSetFields::SetField(int index, const Value& value) {
    Value present;
    if (TryGetField(index, present) && present == value) return false;
    if (!changed_) changed_ = MakeRef<BitSetFields>();
    return changed_->SetField(index, value);
}

int DiffTrackingBitSetFields::CurrentBitCount() const {
    return std::max(BitSetFields::CurrentBitCount(), changed_ ? changed_->CurrentBitCount() : 0);
}

Ref<BitSetFields> DiffTrackingBitSetFields::Flush() {
    const Ref<BitSetFields> changed = std::exchange(changed_, nullptr);
    if (!changed) return nullptr;
    changed->ForEachField([this](int index, const Value& value) { BitSetFields::SetField(index, value); });
    return changed;
}

void DiffTrackingBitSetFields::SetAllDirty() {
    Flush();
    auto all = MakeRef<BitSetFields>();
    ForEachField([&all](int index, const Value& value) {
        if (!value.IsNull()) all->SetField(index, value);
    });
    if (!all->IsEmpty()) changed_ = all;
}

void DiffTrackingBitSetFields::Merger(const BitSetFields& other, bool flushNow,
                                      const CheckMergerHandler& predicate,
                                      const OnFieldChangedHandler& changed) {
    other.ForEachField([&](int index, const Value& value) {
        if (predicate && !predicate(index, value)) return;
        if (flushNow)
            BitSetFields::SetField(index, value);
        else
            SetField(index, value);
        changed(index);
    });
}

}  // namespace Varnis
