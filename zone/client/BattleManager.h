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
    // For GateClientConfig::InitZones. Loads the zone data in BattleEditorDir, if there is such a folder, and
    // sees to it that there is a VoxelWorldManager. Runs again for each manager of clients. What fails is
    // raised.
    static void Init();

    // Both are null if BattleEditorDir is not set.
    static const Ref<Orbel::Data::ZoneEditor::EditorTemplates>& DataRoot();
    static const Ref<Orbel::Data::BattleCodec>& Codec();

    // Makes the battle for a zone. A game with zones of its own replaces this function.
    static std::function<Ref<GateBattle>(GateClient&, const Ref<ClientEnterZoneNotify>&)> CreateBattle;
};

// For GateClientConfig::InitZoneModules: the modules of a client that has none of its own.
void AddZoneModules(GateClient& client);

}  // namespace Gate::Client
