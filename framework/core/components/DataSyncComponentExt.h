#pragma once

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/components/ComponentCollection.h"
#include "framework/core/components/IDataSyncComponent.h"

// The shared fields of a whole collection. Components that are no IDataSyncComponent are left out.
namespace Varnis::Components::DataSyncComponentExt {

// The fields of every component that takes part in sending and has any, by tag; null when there is none. They
// are the components' own sets, not copies. Two such components with one tag raise DuplicateKeyException.
template <class T>
Ref<HashMap<int, Ref<BitSetFields>>> CollectComponentsFields(const ComponentCollection<T>& components) {
    Ref<HashMap<int, Ref<BitSetFields>>> fields;
    components.template ForEachAs<IDataSyncComponent>([&fields](const Ref<IDataSyncComponent>& component) {
        if (!component->EnableSyncableFields() || component->SyncableFields()->IsEmpty()) return;
        if (!fields) fields = MakeRef<HashMap<int, Ref<BitSetFields>>>();
        fields->Add(component->Tag(), component->SyncableFields());
    });
    return fields;
}

// The next flush of every component carries all its fields.
template <class T>
void ForceSyncAllComponentFields(const ComponentCollection<T>& components) {
    components.template ForEachAs<IDataSyncComponent>(
        [](const Ref<IDataSyncComponent>& component) { component->SetFieldsDirty(); });
}

// Gives received fields to the first component with this tag. With `tryCreate`, a component of the class that
// is registered for the tag is then added, unless there is one, and also gets the fields.
template <class T>
void SyncComponentFields(ComponentCollection<T>& components, int tag, const BitSetFields& other,
                         bool tryCreate, bool flushNow) {
    if (tag < 0) throw ArgumentException("tag must >= 0");
    components.template ForEachAs<IDataSyncComponent>([&](const Ref<IDataSyncComponent>& component) {
        if (component->Tag() != tag) return false;
        component->MergerFields(other, flushNow);
        return true;
    });
    if (!tryCreate) return;
    const TypeInfo* const type = components.GetRegistryComponentType(tag);
    if (type == nullptr || !TypeOf<IDataSyncComponent>().IsAssignableFrom(*type)) return;
    const Ref<T> created = components.AddComponent(*type);
    if (created) created.template Cast<IDataSyncComponent>()->MergerFields(other, flushNow);
}

}  // namespace Varnis::Components::DataSyncComponentExt
