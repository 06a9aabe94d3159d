#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "app/core/figures/ModelManager.h"

namespace Quen {

// Loads one figure for each outfit in a battle, and hands out copies:
//
//     models.AddAvatar(worn);
//     co_await models.PreLoadModel();
//     models.OnModelRequest(userId, 0, [&](const auto& figure) {
//         if (figure) figure->Transform().SetParent(&stage);
//     });
class BattleModels {
public:
    using ObjectHandle = ModelManager::ObjectHandle;

    // The next PreLoadModel loads a figure that wears `avatar`.
    void AddAvatar(const Varnis::Ref<PartMap>& avatar);
    // Loads the figures one after the other, and leaves out those that fail. Does nothing on a client that
    // shows nothing.
    Varnis::Task<> PreLoadModel();
    // `callback` gets a copy of the figure of the player `userId`, or null when it is not
    // loaded. Without a match room, it gets the first figure itself, and is not called when there is none.
    void OnModelRequest(int userId, int playerIndex, const std::function<void(ObjectHandle)>& callback);
    // 1 for men and 2 for women.
    int CalcModelGender(int userId) const;
    // Destroys all figures, also those that are still loading.
    void DisposeModelCache();

private:
    ObjectHandle Find(const std::string& key) const;
    ObjectHandle Instantiate(const PartMap& avatar) const;

    std::vector<Varnis::Ref<PartMap>> avatarList_;
    std::vector<std::pair<std::string, ObjectHandle>> modelCache_;  // inactive originals, by their outfit
    // Replaced at the end of the battle, which tells PreLoadModel to stop.
    std::shared_ptr<const bool> battle_ = std::make_shared<bool>();
};

}  // namespace Quen
