#include "app/core/QualityManager.h"

#include "framework/core/log/LazyLogger.h"

namespace Quen {

using Kavra::Data::SettingTypeEnum;

void QualityManager::SetRenderScale(int val) {
    ChangeRenderScale(val < 0 ? static_cast<int>(GameGlobal::SettingOf(SettingTypeEnum::GraphicsQuality))
                              : val);
}

void QualityManager::ChangeRenderScale(int value) {
    Engine::Quality& quality = Engine::Application::Current().Quality();
    quality = Engine::Quality::Of(value + 1);
    static auto& log = *new Varnis::Log::LazyLogger("QualityManager");
    // An error, so that it stands in every player's log.
    log.ErrorFormat("QualityLevel:{0}", quality.Level);
}

}  // namespace Quen
