#pragma once

#include "framework/core/components/IDataSyncComponent.h"
#include "framework/core/components/OwnedComponents.h"

namespace Varnis::Game3D::Slave::Layer {

class LayerZoneObject;

// A piece of behaviour of an object in a zone. Its fields are shared with the server, if its class has a
// ComponentTagAttribute: what the server sends is taken as it comes, and what this side sets goes out with
// the next update.
class LayerObjectComponent
    : public Components::OwnedComponent<LayerZoneObject, Components::IDataSyncComponent> {
public:
    // Once a frame, before its owner's own update.
    void InternalUpdate(std::int32_t intervalMS) { OnUpdate(intervalMS); }

protected:
    // Sends the fields that were set since the last time.
    void FlushFieldChange();

    // Overrides call these two.
    void OnAdded() override { FlushFieldChange(); }
    virtual void OnUpdate(std::int32_t /*intervalMS*/) { FlushFieldChange(); }

    bool IsOverrideFieldFromRemote(int /*index*/, const Value& /*value*/) override { return true; }
};

// For objects of one class. Null as the owner of any other object.
template <class T>
class LayerObjectComponentOf : public LayerObjectComponent {
public:
    T* Owner() const { return dynamic_cast<T*>(LayerObjectComponent::Owner()); }
};

}  // namespace Varnis::Game3D::Slave::Layer

DESCRIBE_TYPE(Varnis::Game3D::Slave::Layer::LayerObjectComponent);
