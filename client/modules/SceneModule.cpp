#include "client/modules/SceneModule.h"

namespace Kavra::Client::Modules {

SceneModule::SceneModule(KavraClient& client) : GateClientModuleOf(client) {
    Client.Register<&SceneModule::OnSceneExit>(EventConstants::OnExitBattle, this);
}

void SceneModule::Disposing() {
    Client.UnRegister<&SceneModule::OnSceneExit>(EventConstants::OnExitBattle, this);
}

void SceneModule::OnSceneExit(const Varnis::Ref<SceneEventArgs>& e) {
    if (e != nullptr) OnSceneChange(std::exchange(currentSceneID_, e->SceneID), e->SceneID);
}

}  // namespace Kavra::Client::Modules
