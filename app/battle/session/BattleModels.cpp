#include "app/battle/session/BattleModels.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/session/StartData.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/GameDataModule.h"
#include "framework/core/util/TextJoin.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using namespace Varnis;
using CUtils::MapToString;

namespace {

// Null when nobody is in the match room.
Ref<Kavra::Data::Info::GameMatchRoomData> MatchRoom() {
    const auto& client = GameGlobal::Client();
    if (!client) return nullptr;
    const auto& room = client->GameDataModule->GameMatchRoom;
    return room && room->GameMembers && room->GameMembers->Count() > 0 ? room : nullptr;
}

Ref<PartMap> Worn(const Ref<Kavra::Data::Info::GameMember>& member) {
    return member && member->Role->Avatar ? member->Role->Avatar->avatar : nullptr;
}

}  // namespace

void BattleModels::AddAvatar(const Ref<PartMap>& avatar) {
    if (avatar && std::ranges::find(avatarList_, avatar) == avatarList_.end()) avatarList_.push_back(avatar);
}

Task<> BattleModels::PreLoadModel() {
    if (!Fight::FightBase::IsShown()) co_return;
    const std::weak_ptr<const bool> battle = battle_;
    const std::vector<Ref<PartMap>> avatars = avatarList_;
    for (const Ref<PartMap>& avatar : avatars) {
        const std::string key = MapToString(*avatar);
        if (Find(key)) continue;
        const ObjectHandle model = co_await ModelManager::Instance().LoadAvatar(
            key, avatar, AvatarModeType::l_, [battle] { return !battle.expired(); });
        if (battle.expired()) {
            if (model) model->Destroy();
            co_return;
        }
        if (!model) continue;
        // Another call may have loaded the same outfit meanwhile.
        if (Find(key)) {
            model->Destroy();
            continue;
        }
        model->SetActive(false);
        model->Transform().SetParent(&ModelManager::Instance().Object(), Engine::Stays::PlaceBelowParent);
        modelCache_.emplace_back(key, model);
    }
    if (!MatchManager::Instance().IsSignle()) GameManager::Instance().PreLoadWeakOut();
}

BattleModels::ObjectHandle BattleModels::Find(const std::string& key) const {
    const auto found = std::ranges::find(modelCache_, key, [](const auto& entry) { return entry.first; });
    return found != modelCache_.end() ? found->second : nullptr;
}

BattleModels::ObjectHandle BattleModels::Instantiate(const PartMap& avatar) const {
    const ObjectHandle model = Find(MapToString(avatar));
    if (!model) return nullptr;
    const ObjectHandle copy = model->Home().Copy(*model);
    copy->SetActive(true);
    return copy;
}

void BattleModels::OnModelRequest(int userId, int, const std::function<void(ObjectHandle)>& callback) {
    if (!callback) return;
    ObjectHandle model;
    if (const auto room = MatchRoom()) {
        const Ref<PartMap> avatar = Worn(FindMember(*room, userId));
        if (avatar) model = Instantiate(*avatar);
    } else {
        if (!modelCache_.empty()) model = modelCache_.front().second;
        if (!model)
            return Log().Error("cannot find match cache model for digitId: " + std::to_string(userId));
        model->SetActive(true);
    }
    callback(model);
}

int BattleModels::CalcModelGender(int userId) const {
    const auto room = MatchRoom();
    const Ref<PartMap> avatar = room ? Worn(FindMember(*room, userId)) : nullptr;
    std::uint32_t head = 0;
    if (avatar) avatar->TryGetValue(AvatarPart::Head, head);
    return Kavra::Data::GameDataManager::GetGenderByID(head) != 0 ? 1 : 2;
}

void BattleModels::DisposeModelCache() {
    for (const auto& [key, model] : modelCache_)
        if (model) model->Destroy();
    modelCache_.clear();
    avatarList_.clear();
    battle_ = std::make_shared<bool>();
}

}  // namespace Quen
