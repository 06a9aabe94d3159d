#pragma once

#include <optional>

#include "framework/core/components/DiffTrackingBitSetFields.h"
#include "framework/core/components/IComponent.h"

namespace Varnis::Components {

// A component whose state is a set of numbered fields that this side and the other one share. Its class
// carries a ComponentTagAttribute; without one its fields are never sent.
class IDataSyncComponent : public IComponent {
public:
    // Of the class's ComponentTagAttribute; -1 without one.
    int Tag() const;

    // Whether changes of this side are to be sent. Received fields are taken in any case.
    bool EnableSyncableFields() const { return enableSyncableFields_ && Tag() >= 0; }

    const Ref<DiffTrackingBitSetFields>& SyncableFields() const { return syncableFields_; }

    // Takes over received fields; see DiffTrackingBitSetFields::Merger.
    void MergerFields(const BitSetFields& fields, bool flushNow);
    // The next flush carries every field.
    void SetFieldsDirty() { syncableFields_->SetAllDirty(); }

protected:
    IDataSyncComponent() = default;

    void SetEnableSyncableFields(bool enable) { enableSyncableFields_ = enable; }

    // Whether a received value may replace the one of this side.
    virtual bool IsOverrideFieldFromRemote(int index, const Value& value) = 0;
    // A received value has been taken over, perhaps one that was there before.
    virtual void OnFieldChangedFromRemote(int /*index*/) {}

    void Disposing() override {}

private:
    mutable std::optional<int> tag_;
    bool enableSyncableFields_ = true;
    Ref<DiffTrackingBitSetFields> syncableFields_ = MakeRef<DiffTrackingBitSetFields>();
};

}  // namespace Varnis::Components

DESCRIBE_TYPE(Varnis::Components::IDataSyncComponent);
