#pragma once

#include <cstdint>

#include "client/modules/KavraClient.h"

namespace Kavra::Client::Modules {

// What OnExitBattle brings when another scene follows.
class SceneEventArgs : public EventArgs {
public:
    explicit SceneEventArgs(std::int32_t sceneID) : SceneID(sceneID) {}
    const std::int32_t SceneID;
};

// Follows the scenes, for a client that adds it.
class SceneModule : public Gate::Client::GateClientModuleOf<KavraClient> {
public:
    explicit SceneModule(KavraClient& client);

    std::int32_t CurrentSceneID() const noexcept { return currentSceneID_; }
    // From one scene to the next.
    Varnis::Event<std::int32_t, std::int32_t> OnSceneChange;

protected:
    void Disposing() override;

private:
    void OnSceneExit(const Varnis::Ref<SceneEventArgs>& e);

    std::int32_t currentSceneID_ = 0;
};

}  // namespace Kavra::Client::Modules
