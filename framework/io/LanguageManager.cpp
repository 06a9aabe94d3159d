#include "framework/io/LanguageManager.h"

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextOrder.h"
#include "framework/io/Resource.h"

namespace Varnis {

LanguageManager::LanguageManager() : log_(Log::LoggerFactory::GetLogger("LanguageManager")) {}

void LanguageManager::Clear() {
    languageMap_.Clear();
}

void LanguageManager::InitWithPath(std::string_view path) {
    const Text text = IO::Resource::LoadAllText(path);
    if (text.IsNull())
        log_->Warn("No language text at " + std::string(path));
    else
        InitWithText(text);
}

void LanguageManager::InitWithText(std::string_view text) {
    languageMap_.TryParseText(text);
}

bool LanguageManager::ContainsKey(std::string_view key) const {
    return languageMap_.ContainsKey(key);
}

std::string LanguageManager::GetString(std::string_view key) const {
    const Text* text = languageMap_.Find(key);
    return text != nullptr ? text->Str() : std::string(key);
}

std::string LanguageManager::GetFormatString(std::string_view key, std::span<const Value> args) const {
    const Text* text = languageMap_.Find(key);
    return text != nullptr ? Format(*text, args) : std::string(key);
}

HashMap<Text, Ref<LanguageManager>> LanguageManager::LoadLanguages(std::string_view languageRoot,
                                                                   std::string_view langFileName) {
    HashMap<Text, Ref<LanguageManager>> languages;
    const auto folders = IO::Resource::ListDirectories(languageRoot, false);
    if (!folders) return languages;
    for (const std::string& folder : *folders) {
        const Text text =
            IO::Resource::LoadAllText(IO::Resource::CombinePath({languageRoot, folder, langFileName}));
        if (text.IsNull()) continue;
        const auto language = MakeRef<LanguageManager>();
        language->InitWithText(text);
        languages.Add(ToLower(folder), language);
    }
    return languages;
}

}  // namespace Varnis
