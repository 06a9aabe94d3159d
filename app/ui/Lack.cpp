#include "app/ui/Lack.h"

#include <algorithm>

#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/BagModule.h"

namespace Quen {

void TellLack(std::int32_t item, std::int64_t price) {
    const std::int64_t missing = price - GameGlobal::BagModule()->GetItemAmountByTemplateID(item);
    const auto row = Kavra::Data::GameDataManager::Instance().GetItemDetail(item);
    AudioMixerManager::Instance().PlayActiveEffectAudio("Refusal");
    FloatingTipsManager::Instance().Fire(
        Lang("还差{0}{1}，无法购买", std::max<std::int64_t>(missing, 1), row ? Lang(row->Name) : ""));
}

}  // namespace Quen
