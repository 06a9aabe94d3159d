#pragma once

#include <functional>

#include "framework/core/base/Ref.h"
#include "framework/core/components/BitSetFields.h"

namespace Varnis {

// Fields that both sides of a connection share. What this side sets is pending until Flush: reads give it
// already, and Flush returns it, to be sent. What the other side sends comes in through Merger. io covers the
// current values without the pending ones.
class DiffTrackingBitSetFields : public BitSetFields {
public:
    // Whether a received value may replace the present one.
    using CheckMergerHandler = std::function<bool(int index, const Value& value)>;
    using OnFieldChangedHandler = std::function<void(int index)>;

    bool ExistsField(int index) const override;
    // False, and nothing pending, when the field reads as an equal value already.
    bool SetField(int index, const Value& value) override;
    using BitSetFields::TryGetField;
    bool TryGetField(int index, Value& value) const override;
    int CurrentBitCount() const override;

    // Makes the pending values current. Returns a set of just these, or null when nothing is pending.
    Ref<BitSetFields> Flush();

    // Makes every field that is not null pending, so that the next Flush hands out all of them.
    void SetAllDirty();

    // Takes over the fields of `other`, lowest number first, as far as `predicate` agrees; a null one always
    // does. Calls `changed` after each, also when the value was the same. With `flushNow` the values are
    // current at once and never sent back; otherwise they are pending like values of this side.
    void Merger(const BitSetFields& other, bool flushNow, const CheckMergerHandler& predicate,
                const OnFieldChangedHandler& changed);

private:
    // Null when nothing is pending.
    Ref<BitSetFields> changed_;
};

}  // namespace Varnis
