#pragma once

#include "zone/data/Basics.h"

namespace Orbel::Data {

struct IPropertiesData;
struct IPropertiesOwner;

// The result of IPropertiesOwner::MakeProperties, which turns into the reference that a field holds: a new
// record of the current variant for this owner. The reference is null if the variant has a record of another
// class.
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
