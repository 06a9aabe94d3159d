#pragma once

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/reflect/json/PlainJson.h"

namespace Gate::Server {

using Varnis::Ref;
using Varnis::Text;

// Records that services keep, one of each type. They are found by their type, so that whoever holds them
// knows none:
//
//     Bag& bag = player.Get<Bag>();
//
// What is changed in them is in the file within a second.
class Records {
public:
    using Map = Varnis::HashMap<Text, Varnis::Value>;

    explicit Records(Ref<Map> map) : map_(std::move(map)) {}
    virtual ~Records() = default;
    Records(const Records&) = delete;
    Records& operator=(const Records&) = delete;

    // A new one the first time: what its Create makes, or one with the defaults of its fields.
    template <class T>
    T& Get() const {
        return *Share<T>();
    }
    // The same, for an answer that carries it.
    template <class T>
    Ref<T> Share() const {
        const Ref<T> found = Find<T>();
        Touch();
        return found;
    }
    // For who looks through all players, and changes nothing. Nobody has to find out whether he did.
    template <class T>
    const T& Look() const {
        return *Find<T>();
    }

    // Something may be about to change that is kept with the records, and is saved then.
    virtual void Touch() const = 0;

protected:
    Map& ByType() const { return *map_; }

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
        // Nobody had registered the type when the file was read.
        if (!kept->Is<Ref<T>>()) *kept = Varnis::JsonUtil::FromOwnJson(*kept, type);
        return Varnis::ObjectOf<T>(*kept);
    }

    const Ref<Map> map_;
};

}  // namespace Gate::Server
