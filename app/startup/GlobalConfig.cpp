#include "app/startup/GlobalConfig.h"

#include <filesystem>

#include "framework/core/await/Awaiter.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/reflect/json/PlainJson.h"
#include "platform/engine/Application.h"
#include "platform/engine/WebRequest.h"

namespace Global::Common {

using Engine::Application;
using Varnis::JsonUtil::ContainerOfJson;
using Varnis::JsonUtil::FromPlainJson;
using Varnis::JsonUtil::TextOfJson;

namespace {

std::shared_ptr<Engine::WebRequest> RequestPackaged(std::string_view name) {
    const std::filesystem::path folder = Application::Current().PackagedDataPath();
    return Engine::WebRequest::Get((folder / name).string());
}

}  // namespace

std::string GlobalConfig::WithoutKeys(std::string text) {
    for (const std::string_view name : {"\"textSecretKey\"", "\"appSecret\""}) {
        const std::size_t key = text.find(name);
        if (key == std::string::npos) continue;
        const std::size_t begin = text.find('"', key + name.size());
        if (begin == std::string::npos) return text.substr(0, key);
        const std::size_t end = std::min(text.find('"', begin + 1), text.size());
        text.replace(begin + 1, end - begin - 1, "...");
    }
    return text;
}

void GlobalConfig::Init() {
    static_cast<void>(LoadConfig());
}

Varnis::Task<> GlobalConfig::LoadConfig() {
    co_await Load();
    co_await LoadLang();
    OnLoadComplete();
}

Varnis::Task<> GlobalConfig::Load() {
    const auto request = co_await RequestPackaged("configuration.json");
    const std::string& text = request->Text();
    Application::Current().Log().Information("------------- load config -------------\n" + WithoutKeys(text));
    if (!text.empty()) Configs = ContainerOfJson<JsonObject>(FromPlainJson(text));

    const Varnis::Value start = (*Configs)["start"];
    update_url = TextOfJson((*Configs)["update_url"]);
    version = TextOfJson((*Configs)["version"]);
    bucket = TextOfJson((*Configs)["bucket"]);
    UpdateVersionURL = update_url + "/" + version + "/" + bucket + "/" + router + "/";

    StartScene.clear();
    for (const Varnis::Value& name : *ContainerOfJson<Varnis::ArrayList<Varnis::Value>>(start)) {
        StartScene.push_back(TextOfJson(name));
    }
    // The names begin with a separator.
    const std::string dir = std::filesystem::path(Application::Current().PersistentDataPath()) / router;
    for (const std::string& name : StartScene) StartScenesPath.Put(name, dir + name + ".ab");
}

Varnis::Task<> GlobalConfig::LoadLang() {
    const auto request = co_await RequestPackaged("lang.json");
    Application::Current().Log().Information("------------- load lang -------------");
    if (request->Text().empty()) co_return;
    const Varnis::Ref<JsonObject> languages = ContainerOfJson<JsonObject>(FromPlainJson(request->Text()));
    if (!Lang) Lang = Varnis::MakeRef<Varnis::HashMap<Varnis::Text, Varnis::Ref<Texts>>>(languages->Count());
    for (const auto [language, texts] : *languages) {
        Varnis::Ref<Texts> table;
        Lang->TryGetOrCreate(language, table, [](const auto&) { return Varnis::MakeRef<Texts>(); });
        for (const auto [key, text] : *ContainerOfJson<JsonObject>(texts)) table->Put(key, TextOfJson(text));
    }
}

std::string GlobalConfig::GetLang(std::string_view key) {
    GlobalConfig& config = Instance();
    if (!config.LangMap) config.LangMap = (*config.Lang)[LangKey];
    return std::string(std::string_view(config.LangMap->Get(key)));
}

}  // namespace Global::Common
