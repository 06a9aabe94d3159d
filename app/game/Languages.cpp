#include "app/game/Languages.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <string_view>

#include "platform/engine/Application.h"

namespace Quen {

bool Languages::IsKnown(const std::string& name) {
    return std::ranges::any_of(std::filesystem::directory_iterator(Folder),
                               [&](const auto& entry) { return entry.path().filename() == name; });
}

std::string Languages::OfMachine() {
    for (const char* const name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* const value = std::getenv(name); value && *value)
            return std::string_view(value).starts_with("zh") ? "zh_cn" : "en";
    return "en";
}

void Languages::Choose(const std::string& wish) {
    Engine::Preferences& preferences = Engine::Application::Current().Preferences();
    if (!wish.empty()) preferences.SetText("lang", wish);
    if (!IsKnown(preferences.GetText("lang"))) preferences.SetText("lang", OfMachine());
}

Varnis::Ref<Varnis::LanguageManager> Languages::TextsOf(const std::string& language) {
    return Varnis::LanguageManager::LoadLanguages(Folder, "lang.properties").Get(language);
}

}  // namespace Quen
