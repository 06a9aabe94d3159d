#include <filesystem>
#include <gtest/gtest.h>

#include "framework/voxel/terrain/TerrainFactory.h"
#include "gate/client/GateClientManager.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "zone/client/BattleManager.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/ZoneVariants.schema.h"
#include "zone/data/root/DataRootFiles.h"

namespace Gate::Client {

using Config = GateClientConfig;
using Orbel::Data::ZoneDataFactory;

// A log-out makes a new manager of clients, while the data of the former one may still be in use.
TEST(BattleManager, BeginsAgainWithEveryManagerOfClients) {
    RecordedLog::Take();
    Config::BattleEditorDir = nullptr;
    BattleManager::Init();
    EXPECT_EQ(BattleManager::DataRoot(), nullptr);
    const auto* const worlds = Varnis::Geometry::Terrain::TerrainFactory::Instance();
    EXPECT_NE(worlds, nullptr);

    Config::BattleEditorDir = "data/GameEditor";
    BattleManager::Init();
    const auto former = BattleManager::DataRoot();
    ASSERT_NE(former, nullptr);
    EXPECT_EQ(former->Templates().GetUnit(1)->ToString(), "1-Runner");
    EXPECT_NE(former->Templates().GetUnitEvent(1), nullptr) << "read when somebody asks for it";
    const auto graph = former->LoadSceneGraphData();
    EXPECT_EQ((*(*graph->nodes)[1]->connect)[0]->to_map_id, 2);
    BattleManager::Init();
    EXPECT_NE(BattleManager::DataRoot(), former);
    EXPECT_EQ(Varnis::Geometry::Terrain::TerrainFactory::Instance(), worlds);
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{});

    Config::BattleDataFactory = "Orbel.Data.TarvoDataFactory";
    BattleManager::Init();
    EXPECT_NE(BattleManager::DataRoot()->Templates().ExtConfigAs<Orbel::Data::TarvoCFG>(), nullptr);
    Config::BattleDataFactory = nullptr;
    ZoneDataFactory::SetFactory(Varnis::MakeRef<Orbel::Data::SimpleDataFactory>());
    Config::BattleEditorDir = nullptr;
}

// The zones in data/ must have no faults.
TEST(BattleManager, TheZonesOfDataAreWhole) {
    namespace Editor = Orbel::Data::ZoneEditor;
    std::vector<std::string> faults;
    auto datas = Editor::ReadDataRoot(std::filesystem::absolute("data/GameEditor/data"), faults);
    EXPECT_EQ(faults, std::vector<std::string>{});
    EXPECT_EQ(datas.Scenes.Count(), 2);
    EXPECT_EQ(Editor::FindFaults(datas, "data/GameEditor/data", "build/art"), std::vector<std::string>{});
}

}  // namespace Gate::Client
