#pragma once

#include <concepts>

#include "protocol/messages/analytics/Analytics.schema.h"

namespace Kavra::Data::BI::BIExtensions {

// Makes a new record of class T about the same character.
template <std::derived_from<BICharacter> T>
Varnis::Ref<T> Create(const BICharacter& info) {
    auto record = Varnis::MakeRef<T>();
    record->Copy(info);
    return record;
}

}  // namespace Kavra::Data::BI::BIExtensions
