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

// Makes zones and everything in them. The process has one factory, which is set while the game starts. A
// variant of the game sets one that makes its own classes.
class ZoneSlaveFactory {
public:
    ZoneSlaveFactory() = default;
    virtual ~ZoneSlaveFactory() = default;
    ZoneSlaveFactory(const ZoneSlaveFactory&) = delete;
    ZoneSlaveFactory& operator=(const ZoneSlaveFactory&) = delete;

    static ZoneSlaveFactory& Factory();
    static void SetFactory(Ref<ZoneSlaveFactory> factory);

    // The path of a terrain file is this text, directly followed by the name in the scene.
    inline static std::string GameEditorRoot;

    virtual Ref<Layer::LayerZone> CreateClientZoneLayer(const Ref<EditorTemplates>& templates,
                                                        Layer::ILayerZoneListener* listener);
    virtual Ref<WayPointAstar> CreateWayPointAstar(const SceneData& data);
    // Null if there is no TerrainFactory. Raises an error if the terrain cannot be loaded.
    virtual Ref<ILayerZoneTerrain> CreateClientTerrain(const Ref<ClientEnterScene>& enter,
                                                       Layer::LayerZone& zone);

    // `add` is null for an object that was there before the player.
    virtual Ref<Layer::LayerSpell> CreateClientSpell(Layer::LayerZone& parent, const Ref<SpellTemplate>& info,
                                                     const Ref<SyncSpellInfo>& syn,
                                                     const Ref<AddSpellEvent>& add);
    virtual Ref<Layer::LayerItem> CreateClientItem(Layer::LayerZone& parent, const Ref<ItemTemplate>& info,
                                                   const Ref<SyncItemInfo>& syn,
                                                   const Ref<AddItemEvent>& add);
    virtual Ref<Layer::LayerUnit> CreateClientUnit(Layer::LayerZone& parent, const Ref<UnitInfo>& info,
                                                   const Ref<SyncUnitInfo>& syn,
                                                   const Ref<AddUnitEvent>& add);
    // The player gets a copy of the template, with the properties that the server has sent.
    virtual Ref<Layer::LayerPlayer> CreateClientActor(Layer::LayerZone& parent, const Ref<UnitInfo>& info,
                                                      const Ref<LockActorEvent>& add);

protected:
    // Makes an object of a zone and calls its OnCreated.
    template <class T, class... Args>
    static Ref<T> Make(Args&&... args) {
        Ref<T> object = MakeRef<T>(std::forward<Args>(args)...);
        object->OnCreated();
        return object;
    }
};

}  // namespace Varnis::Game3D::Slave
