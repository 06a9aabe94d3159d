#include "zone/replica/ZoneSlaveFactory.h"

#include "framework/io/codec/CloneUtils.h"
#include "framework/voxel/terrain/TerrainFactory.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/graph/WayPointAstar.h"
#include "zone/messages/All.schema.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/terrain/VoxelClientTerrain3D.h"
#include "zone/replica/units/LayerSpell.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave {

using Geometry::Terrain::TerrainFactory;
using Orbel::Data::ZoneDataFactory;

namespace {

Ref<ZoneSlaveFactory>& CurrentFactory() {
    static auto& factory = *new Ref<ZoneSlaveFactory>(MakeRef<ZoneSlaveFactory>());
    return factory;
}

}  // namespace

ZoneSlaveFactory& ZoneSlaveFactory::Factory() {
    return *CurrentFactory();
}

void ZoneSlaveFactory::SetFactory(Ref<ZoneSlaveFactory> factory) {
    CurrentFactory() = std::move(factory);
}

Ref<Layer::LayerZone> ZoneSlaveFactory::CreateClientZoneLayer(const Ref<EditorTemplates>& templates,
                                                              Layer::ILayerZoneListener* listener) {
    return MakeRef<Layer::LayerZone>(templates, listener);
}

Ref<WayPointAstar> ZoneSlaveFactory::CreateWayPointAstar(const SceneData& data) {
    return ZoneDataFactory::Factory().CreateWayPointAstar(data);
}

Ref<ILayerZoneTerrain> ZoneSlaveFactory::CreateClientTerrain(const Ref<ClientEnterScene>& /*enter*/,
                                                             Layer::LayerZone& zone) {
    TerrainFactory* const terrains = TerrainFactory::Instance();
    if (terrains == nullptr) return nullptr;
    return MakeRef<VoxelClientTerrain3D>(
        zone, terrains->GetOrCreateVoxelWorld(GameEditorRoot + zone.Data()->VoxelFileName.Str()));
}

Ref<Layer::LayerSpell> ZoneSlaveFactory::CreateClientSpell(Layer::LayerZone& parent,
                                                           const Ref<SpellTemplate>& info,
                                                           const Ref<SyncSpellInfo>& syn,
                                                           const Ref<AddSpellEvent>& add) {
    return Make<Layer::LayerSpell>(info, *syn, parent, add);
}

Ref<Layer::LayerItem> ZoneSlaveFactory::CreateClientItem(Layer::LayerZone& parent,
                                                         const Ref<ItemTemplate>& info,
                                                         const Ref<SyncItemInfo>& syn,
                                                         const Ref<AddItemEvent>& add) {
    return Make<Layer::LayerItem>(info, syn, parent, add);
}

Ref<Layer::LayerUnit> ZoneSlaveFactory::CreateClientUnit(Layer::LayerZone& parent, const Ref<UnitInfo>& info,
                                                         const Ref<SyncUnitInfo>& syn,
                                                         const Ref<AddUnitEvent>& add) {
    return Make<Layer::LayerUnit>(info, syn, parent, add);
}

Ref<Layer::LayerPlayer> ZoneSlaveFactory::CreateClientActor(Layer::LayerZone& parent,
                                                            const Ref<UnitInfo>& info,
                                                            const Ref<LockActorEvent>& add) {
    const Ref<UnitInfo> own =
        IO::CloneUtils::Clone(parent.ObjectPool(), ZoneDataFactory::Factory().PersistCodec(), info);
    own->Properties = add->GameServerProp;
    return Make<Layer::LayerPlayer>(own, add, parent);
}

}  // namespace Varnis::Game3D::Slave
