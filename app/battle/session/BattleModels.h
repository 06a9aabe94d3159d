#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "app/core/figures/ModelManager.h"

namespace Quen {

// The figures of all who take part in a battle, each outfit dressed once. Whoever shows one gets a copy:
//
//     models.AddAvatar(worn);
//     co_await models.PreLoadModel();
//     models.OnModelRequest(userId, 0, [&](const auto& figure) {
//         if (figure) figure->Transform().SetParent(&stage);
//     });
class BattleModels {
public:
    using ObjectHandle = ModelManager::ObjectHandle;

    // It is dressed by the next PreLoadModel.
    void AddAvatar(const Varnis::Ref<PartMap>& avatar);
    // One after the other; one that cannot be made is left out. A battle that nobody sees has none.
    Varnis::Task<> PreLoadModel();
    // Of the player with that user id, who gets one of his own. Null when it is not there.
    void OnModelRequest(int digitId, int playerIndex, const std::function<void(ObjectHandle)>& callback);
    // 1 for men and 2 for women.
    int CalcModelGender(int digitId) const;
    // Also of what is still loading.
    void DisposeModelCache();

private:
    ObjectHandle Find(const std::string& key) const;
    ObjectHandle Instantiate(const PartMap& avatar) const;

    std::vector<Varnis::Ref<PartMap>> avatarList_;
    std::vector<std::pair<std::string, ObjectHandle>> modelCache_;  // switched off
    // Ends with the battle, for those who load.
    std::shared_ptr<const bool> battle_ = std::make_shared<bool>();
};

}  // namespace Quen
