#include "app/battle/runtime/BattleRuns.h"

#include "framework/engine/PathIndexer.h"
#include "platform/engine/Application.h"
#include "simulation/model/text/BattleData.h"

namespace Fight {

using namespace Simulation;

namespace {

void Write(Lockstep::LogLevel level, std::string_view text) {
    Engine::Application::Current().Log().Write(static_cast<Engine::LogLevel>(level), std::string(text));
}

}  // namespace

BattleRuns::BattleRuns()
    // Ids of assets follow from their paths, which begin with this folder. It has the same name on all
    // clients.
    : assets_(ReadBattleData("data/battle",
                             LoadBattleFiles(Kavra::Client::Engine::PathIndexer::DataRootDir + "/battle"))),
      definition_(Engine::Application::Current().PersistentDataPath()),
      runners_(definition_, assets_, Write) {}

const Lockstep::AssetBase* BattleRuns::GetDetsimAsset(std::string_view name) const {
    return FindBattleAsset(assets_, name);
}

}  // namespace Fight
