#include "framework/core/components/IDataSyncComponent.h"

#include "framework/core/components/ComponentTagAttribute.h"

namespace Varnis {

const TypeInfo& TypeEntry<Components::IDataSyncComponent>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.Components.IDataSyncComponent"});
    return type;
}

namespace Components {

int IDataSyncComponent::Tag() const {
    if (!tag_) {
        const auto attribute = ComponentTagAttribute::Of(GetType());
        tag_ = attribute ? attribute->Tag() : -1;
    }
    return *tag_;
}

void IDataSyncComponent::MergerFields(const BitSetFields& fields, bool flushNow) {
    syncableFields_->Merger(
        fields, flushNow,
        [this](int index, const Value& value) { return IsOverrideFieldFromRemote(index, value); },
        [this](int index) { OnFieldChangedFromRemote(index); });
}

}  // namespace Components

}  // namespace Varnis
