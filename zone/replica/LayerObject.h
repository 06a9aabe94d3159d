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

// Whatever has a place in a zone. X and Y lie on the ground, Z is the height; angles are radians.
//
// The zone owns its objects. Somebody may keep one that has left, and still ask for its names and its place;
// what needs the zone, as Parent does, is only good as long as there is one.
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

    // Where it stands. Who keeps his place elsewhere overrides this one function, and ForceSyncPos.
    virtual Vector3 Position() const { return position_; }
    float X() const { return Position().X; }
    float Y() const { return Position().Y; }
    float Z() const { return Position().Z; }
    virtual void ForceSyncPos(const Vector3& pos) { position_ = pos; }
    // Where it looks.
    virtual float Direction() const = 0;

    // The part of it that is in the way of others.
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
    explicit LayerObject(LayerZone& parent);
    // Classes that override it call it.
    void Disposing() override;

    // What the server has said.
    Vector3 position_;

private:
    LayerZone& parent_;
};

// An object that the server names by an id, with its facing, its components and what it does in each frame:
// UpdateAI before the messages, DoEvent for each message that is about it, then its components in the order
// of their priorities, and Update. At the end, the zone looks whether it has moved.
//
// The factory (ZoneSlaveFactory::Make) makes an object and then calls OnCreated; the zone calls OnAdded when
// it can be found there, and disposes it when it leaves. Neither objects nor their listeners add or remove
// any within an update, but every listener may dispose the whole zone.
class LayerZoneObject : public LayerObject, public std::enable_shared_from_this<LayerZoneObject> {
public:
    using ComponentList = Components::OwnedComponents<LayerZoneObject, LayerObjectComponent>;

    ~LayerZoneObject() override;

    std::uint32_t ObjectID() const noexcept { return id_; }
    virtual std::int32_t TemplateID() const = 0;
    // False once it has left.
    bool IsEnable() const noexcept { return enable_; }
    void SetEnable(bool enable) noexcept { enable_ = enable; }

    float Direction() const override { return direction_; }
    virtual void InternalFaceTo(float direction) { direction_ = direction; }
    // Whether it and other objects are in each other's way, and whether the terrain is in its way.
    virtual bool TouchObj() const { return false; }
    virtual bool TouchMap() const { return false; }

    // Made with the first use.
    ComponentList& Components();
    bool HasComponents() const noexcept { return components_ != nullptr; }

    // The object has handled a message.
    Event<LayerZoneObject&, const Ref<ObjectNotify>&> OnDoEvent;

    // Something that one sees and hears, on this object or at a place. Null is nothing.
    void PlayEffect(const Ref<LaunchEffect>& effect);
    void PlayEffectAt(const Vector3& pos, const Ref<LaunchEffect>& effect);

    // "[7]Guard"
    std::string ToString() const override;

    // This object as something solid. Null when it has no body.
    virtual Helper::ILayerZoneEntity* AsEntity() noexcept { return nullptr; }

    // ---- What the factory and the zone call

    // What a constructor cannot do: virtual calls, and handing this object to others.
    virtual void OnCreated() {}
    virtual void OnAdded() {}

    // A message about this object.
    virtual void DoEvent(const Ref<ObjectNotify>& e) = 0;
    virtual void SyncPos(const UnitSyncPos& pos);
    virtual void DoForceSyncFaceEvent(const Ref<ObjectForceSyncFaceEvent>& e);
    virtual void DoForceSyncPosEvent(const Ref<ObjectForceSyncPosEvent>& e);

    virtual void UpdateAI() = 0;
    virtual void Update() = 0;
    // Components, then Update.
    void InternalUpdate();
    // Tells the zone's division when something solid has moved since the last call. Returns whether it has.
    bool InternalEndUpdate();

protected:
    LayerZoneObject(std::uint32_t objectID, LayerZone& parent);
    void Disposing() override;

    float direction_ = 0;

private:
    const std::uint32_t id_;
    bool enable_ = true;
    Vector3 lastPosition_;
    std::unique_ptr<ComponentList> components_;
};

// One with a solid body.
class LayerZoneEntity : public SolidObject<LayerZoneObject> {
public:
    Helper::ILayerZoneEntity* AsEntity() noexcept final { return this; }

protected:
    using SolidObject::SolidObject;
};

}  // namespace Varnis::Game3D::Slave::Layer
