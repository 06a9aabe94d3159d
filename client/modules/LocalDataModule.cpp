#include "client/modules/LocalDataModule.h"

#include <cmath>

#include "framework/core/util/Format.h"
#include "framework/reflect/json/PlainJson.h"
#include "platform/engine/Application.h"
#include "tables/sheets/GameDataManager.h"

using namespace Varnis;

namespace Kavra::Client::Engine {

namespace {

constexpr std::string_view QuickChatKey = "quickChat";

::Engine::Preferences& Preferences() {
    return ::Engine::Application::Current().Preferences();
}

std::string KeyOf(SettingTypeEnum type) {
    return Format("setting_{0}", type);
}

// Empty for a text that is something else than a list of ids.
std::vector<std::int32_t> ReadIds(std::string_view json) {
    std::vector<std::int32_t> ids;
    const auto list = JsonUtil::ContainerOfJson<ArrayList<Value>>(JsonUtil::FromPlainJson(json));
    if (list == nullptr) return ids;
    for (const Value& id : *list) {
        if (!id.Is<std::int64_t>() || !std::in_range<std::int32_t>(id.As<std::int64_t>())) return {};
        ids.push_back(static_cast<std::int32_t>(id.As<std::int64_t>()));
    }
    return ids;
}

}  // namespace

LocalDataModule::LocalDataModule(Gate::Client::GateClient& client) : GateClientModule(client) {
    for (std::size_t i = 0; i < settings_.size(); ++i) {
        const auto type = static_cast<SettingTypeEnum>(i);
        settings_[i] = Preferences().GetFloat(KeyOf(type), static_cast<float>(GetDefalutSet(type)));
    }
}

std::int32_t LocalDataModule::GetDefalutSet(SettingTypeEnum type) {
    if (type == SettingTypeEnum::GraphicsQuality) return 2;
    return type == SettingTypeEnum::GameFrameRate ? 0 : 1;
}

bool LocalDataModule::HasChosen(SettingTypeEnum type) {
    return Preferences().Has(KeyOf(type));
}

float LocalDataModule::GetSettingValue(SettingTypeEnum settingType) const {
    const auto i = static_cast<std::size_t>(settingType);
    return i < settings_.size() ? settings_[i] : static_cast<float>(GetDefalutSet(settingType));
}

void LocalDataModule::SaveSetting(const std::map<SettingTypeEnum, float>& changeMap) {
    for (const auto& [type, value] : changeMap) {
        const auto i = static_cast<std::size_t>(type);
        if (i >= settings_.size()) continue;
        const bool isOfPicture =
            type == SettingTypeEnum::GraphicsQuality || type == SettingTypeEnum::GameFrameRate;
        const bool isFirst = isOfPicture && !HasChosen(type);
        if (!isFirst && !(std::abs(settings_[i] - value) > 0.01f)) continue;
        settings_[i] = value;
        Preferences().SetFloat(KeyOf(type), value);
    }
    Preferences().Save();
}

void LocalDataModule::SaveQuickChat(std::vector<std::int32_t> quickChatList) {
    quickChatList_ = std::move(quickChatList);
    const auto ids = MakeRef<ArrayList<std::int32_t>>();
    for (const std::int32_t id : quickChatList_) ids->Add(id);
    SavingData(QuickChatKey, JsonUtil::ToPlainJson(ids));
}

std::vector<std::int32_t> LocalDataModule::LoadQuickChat() {
    if (quickChatList_.empty()) quickChatList_ = ReadIds(Preferences().GetText(QuickChatKey, "[]"));
    if (quickChatList_.empty())
        for (const auto& [id, phrase] : Data::GameDataManager::Instance().RaceChatTemplate)
            if (phrase->IsDefault == 1 && phrase->Type == 0) quickChatList_.push_back(id);
    return quickChatList_;
}

void LocalDataModule::SavingData(std::string_view key, std::string_view value) {
    Preferences().SetText(key, std::string(value));
    Preferences().Save();
}
void LocalDataModule::SavingData(std::string_view key, float value) {
    Preferences().SetFloat(key, value);
    Preferences().Save();
}
void LocalDataModule::SavingData(std::string_view key, std::int32_t value) {
    Preferences().SetNumber(key, value);
    Preferences().Save();
}

template <>
std::string LocalDataModule::LoadData(std::string_view key) {
    return Preferences().GetText(key);
}
template <>
float LocalDataModule::LoadData(std::string_view key) {
    return Preferences().GetFloat(key);
}
template <>
std::int32_t LocalDataModule::LoadData(std::string_view key) {
    return Preferences().GetNumber(key);
}

}  // namespace Kavra::Client::Engine
