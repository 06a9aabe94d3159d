#pragma once

#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/reflect/json/PlainJson.h"

namespace Gate::Server {

using Varnis::Ref;
using Varnis::Text;

// Records that services keep, one of each type. They are found by their type, so that their owner need not
// know them:
//
//     Bag& bag = player.Get<Bag>();
//
// Changes are usually in the file within a second. Whoever only reads takes Look, since every record that Get
// gives is looked at for changes.
class Records {
public:
    using Map = Varnis::HashMap<Text, Varnis::Value>;

    explicit Records(Ref<Map> map) : map_(std::move(map)) {}
    virtual ~Records() = default;
    Records(const Records&) = delete;
    Records& operator=(const Records&) = delete;

    // A new record the first time: what its Create makes, or one with the defaults of its fields.
    template <class T>
    T& Get() {
        T& found = *Find<T>();
        MayChange(Varnis::TypeOf<T>().FullName());
        return found;
    }
    // The same record, for reading only.
    template <class T>
    const T& Look() const {
        return *Find<T>();
    }
    // The same record, for an answer that carries it.
    template <class T>
    Ref<T> Share() const {
        return Find<T>();
    }
    // Whether there is one already.
    template <class T>
    bool Has() const {
        return map_->Find(Varnis::TypeOf<T>().FullName()) != nullptr;
    }

protected:
    Map& ByType() const { return *map_; }
    // The record of this type may be about to change. It is to be looked at and saved.
    virtual void MayChange(std::string_view type) = 0;

private:
    template <class T>
    Ref<T> Find() const {
        const Varnis::TypeInfo& type = Varnis::TypeOf<T>();
        Varnis::Value* const kept = map_->Find(type.FullName());
        if (kept == nullptr) {
            Ref<T> made;
            if constexpr (requires { T::Create(); })
                made = T::Create();
            else
                made = Varnis::MakeRef<T>();
            map_->Put(type.FullName(), made);
            return made;
        }
        // The type was not registered yet when the file was read.
        if (!kept->Is<Ref<T>>()) *kept = Varnis::JsonUtil::FromOwnJson(*kept, type);
        return Varnis::ObjectOf<T>(*kept);
    }

    const Ref<Map> map_;
};

}  // namespace Gate::Server
