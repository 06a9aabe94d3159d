#pragma once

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
// Changes are usually in the file within a second.
class Records {
public:
    using Map = Varnis::HashMap<Text, Varnis::Value>;

    explicit Records(Ref<Map> map) : map_(std::move(map)) {}
    virtual ~Records() = default;
    Records(const Records&) = delete;
    Records& operator=(const Records&) = delete;

    // A new record the first time: what its Create makes, or one with the defaults of its fields.
    template <class T>
    T& Get() const {
        return *Share<T>();
    }
    // The same record, for an answer that carries it.
    template <class T>
    Ref<T> Share() const {
        const Ref<T> found = Find<T>();
        Touch();
        return found;
    }
    // Whether there is one already.
    template <class T>
    bool Has() const {
        return map_->Find(Varnis::TypeOf<T>().FullName()) != nullptr;
    }
    // For reading only, as in a search through all players: the record is not checked for changes.
    template <class T>
    const T& Look() const {
        return *Find<T>();
    }

    // Something in the records, or in what is saved with them, may be about to change. It is looked at and
    // saved.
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
        // The type was not registered yet when the file was read.
        if (!kept->Is<Ref<T>>()) *kept = Varnis::JsonUtil::FromOwnJson(*kept, type);
        return Varnis::ObjectOf<T>(*kept);
    }

    const Ref<Map> map_;
};

}  // namespace Gate::Server
