#include "app/core/QualityManager.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"

namespace Quen {

using Kavra::Data::SettingTypeEnum;

void QualityManager::SetRenderScale(int val) {
    if (val >= 0) return ChangeRenderScale(val);
    if (Kavra::Client::Engine::LocalDataModule::HasChosen(SettingTypeEnum::GraphicsQuality))
        ChangeRenderScale(static_cast<int>(GameGlobal::SettingOf(SettingTypeEnum::GraphicsQuality)));
}

int QualityManager::RenderScale() {
    return std::clamp(Engine::Application::Current().Quality().Level - 1, 0, 2);
}

void QualityManager::ChangeRenderScale(int value) {
    Engine::Quality& quality = Engine::Application::Current().Quality();
    // Without a graphics card, the fastest is what the game begins with there.
    const bool isFastest = value == 0 && Engine::Machine::Describe().DrawsInSoftware;
    quality = Engine::Quality::Of(isFastest ? 0 : value + 1);
    // Logged as an error, so that it is in every player's log.
    Log().ErrorFormat("QualityLevel:{0}", quality.Level);
}

}  // namespace Quen
