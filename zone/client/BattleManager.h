#pragma once

#include <functional>

#include "gate/client/GateClient.h"
#include "protocol/messages/gate/GateZones.schema.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/messages/BattleCodec.h"

namespace Gate::Client {

class GateBattle;

// What all clients share for zones, made from GateClientConfig.
class BattleManager {
public:
    // For GateClientConfig::InitZones, which runs for each new manager of clients. Creates the
    // VoxelWorldManager, and loads the zone data in GateClientConfig::BattleEditorDir if that is set. Errors
    // are raised.
    static void Init();
    // For GateClientConfig::AddZoneModules. Adds an AreaModule and a ChannelModule.
    static void AddModules(GateClient& client);

    // Both are null if BattleEditorDir is not set.
    static const Ref<Orbel::Data::ZoneEditor::EditorTemplates>& DataRoot();
    static const Ref<Orbel::Data::BattleCodec>& Codec();

    // Makes the battle for a zone. A game with zones of its own replaces this function.
    static std::function<Ref<GateBattle>(GateClient&, const Ref<ClientEnterZoneNotify>&)> CreateBattle;
};

}  // namespace Gate::Client
