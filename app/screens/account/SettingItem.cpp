#include "app/screens/account/SettingItem.h"

#include <cmath>

#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/QualityManager.h"
#include "framework/core/util/NumberText.h"

namespace Quen {

using Kavra::Client::Engine::LocalDataModule;
using enum Kavra::Data::SettingTypeEnum;

namespace {

// The setting of a volume is its share of 80 dB, and one hears little of the lower half. So the middle of the
// slider stands for kMiddle, and the rest of its way follows.
constexpr float kMiddle = 0.85F;

bool IsVolume(SettingItem::SettingTypeEnum type) {
    return type == BackgroundMusic || type == SoundEffect;
}

// What the present picture is, also before the player has chosen.
float ValueOf(SettingItem::SettingTypeEnum type) {
    if (type == GraphicsQuality) return static_cast<float>(QualityManager::RenderScale());
    if (type == GameFrameRate) return Engine::Application::Current().Loop().FrameRate() > 30 ? 1 : 0;
    return GameGlobal::SettingOf(type);
}

}  // namespace

std::optional<SettingItem::SettingTypeEnum> SettingItem::TypeOf(std::string_view name) {
    int number = 0;
    if (!name.starts_with("st") || !Varnis::TryParseNumber(name.substr(2), number) || number < 1 ||
        number >= static_cast<int>(Max))
        return std::nullopt;
    return static_cast<SettingTypeEnum>(number);
}

SettingItem::SettingItem(Kui::Ref<Kui::Component> view, SettingTypeEnum settingTypeEnum)
    : view_(std::move(view)),
      settingTypeEnum_(settingTypeEnum),
      kind_(static_cast<Kind>(view_->Controller("count")->Selected())) {
    if (kind_ != Kind::Slider) toggle_ = view_->Controller("selectToggleIndex");
    if (kind_ == Kind::Slider || kind_ == Kind::Switch) {
        slider_ = view_->Child<Kui::Slider>(kind_ == Kind::Slider ? "slider1" : "slider2");
        slider_->SetRange(0, 1);
    }
    ShowValue(ValueOf(settingTypeEnum_));
    if (toggle_) toggle_->OnChange().Add([this] { OnToggleChanged(); });
    // One button for both, since a second press counts only for a button that has stayed.
    if (const auto turn = view_->TryChild("turn"))
        turn->OnClick().Add([this] { toggle_->Select(1 - toggle_->Selected()); });
    if (slider_) {
        slider_->On(Kui::Events::Changed).Add([this] { Apply(); });
        slider_->On(Kui::Events::TouchEnd).Add([this] { Store(); });
    }
}

float SettingItem::Value() const {
    if (toggle_ && (!slider_ || toggle_->Selected() == 0)) return static_cast<float>(toggle_->Selected());
    const auto place = static_cast<float>(slider_->Value());
    return IsVolume(settingTypeEnum_) ? std::pow(place, -std::log2(kMiddle)) : place;
}

void SettingItem::ShowValue(float value) const {
    if (slider_)
        slider_->SetValue(IsVolume(settingTypeEnum_) ? std::pow(value, -1 / std::log2(kMiddle)) : value);
    if (toggle_) toggle_->Select(slider_ ? value > 0 : static_cast<int>(value));
    ShowHeight();
}

void SettingItem::ShowHeight() const {
    if (kind_ == Kind::Switch) view_->SetSize({view_->Size().X, toggle_->Selected() == 1 ? 160.0F : 77.0F});
}

void SettingItem::OnToggleChanged() const {
    // A switch that was off when the window opened has no former value, so it takes the default.
    if (kind_ == Kind::Switch && toggle_->Selected() == 1 && slider_->Value() == 0)
        slider_->SetValue(LocalDataModule::GetDefalutSet(settingTypeEnum_));
    ShowHeight();
    Apply();
    Store();
}

void SettingItem::Apply() const {
    const float value = Value();
    switch (settingTypeEnum_) {
        case GraphicsQuality:
            return QualityManager::Instance().SetRenderScale(static_cast<int>(value));
        case GameFrameRate:
            return GameGlobal::Instance().SetGameFrame(value);
        case BackgroundMusic:
            return AudioMixerManager::Instance().SetBGMVolume(value);
        case SoundEffect:
            return AudioMixerManager::Instance().SetEffectVolume(value);
        default:  // the next race reads it at its start
            return;
    }
}

void SettingItem::Store() const {
    GameGlobal::LocalDataModule()->SaveSetting({{settingTypeEnum_, Value()}});
}

}  // namespace Quen
