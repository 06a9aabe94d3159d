#pragma once

#include <map>

#include "framework/core/components/BitSetVector.h"
#include "framework/core/types/Convert.h"

namespace Varnis {

// Numbered fields of any type, of which only a few may be present. A present field may hold null. A high
// number costs no more than one bit for each number below it.
class BitSetFields {
public:
    BitSetFields() = default;
    BitSetFields(const BitSetFields&) = delete;
    BitSetFields& operator=(const BitSetFields&) = delete;
    virtual ~BitSetFields() = default;

    virtual bool ExistsField(int index) const { return mask_.Get(index); }

    // False, and no change, when the field is present with an equal value.
    virtual bool SetField(int index, const Value& value);

    // Whether the field is present; `value` is null when it is not.
    virtual bool TryGetField(int index, Value& value) const;

    // Reads a field as a T. Numbers and texts of another type are converted; what cannot be converted raises
    // the error of ConvertTo. Null reads as T's default, and so does an absent field.
    template <class T>
    bool TryGetField(int index, T& value) const {
        value = T();
        Value stored;
        if (!TryGetField(index, stored)) return false;
        if (!stored.IsNull()) value = ConvertTo<T>(stored);
        return true;
    }

    // The field's value, or T's default.
    template <class T>
    T GetField(int index) const {
        T value{};
        TryGetField(index, value);
        return value;
    }

    // Calls visit(index, value) for every present field, lowest number first. `visit` may change the fields.
    template <class Visit>
    void ForEachField(Visit visit) const {
        Value value;
        for (int index = 0; index < CurrentBitCount(); ++index) {
            if (TryGetField(index, value)) visit(index, value);
        }
    }

    void Clear();

    bool IsEmpty() const { return mask_.IsEmpty(); }
    // No field at or above this number is present.
    virtual int CurrentBitCount() const { return mask_.CurrentBitCount(); }

    // Which fields are present, then the value of each, lowest number first.
    template <class Archive>
    void io(Archive& archive) {
        mask_.io(archive);
        // When reading: drops the old values of fields that are no longer present.
        std::erase_if(values_, [this](const auto& field) { return !mask_.Get(field.first); });
        for (int index = 0; index < mask_.CurrentBitCount(); ++index) {
            if (!mask_.Get(index)) continue;
            const auto field = values_.try_emplace(index).first;
            archive.RawData(field->second);
            if (field->second.IsNull()) values_.erase(field);
        }
    }

private:
    BitSetVector mask_;
    // The values of the present fields that are not null.
    std::map<int, Value> values_;
};

}  // namespace Varnis
