#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/startup/StartupSettings.h"
#include "base/events/Event.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/Task.h"
#include "framework/core/types/Value.h"
#include "platform/engine/scene/SceneSingleton.h"

namespace Global::Common {

// The two files in the app's package: configuration.json, which names the server with the game's data, and
// lang.json, which holds short texts:
//
//     {"update_url": "http://…", "version": "1.2", "gmt_url": "http://…", "bucket": "main", "start": ["/a"]}
//     {"zh_cn": {"ok": "确定"}, "en": {"ok": "OK"}}
//
// Both are loaded as soon as this object is created. A broken file ends the loading with an error, and so
// does a missing configuration.json; a missing lang.json changes nothing. Main thread only.
class GlobalConfig final : public SceneSingleton<GlobalConfig> {
public:
    static constexpr std::string_view kFullTypeName = "Global.Common.GlobalConfig";
    using SceneSingleton::SceneSingleton;

    using JsonObject = Varnis::HashMap<Varnis::Text, Varnis::Value>;
    using Texts = Varnis::HashMap<Varnis::Text, Varnis::Text>;

    // Calls Load and LoadLang, and raises OnLoadComplete.
    Varnis::Task<> LoadConfig();
    Varnis::Task<> Load();
    // Adds to the texts that are loaded already.
    Varnis::Task<> LoadLang();

    // The text of configuration.json for the log, without secret keys.
    static std::string WithoutKeys(std::string text);

    // A text in the current language; empty when there is none for the key. Fails before the language is
    // loaded.
    static std::string GetLang(std::string_view key);

    Varnis::Ref<JsonObject> Configs;
    Varnis::Ref<Varnis::HashMap<Varnis::Text, Varnis::Ref<Texts>>> Lang;  // texts by language
    Varnis::Ref<Texts> LangMap;  // texts of the current language, set by the first GetLang
    bool UseMpq = false;
    Varnis::Event<> OnLoadComplete;

    inline static std::string LangKey = "zh_cn";
    inline static std::vector<std::string> StartScene;
    inline static Varnis::HashMap<Varnis::Text, Varnis::Text> StartScenesPath;
    inline static std::string UpdateVersionURL = Quen::StartupSettings::UpdateServer;
    inline static std::string update_url;
    inline static std::string version;
    inline static std::string bucket;
    inline static std::string router = "android";

private:
    void Init() override;
};

}  // namespace Global::Common
