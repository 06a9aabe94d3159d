#include "app/screens/account/LastPlayer.h"

#include <algorithm>

#include "app/core/Log.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LocalDataModule.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "platform/engine/Application.h"

namespace Quen {

using Kavra::Client::Engine::LocalDataModule;
using Kavra::Client::Modules::LoginModule;
namespace CUtils = Varnis::CUtils;

namespace {

// A name in each line, the last one first. Former versions kept only that one.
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

bool AreAlike(const std::string& one, const std::string& other) {
    return Varnis::EqualsIgnoreCase(CUtils::Trim(one), CUtils::Trim(other));
}

// The same name, or else the first one that is alike; the end when there is none.
auto Find(const std::vector<std::string>& names, const std::string& name) {
    const auto same = std::ranges::find(names, name);
    if (same != names.end()) return same;
    return std::ranges::find_if(names, [&](const std::string& one) { return AreAlike(one, name); });
}

}  // namespace

LastPlayer LastPlayer::Read() {
    TakePasswordOutOfPreferences();
    Engine::Application& application = Engine::Application::Current();
    LastPlayer last{.Password = application.Secrets().Get(kPasswordKey),
                    .Owner = LocalDataModule::LoadData<std::string>(kOwnerKey)};
    const auto names = LocalDataModule::LoadData<std::string>(kAccountKey);
    for (const std::string_view name : CUtils::Split(names, '\n')) last.Names.emplace_back(name);
    // The first versions knew nobody else.
    last.HasTyped = !names.empty() && application.Preferences().GetNumber(kTypedKey, 1) == 1;
    return last;
}

std::string LastPlayer::Meant(const std::string& name) const {
    const auto found = Find(Names, name);
    return found != Names.end() ? *found : name;
}

bool LastPlayer::IsOwner(const std::string& name) const {
    std::vector<std::string> all = Names;
    all.push_back(Owner);
    return Find(all, name) == all.end() - 1;
}

void LastPlayer::Keep(const Kavra::Client::KavraClient& client) {
    const LoginModule& login = *client.LoginModule;
    LocalDataModule::SavingData(kTypedKey, std::int32_t{login.IsTyped});
    if (!login.IsTyped)
        return LocalDataModule::SavingData(kOwnerKey, client.CharacterModule->RoleInfo->name.View());
    std::string names = login.AccountID.Str();
    for (const std::string& name : Read().Names)
        if (!name.empty() && name != login.AccountID) names += '\n' + name;
    LocalDataModule::SavingData(kAccountKey, names);
    Engine::Application::Current().Secrets().Set(kPasswordKey, login.Token.Str());
}

void LastPlayer::Forget(const LoginModule& login) {
    if (login.IsTyped && login.AccountID == Read().Names.front())
        LocalDataModule::SavingData(kTypedKey, std::int32_t{0});
}

}  // namespace Quen
