#pragma once

#include "zone/data/Basics.h"

namespace Orbel::Data {

struct IPropertiesData;
struct IPropertiesOwner;

// What IPropertiesOwner::MakeProperties gives to a field: a new record of the current variant for that owner.
// It is null when the variant's record is not of the kind that the field holds.
class NewProperties {
public:
    explicit NewProperties(const IPropertiesOwner& owner) : owner_(owner) {}

    template <class T>
    operator Ref<T>() const {
        return Make().template As<T>();
    }

private:
    Ref<IPropertiesData> Make() const;

    const IPropertiesOwner& owner_;
};

}  // namespace Orbel::Data
