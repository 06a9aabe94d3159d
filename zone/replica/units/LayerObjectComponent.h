#pragma once

#include "framework/core/components/IDataSyncComponent.h"
#include "framework/core/components/OwnedComponents.h"

namespace Varnis::Game3D::Slave::Layer {

class LayerZoneObject;

// A component of an object in a zone. If its class has a ComponentTagAttribute, its fields are shared with
// the server: values of the server are always accepted, and fields that are set here are sent with the next
// update.
class LayerObjectComponent
    : public Components::OwnedComponent<LayerZoneObject, Components::IDataSyncComponent> {
public:
    // Called once a frame, before the owner's own update.
    void InternalUpdate(std::int32_t intervalMS) { OnUpdate(intervalMS); }

protected:
    // Sends the fields that were set since the last call.
    void FlushFieldChange();

    // Overrides must call these two functions.
    void OnAdded() override { FlushFieldChange(); }
    virtual void OnUpdate(std::int32_t /*intervalMS*/) { FlushFieldChange(); }

    bool IsOverrideFieldFromRemote(int /*index*/, const Value& /*value*/) override { return true; }
};

// A component for objects of the class T. For any other object, Owner() is null.
template <class T>
class LayerObjectComponentOf : public LayerObjectComponent {
public:
    T* Owner() const { return dynamic_cast<T*>(LayerObjectComponent::Owner()); }
};

}  // namespace Varnis::Game3D::Slave::Layer

DESCRIBE_TYPE(Varnis::Game3D::Slave::Layer::LayerObjectComponent);
