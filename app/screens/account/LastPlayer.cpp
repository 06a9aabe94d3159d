#include "app/screens/account/LastPlayer.h"

#include "app/core/Log.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LocalDataModule.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/Utf16.h"
#include "platform/engine/Application.h"

namespace Quen {

using Kavra::Client::Engine::LocalDataModule;
using Kavra::Client::Modules::LoginModule;

namespace {

constexpr std::string_view kAccountKey = "ACCOUNT";
constexpr std::string_view kPasswordKey = "PWD";
constexpr std::string_view kTypedKey = "TYPED";
constexpr std::string_view kOwnerKey = "OWNER";

// Former versions kept the password in the preferences, as Base64.
void TakePasswordOutOfPreferences() {
    Engine::Application& application = Engine::Application::Current();
    const std::string former = application.Preferences().GetText(kPasswordKey);
    if (former.empty()) return;
    try {
        application.Secrets().Set(kPasswordKey, std::string(Varnis::AsText(Varnis::Base64::Decode(former))));
    } catch (const Varnis::FormatException&) {
        Log().Warn("The password of a former version cannot be read.");
    }
    application.Preferences().Remove(kPasswordKey);
}

}  // namespace

LastPlayer LastPlayer::Read() {
    TakePasswordOutOfPreferences();
    return {.Account = LocalDataModule::LoadData<std::string>(kAccountKey),
            .Password = Engine::Application::Current().Secrets().Get(kPasswordKey),
            .HasTyped = LocalDataModule::LoadData<std::int32_t>(kTypedKey) == 1,
            .Owner = LocalDataModule::LoadData<std::string>(kOwnerKey)};
}

void LastPlayer::Keep(const Kavra::Client::KavraClient& client) {
    const LoginModule& login = *client.LoginModule;
    LocalDataModule::SavingData(kTypedKey, std::int32_t{login.IsTyped});
    if (!login.IsTyped)
        return LocalDataModule::SavingData(kOwnerKey, client.CharacterModule->RoleInfo->name.View());
    LocalDataModule::SavingData(kAccountKey, login.AccountID.View());
    Engine::Application::Current().Secrets().Set(kPasswordKey, login.Token.Str());
}

void LastPlayer::Forget(const LoginModule& login) {
    if (login.IsTyped && login.AccountID == LocalDataModule::LoadData<std::string>(kAccountKey))
        LocalDataModule::SavingData(kTypedKey, std::int32_t{0});
}

}  // namespace Quen
