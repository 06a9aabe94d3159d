#pragma once

#include <string>
#include <utility>

#include "zone/data/root/EditorTemplates.h"
#include "zone/replica/LayerObject.h"
#include "zone/replica/terrain/ILayerZoneTerrain.h"

namespace Orbel::Data::Message {
struct AddItemEvent;
struct AddSpellEvent;
struct AddUnitEvent;
struct ClientEnterScene;
struct LockActorEvent;
struct SyncItemInfo;
struct SyncSpellInfo;
struct SyncUnitInfo;
}  // namespace Orbel::Data::Message

namespace Varnis::Game3D::Slave {

namespace Layer {
class ILayerZoneListener;
}

// Makes zones and all that is in them. There is one for the process, set while the game starts; a variant of
// the game has one that makes classes of its own.
class ZoneSlaveFactory {
public:
    ZoneSlaveFactory() = default;
    virtual ~ZoneSlaveFactory() = default;
    ZoneSlaveFactory(const ZoneSlaveFactory&) = delete;
    ZoneSlaveFactory& operator=(const ZoneSlaveFactory&) = delete;

    static ZoneSlaveFactory& Factory();
    static void SetFactory(Ref<ZoneSlaveFactory> factory);

    // What the names of terrain files follow, without anything between the two.
    inline static std::string GameEditorRoot;

    virtual Ref<Layer::LayerZone> CreateClientZoneLayer(const Ref<EditorTemplates>& templates,
                                                        Layer::ILayerZoneListener* listener);
    virtual Ref<WayPointAstar> CreateWayPointAstar(const SceneData& data);
    // Null when there are no terrains at all. One that cannot be loaded raises an error.
    virtual Ref<ILayerZoneTerrain> CreateClientTerrain(const Ref<ClientEnterScene>& enter,
                                                       Layer::LayerZone& zone);

    // The message that brings the object is null for one that was there already.
    virtual Ref<Layer::LayerSpell> CreateClientSpell(Layer::LayerZone& parent, const Ref<SpellTemplate>& info,
                                                     const Ref<SyncSpellInfo>& syn,
                                                     const Ref<AddSpellEvent>& add);
    virtual Ref<Layer::LayerItem> CreateClientItem(Layer::LayerZone& parent, const Ref<ItemTemplate>& info,
                                                   const Ref<SyncItemInfo>& syn,
                                                   const Ref<AddItemEvent>& add);
    virtual Ref<Layer::LayerUnit> CreateClientUnit(Layer::LayerZone& parent, const Ref<UnitInfo>& info,
                                                   const Ref<SyncUnitInfo>& syn,
                                                   const Ref<AddUnitEvent>& add);
    // Its template is a copy with the properties that the server sends.
    virtual Ref<Layer::LayerPlayer> CreateClientActor(Layer::LayerZone& parent, const Ref<UnitInfo>& info,
                                                      const Ref<LockActorEvent>& add);

protected:
    // Makes an object of a zone, and lets it begin.
    template <class T, class... Args>
    static Ref<T> Make(Args&&... args) {
        Ref<T> object = MakeRef<T>(std::forward<Args>(args)...);
        object->OnCreated();
        return object;
    }
};

}  // namespace Varnis::Game3D::Slave
