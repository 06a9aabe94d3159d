/*
 * Implements what the objects of a zone share: counting for diagnostics, effects shown as local
 * events, and moves sent by the server. Services such as templates and the random source are
 * reached through the zone, not stored. In each frame InternalUpdate drives the components and
 * then the object's own Update; InternalEndUpdate later compares the place with the one it saw
 * last, to keep the space division current.
 */
#include "zone/replica/LayerObject.h"

#include <utility>

#include "zone/messages/All.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/units/LayerObjectComponent.h"

namespace Varnis::Game3D::Slave::Layer {

TypeAllocRecorder& LayerObject::Alloc() {
    // Never deleted, so objects that are destroyed while the program shuts down can still be
    // recorded.
    static auto& recorder = *new TypeAllocRecorder("LayerObject");
    return recorder;
}

LayerObject::LayerObject(LayerZone& parent, std::string_view className)
    : parent_(parent), className_(className) {
    Alloc().RecordConstructor(className_);
}

LayerObject::~LayerObject() {
    Alloc().RecordDestructor(className_);
}

void LayerObject::Disposing() {
    Alloc().RecordDispose(className_);
}

Random& LayerObject::RandomN() const {
    return parent_.RandomN();
}

AbstractCollectionPool& LayerObject::ObjectPool() const {
    return parent_.ObjectPool();
}

TemplateManager& LayerObject::Templates() const {
    return parent_.Templates();
}

const Config& LayerObject::CFG() const {
    return *parent_.CFG();
}

LayerZoneObject::LayerZoneObject(std::uint32_t objectID, LayerZone& parent, std::string_view className)
    : LayerObject(parent, className), id_(objectID) {}

LayerZoneObject::~LayerZoneObject() = default;

void LayerZoneObject::Disposing() {
    LayerObject::Disposing();
    enable_ = false;
    OnDoEvent.Clear();
    // The list is disposed of but not freed, because a component may cause this from inside the
    // loop in InternalUpdate, which still uses the list.
    if (components_ != nullptr) components_->Dispose();
}

LayerZoneObject::ComponentList& LayerZoneObject::Components() {
    if (components_ == nullptr) components_ = std::make_unique<ComponentList>(*this);
    return *components_;
}

std::string LayerZoneObject::ToString() const {
    return "[" + std::to_string(id_) + "]" + std::string(DisplayName());
}

void LayerZoneObject::PlayEffect(const Ref<LaunchEffect>& effect) {
    if (effect == nullptr) return;
    const auto shown = MakeRef<UnitEffectEvent>();
    shown->object_id = ObjectID();
    shown->effect = effect;
    Parent().PreQueueEvent(shown);
}

void LayerZoneObject::PlayEffectAt(const Vector3& pos, const Ref<LaunchEffect>& effect) {
    if (effect == nullptr) return;
    const auto shown = MakeRef<AddEffectEvent>();
    shown->senderID = ObjectID();
    shown->pos = pos;
    shown->direction = Direction();
    shown->effect = effect;
    Parent().PreQueueEvent(shown);
}

void LayerZoneObject::SyncPos(const UnitSyncPos& pos) {
    // A message may carry only one of the two; the other keeps its old value.
    if (pos.HasModifer(UnitSyncModifer::Posistion)) position_ = pos.Position();
    if (pos.HasModifer(UnitSyncModifer::Direction)) direction_ = pos.Direction();
}

void LayerZoneObject::DoForceSyncFaceEvent(const Ref<ObjectForceSyncFaceEvent>& e) {
    direction_ = e->Direction;
}

void LayerZoneObject::DoForceSyncPosEvent(const Ref<ObjectForceSyncPosEvent>& e) {
    // Goes through the virtual function, so a class that keeps its place elsewhere gets the new
    // one too.
    ForceSyncPos(e->Pos);
    direction_ = e->Direction;
}

void LayerZoneObject::InternalUpdate() {
    if (components_ != nullptr) {
        const std::int32_t intervalMS = Parent().CurrentIntervalMS();
        components_->ForEach([&](const Ref<LayerObjectComponent>& component) {
            component->InternalUpdate(intervalMS);
            return IsDisposed();
        });
        // A component may have disposed of the zone, and of this object with it, so Update must
        // not run any more.
        if (IsDisposed()) return;
    }
    Update();
}

bool LayerZoneObject::InternalEndUpdate() {
    Helper::ILayerZoneEntity* const entity = AsEntity();
    const Vector3 position = Position();
    // The exchange comes first in the condition, so the last place is stored even for an object
    // without a body. The comparison is exact: any change of a coordinate counts as a move.
    const bool hasMoved = std::exchange(lastPosition_, position) != position && entity != nullptr;
    if (hasMoved) Parent().SwapSpace(*entity, true);
    return hasMoved;
}

}  // namespace Varnis::Game3D::Slave::Layer
