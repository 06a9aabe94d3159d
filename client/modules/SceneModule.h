#pragma once

#include <cstdint>

#include "client/modules/KavraClient.h"

namespace Kavra::Client::Modules {

// The argument of OnExitBattle when another scene follows.
class SceneEventArgs : public EventArgs {
public:
    explicit SceneEventArgs(std::int32_t sceneID) : SceneID(sceneID) {}
    const std::int32_t SceneID;
};

// Keeps track of the current scene. A client has to add this module.
class SceneModule : public Gate::Client::GateClientModuleOf<KavraClient> {
public:
    explicit SceneModule(KavraClient& client);

    std::int32_t CurrentSceneID() const noexcept { return currentSceneID_; }
    // Raised with the former scene and the new one.
    Varnis::Event<std::int32_t, std::int32_t> OnSceneChange;

protected:
    void Disposing() override;

private:
    void OnSceneExit(const Varnis::Ref<SceneEventArgs>& e);

    std::int32_t currentSceneID_ = 0;
};

}  // namespace Kavra::Client::Modules
