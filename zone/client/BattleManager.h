#pragma once

#include "zone/data/root/EditorTemplates.h"

namespace Gate::Client {

// What all clients share for zones, made from GateClientConfig.
class BattleManager {
public:
    // For GateClientConfig::InitZones. Loads the zone data in BattleEditorDir, if there is such a folder, and
    // sees to it that there is a VoxelWorldManager. Runs again for each manager of clients. What fails is
    // raised.
    static void Init();

    // Null when there is no BattleEditorDir.
    static const Varnis::Ref<Orbel::Data::ZoneEditor::EditorTemplates>& DataRoot();
};

}  // namespace Gate::Client
