#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "client/modules/LocalRecords.schema.h"
#include "gate/client/GateClientModule.h"

namespace Kavra::Client::Engine {

using Data::SettingTypeEnum;

// What belongs to this device and not to the player's account: settings, and the phrases that a player has at
// hand during a race. The start-up adds this module to the client. Changes are on the disk when the function
// that makes them returns.
class LocalDataModule : public Gate::Client::GateClientModule {
public:
    explicit LocalDataModule(Gate::Client::GateClient& client);

    // What a setting is until the player changes it.
    static std::int32_t GetDefalutSet(SettingTypeEnum type);
    // Whether the player has chosen a value. Until then, the picture is as good and as smooth as the machine
    // allows.
    static bool HasChosen(SettingTypeEnum type);
    float GetSettingValue(SettingTypeEnum settingType) const;
    // Saves values that differ from the present ones by more than 0.01, and always the first choice of
    // GraphicsQuality and GameFrameRate.
    void SaveSetting(const std::map<SettingTypeEnum, float>& changeMap);

    // The ids of phrases, in the player's order.
    void SaveQuickChat(std::vector<std::int32_t> quickChatList);
    // The player's phrases. Without any, those that the design tables give to everybody.
    std::vector<std::int32_t> LoadQuickChat();

    // ---- Single values, under keys that the caller chooses

    static void SavingData(std::string_view key, std::string_view value);
    static void SavingData(std::string_view key, float value);
    static void SavingData(std::string_view key, std::int32_t value);
    // A std::string, a float or an std::int32_t; "" or 0 when there is none.
    template <class T>
    static T LoadData(std::string_view key);

private:
    std::array<float, static_cast<std::size_t>(SettingTypeEnum::Max)> settings_;
    std::vector<std::int32_t> quickChatList_;
};

template <>
std::string LocalDataModule::LoadData(std::string_view key);
template <>
float LocalDataModule::LoadData(std::string_view key);
template <>
std::int32_t LocalDataModule::LoadData(std::string_view key);

}  // namespace Kavra::Client::Engine
