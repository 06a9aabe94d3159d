// Declares the names that the examples in the headers of zones use.

#include "zone/host/Zones.h"

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/scripts/EventHost.h"
#include "gate/server/LobbyServer.h"
#include "zone/channel/MetaStage.h"
#include "zone/client/AreaModule.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/ZoneEvents.schema.h"
#include "zone/data/functions/ZoneFuncDataAdapter.h"
#include "zone/data/graph/WayPointAstar.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/host/WorldChannel.h"
#include "zone/messages/BattleCodec.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/MessageHandlers.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/space/ObjectSorters.h"

namespace Orbel::Data {

void EditorTemplatesExample(const std::string& folder) {
#include "zone/data/root/EditorTemplates.h.example"
}

void WayPointAstarExample(const Ref<ZoneEditor::SceneData>& scene, void (*WalkTo)(float, float)) {
    using Helper::FlagGraphPath;
#include "zone/data/graph/WayPointAstar.h.example"
}

void BattleCodecExample(const Ref<ZoneEditor::EditorTemplates>& root, const Ref<Object>& action) {
#include "zone/messages/BattleCodec.h.example"
}

class VariantExample : public SimpleDataFactory {
#include "zone/data/functions/ZoneFuncDataAdapter.h.example"
    Varnis::LumoraLuaAdapter lua;
};

}  // namespace Orbel::Data

namespace Varnis::EventTrigger {

struct Frame {
    int PassedMS() const;
};

void EventHostExample(const Ref<Orbel::Data::ZoneEditor::SceneData>& scene, const Frame& frame, bool isOpen) {
#include "framework/scripts/EventHost.h.example"
}

struct Sum {
    std::int32_t GetValue(const EventRun& run) const;
    Ref<Data::TypedValue<std::int32_t>> Value1, Value2;
};
#include "framework/scripts/EventRun.h.example"

}  // namespace Varnis::EventTrigger
namespace Varnis::Game3D::Slave::Layer {

void LayerZoneExample(const Ref<LayerZone>& zone, const Ref<Object>& message, std::int32_t intervalMS) {
#include "zone/replica/LayerZone.h.example"
}

class ItemExample : public LayerItem {
    using LayerItem::LayerItem;
    void DoPicked(const Ref<UnitStopPickObjectEvent>&);
    void DoEvent(const Ref<ObjectNotify>& message) override {
        using LayerItem = ItemExample;
#include "zone/replica/MessageHandlers.h.example"
    }
};

void NearestExample(const LayerZone& zone, const Vector3& pos, float range) {
    using Helper::Nearest;
#include "zone/replica/space/Nearest.h.example"
}

void ObjectSortersExample(std::vector<LayerUnit*> targets, const Vector3& pos) {
    using Helper::ObjectSorterNearest;
#include "zone/replica/space/ObjectSorters.h.example"
}

void LayerPlayerExample(LayerPlayer& player, float angle) {
#include "zone/replica/player/LayerPlayer.h.example"
}

}  // namespace Varnis::Game3D::Slave::Layer
namespace Varnis::Meta::Layout {

void MetaStageExample(MetaStage& stage, std::int32_t elapsedMS) {
    class Lamp : public MetaObject {};
#include "zone/channel/MetaStage.h.example"
}

}  // namespace Varnis::Meta::Layout

namespace Varnis::Game3D::Host {

void WorldChannelExample(Gate::Server::LobbyServer::Settings& settings, Ref<WorldChannel> channel) {
    using Gate::Server::Services;
#include "zone/host/WorldChannel.h.example"
}

}  // namespace Varnis::Game3D::Host
