#pragma once

#include <functional>

#include "app/core/figures/ModelManager.h"

namespace Quen {

// The figures of all who take part in a battle, each outfit dressed once.
class BattleModels {
public:
    using ObjectHandle = ModelManager::ObjectHandle;

    void AddAvatar(const Varnis::Ref<PartMap>& avatar);
    Varnis::Task<> PreLoadModel();
    // Of the player with that user id, who gets one of his own. Null when it is not there.
    void OnModelRequest(int digitId, int playerIndex, const std::function<void(ObjectHandle)>& callback);
    // 1 for men and 2 for women.
    int CalcModelGender(int digitId) const;
    void DisposeModelCache();
};

}  // namespace Quen
