#include "app/battle/session/BattleModels.h"

namespace Quen {

void BattleModels::AddAvatar(const Varnis::Ref<PartMap>&) {}

Varnis::Task<> BattleModels::PreLoadModel() {
    co_return;
}

void BattleModels::OnModelRequest(int, int, const std::function<void(ObjectHandle)>&) {}

int BattleModels::CalcModelGender(int) const {
    return 2;
}

void BattleModels::DisposeModelCache() {}

}  // namespace Quen
