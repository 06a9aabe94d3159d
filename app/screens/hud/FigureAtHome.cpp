#include "app/screens/hud/FigureAtHome.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/OwnOutfit.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

Varnis::Task<> FigureAtHome::Refresh() {
    const auto worn = OwnOutfit::Instance().Get().Worn();
    if (worn_ && AvatarLoader::IsSame(*worn, *worn_)) co_return;
    worn_ = worn;
    const auto role = Varnis::MakeRef<Kavra::Data::Info::QuenRoleInfo>();
    role->uuid = GameGlobal::CharacterModule()->RoleInfo->uuid;
    role->Avatar = Varnis::MakeRef<Kavra::Data::Info::AvatarInfo>();
    role->Avatar->avatar = worn;
    uuid_ = std::string(role->uuid);
    const Engine::Handle<SceneManager> lobby = lobby_ = SceneManager::Instance();
    try {
        co_await lobby->AddPlayer(role);
        if (lobby && lobby->RoleAnim()) lobby->RoleAnim()->SetAnimStatus(RoleAnimStatus::MixedIdle, "f_idle");
    } catch (const Varnis::OperationCanceledException&) {
        // The lobby has ended meanwhile.
    } catch (const std::exception& error) {
        Log().Error("Nobody is at home", error);
        worn->Clear();  // equals no outfit, so the next call tries again
    }
}

void FigureAtHome::Remove() {
    if (lobby_) lobby_->RemovePlayer(uuid_);
    lobby_ = nullptr;
    worn_ = nullptr;
}

void FigureAtHome::Idle() const {
    if (lobby_ && lobby_->RoleAnim()) lobby_->RoleAnim()->SetAnimStatus(RoleAnimStatus::MixedIdle, "f_idle");
}

}  // namespace Quen
