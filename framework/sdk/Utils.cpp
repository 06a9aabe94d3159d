/*
 * Hashes text, stores values as JSON in the preferences, and reports analytics events once. Stored
 * values and the marks of reported events share the same preferences, so their keys must differ.
 */
#include "framework/sdk/Utils.h"

#include <algorithm>
#include <cctype>

#include "framework/core/util/MD5.h"
#include "framework/core/util/Utf16.h"
#include "framework/sdk/SDKKey.h"
#include "framework/sdk/SimpleSDK.h"
#include "platform/engine/Application.h"

namespace Global::Common::Utils {

std::string GenMd5(std::string_view data) {
    std::string ascii;
    for (const char16_t unit : Varnis::ToUtf16(data)) ascii += unit < 0x80 ? static_cast<char>(unit) : '?';
    std::string digest = Varnis::CMD5::CalculateMD5(ascii);
    std::transform(digest.begin(), digest.end(), digest.begin(),
                   [](unsigned char digit) { return static_cast<char>(std::toupper(digit)); });
    return digest;
}

bool TryLoadPersistence(std::string_view key, Varnis::Value& value) {
    Engine::Application& application = Engine::Application::Current();
    if (!application.Preferences().Has(key)) return false;
    try {
        // Assigned after the parse succeeds, so broken JSON leaves `value` as it was.
        value = Varnis::JsonUtil::FromPlainJson(application.Preferences().GetText(key));
        return true;
    } catch (const Varnis::FormatException& error) {
        application.Log().Error(error.Message());
        return false;
    }
}

void SavePersistence(std::string_view key, const Varnis::Value& data) {
    // Doesn't call Preferences().Save(). A caller that needs the data on the disk does that, as
    // SimpleSDK does for orders.
    Engine::Application::Current().Preferences().SetText(key, Varnis::JsonUtil::ToPlainJson(data));
}

void SDKFireCustom(std::string_view sdkKey) {
    Engine::Preferences& preferences = Engine::Application::Current().Preferences();
    if (preferences.Has(sdkKey)) return;
    SDK::SDKEventData data;
    data.Set(SDK::SDKKey::CustomEventName, sdkKey);
    SDK::SimpleSDK::Instance().DoAnyFunction(SDK::SDKKey::CustomEvent, data);
    // The test above looks for the key alone, so the number itself doesn't matter.
    preferences.SetNumber(sdkKey, 1);
}

}  // namespace Global::Common::Utils
