#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/components/OwnedComponents.h"
#include "framework/core/diag/TypeAllocRecorder.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/util/Random.h"
#include "zone/replica/ILayerZoneEntity.h"
#include "zone/replica/Names.h"

namespace Orbel::Data::Message {
struct ObjectForceSyncFaceEvent;
struct ObjectForceSyncPosEvent;
struct UnitSyncPos;
}  // namespace Orbel::Data::Message

namespace Varnis::Game3D::Slave::Layer {

// Any object with a place in a zone. X and Y lie on the ground, Z is the height; angles are in radians.
//
// The zone owns its objects. After an object has left, its names and its place can still be read, but
// everything that needs the zone, such as Parent, is only valid as long as the zone exists.
class LayerObject : public Disposable {
public:
    static TypeAllocRecorder& Alloc();
    static int ActiveObjectCount() { return Alloc().ActiveCount(); }
    static int AllocObjectCount() { return Alloc().AllocCount(); }

    ~LayerObject() override;

    LayerZone& Parent() const noexcept { return parent_; }
    Random& RandomN() const;
    AbstractCollectionPool& ObjectPool() const;
    TemplateManager& Templates() const;
    const Config& CFG() const;

    // The place of the object. A class that keeps its place elsewhere overrides this function and
    // ForceSyncPos.
    virtual Vector3 Position() const { return position_; }
    float X() const { return Position().X; }
    float Y() const { return Position().Y; }
    float Z() const { return Position().Z; }
    virtual void ForceSyncPos(const Vector3& pos) { position_ = pos; }
    // The direction in which the object looks.
    virtual float Direction() const = 0;

    // The radius within which the object blocks others.
    virtual float BodyBlockSize() const = 0;
    virtual float RadiusSize() const { return BodyBlockSize(); }
    virtual float BodyHeight() const = 0;
    virtual float WaistZ() const { return Z() + BodyHeight() * 0.5f; }
    virtual float TopZ() const { return Z() + BodyHeight(); }
    virtual Vector3 WaistPosition() const { return Position() + Vector3(0, 0, BodyHeight() * 0.5f); }

    virtual std::string_view Name() const = 0;
    virtual std::string_view DisplayName() const = 0;
    virtual std::string ToString() const = 0;

protected:
    // The object is counted as `className`: a literal, the name of its own class.
    LayerObject(LayerZone& parent, std::string_view className);
    // Overrides must call this function.
    void Disposing() override;

    // The place that the server has sent.
    Vector3 position_;

private:
    LayerZone& parent_;
    const std::string_view className_;
};

// An object that the server identifies by an id. In each frame, the zone calls UpdateAI, then DoEvent for
// each message about the object, then updates its components in the order of their priorities, and then calls
// Update. At the end of the frame, the zone checks whether the object has moved.
//
// The factory (ZoneSlaveFactory::Make) makes an object and calls OnCreated. The zone calls OnAdded when the
// object can be found there, and disposes of it when it leaves. Objects and listeners must not add or remove
// objects during an update, but any listener may dispose of the whole zone.
class LayerZoneObject : public LayerObject, public std::enable_shared_from_this<LayerZoneObject> {
public:
    using ComponentList = Components::OwnedComponents<LayerZoneObject, LayerObjectComponent>;

    ~LayerZoneObject() override;

    std::uint32_t ObjectID() const noexcept { return id_; }
    virtual std::int32_t TemplateID() const = 0;
    // False after the object has left.
    bool IsEnable() const noexcept { return enable_; }
    void SetEnable(bool enable) noexcept { enable_ = enable; }

    float Direction() const override { return direction_; }
    virtual void InternalFaceTo(float direction) { direction_ = direction; }
    // Whether the object and others block each other, and whether the terrain blocks the object.
    virtual bool TouchObj() const { return false; }
    virtual bool TouchMap() const { return false; }

    // Made at the first call.
    ComponentList& Components();
    bool HasComponents() const noexcept { return components_ != nullptr; }

    // Raised after the object has handled a message.
    Event<LayerZoneObject&, const Ref<ObjectNotify>&> OnDoEvent;

    // Shows an effect on this object, or at a place. Null does nothing.
    void PlayEffect(const Ref<LaunchEffect>& effect);
    void PlayEffectAt(const Vector3& pos, const Ref<LaunchEffect>& effect);

    // "[7]Guard"
    std::string ToString() const override;

    // This object as a solid one. Null if it has no body.
    virtual Helper::ILayerZoneEntity* AsEntity() noexcept { return nullptr; }

    // ---- What the factory and the zone call

    // For work that a constructor cannot do: calling virtual functions, and passing this object to others.
    virtual void OnCreated() {}
    virtual void OnAdded() {}

    // Handles a message about this object.
    virtual void DoEvent(const Ref<ObjectNotify>& e) = 0;
    virtual void SyncPos(const UnitSyncPos& pos);
    virtual void DoForceSyncFaceEvent(const Ref<ObjectForceSyncFaceEvent>& e);
    virtual void DoForceSyncPosEvent(const Ref<ObjectForceSyncPosEvent>& e);

    virtual void UpdateAI() = 0;
    virtual void Update() = 0;
    // Updates the components, then calls Update.
    void InternalUpdate();
    // Returns whether a solid object has moved since the last call, and updates its cell in the space
    // division.
    bool InternalEndUpdate();

protected:
    LayerZoneObject(std::uint32_t objectID, LayerZone& parent, std::string_view className);
    void Disposing() override;

    float direction_ = 0;

private:
    const std::uint32_t id_;
    bool enable_ = true;
    Vector3 lastPosition_;
    std::unique_ptr<ComponentList> components_;
};

// An object with a solid body.
class LayerZoneEntity : public SolidObject<LayerZoneObject> {
public:
    Helper::ILayerZoneEntity* AsEntity() noexcept final { return this; }

protected:
    using SolidObject::SolidObject;
};

}  // namespace Varnis::Game3D::Slave::Layer
