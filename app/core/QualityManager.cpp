#include "app/core/QualityManager.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"

namespace Quen {

using Kavra::Data::SettingTypeEnum;

void QualityManager::SetRenderScale(int val) {
    ChangeRenderScale(val < 0 ? static_cast<int>(GameGlobal::SettingOf(SettingTypeEnum::GraphicsQuality))
                              : val);
}

void QualityManager::ChangeRenderScale(int value) {
    Engine::Quality& quality = Engine::Application::Current().Quality();
    quality = Engine::Quality::Of(value + 1);
    // An error, so that it stands in every player's log.
    Log().ErrorFormat("QualityLevel:{0}", quality.Level);
}

}  // namespace Quen
