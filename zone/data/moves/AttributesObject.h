#pragma once

#include "framework/core/base/Disposable.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "zone/data/Basics.h"

namespace Orbel::Data::Helper {

// An object to which other code can attach values by name. Disposing it removes them.
class AttributesObject : public Varnis::Disposable {
public:
    void SetAttribute(const Text& key, Value value) { attributes_.Put(key, std::move(value)); }
    // Null when there is none.
    Value GetAttribute(const Text& key) const { return attributes_.Get(key); }
    // `T` is a Ref or a Text, which is null if there is no such value. A value of another type raises
    // InvalidCastException.
    template <class T>
    T GetAttributeAs(const Text& key) const {
        return GetAttribute(key).As<T>();
    }
    bool IsAttribute(const Text& key) const { return attributes_.ContainsKey(key); }
    Value RemoveAttribute(const Text& key) { return attributes_.RemoveByKey(key); }

    // Adds attributes from texts like "name=value", as designers write them. A text without "=" is a name
    // with the value null.
    void BindAttributes(const Ref<Varnis::Array<Text>>& attrs);

protected:
    void Disposing() override { attributes_.Clear(); }

private:
    HashMap<Text, Value> attributes_;
};

}  // namespace Orbel::Data::Helper
