#include "app/game/HomeServer.h"

#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "framework/io/LanguageManager.h"
#include "protocol/codec/Serializer.h"

namespace Quen {

namespace fs = std::filesystem;

using Gate::Server::LocalServer;
using Kavra::Client::Engine::PathIndexer;
using Kavra::Data::GameDataManager;

namespace {

constexpr const char* kLanguages = "data/templates/templates_lua/lang";

// Read once for all servers of a process.
std::shared_ptr<const GameDataManager> Tables() {
    static const auto& tables = *new std::shared_ptr<const GameDataManager>(
        std::make_shared<GameDataManager>(Varnis::MakeRef<Kavra::Gen::Client::Serializer>(), "data", false));
    return tables;
}

LocalServer::Settings SettingsOf(const HomeServer::Settings& settings) {
    fs::create_directories(settings.Folder);
    LocalServer::Settings server;
    server.Lobby = {.Tables = Tables(),
                    .Texts = Varnis::LanguageManager::LoadLanguages(kLanguages, "lang.properties").Get("en"),
                    .StandsAt = settings.StandsAt};
    if (settings.KeepsPlayers)
        server.Players = std::make_shared<Gate::Server::Players>(settings.Folder / "players");
    return server;
}

// In all languages.
Kavra::Data::BanWords BanWordsOfAll() {
    Kavra::Data::BanWords words;
    const auto languages = Varnis::LanguageManager::LoadLanguages(kLanguages, "lang.properties");
    for (const auto& texts : languages.Values())
        for (int number = 1; texts->ContainsKey("ban_" + std::to_string(number)); ++number)
            words.Insert(texts->GetString("ban_" + std::to_string(number)));
    return words;
}

}  // namespace

HomeServer::HomeServer(const Settings& settings)
    : server_(SettingsOf(settings)), moderation_(BanWordsOfAll()) {
    YiDunManager::Instance().Service = moderation_.Service();

    const fs::path list = settings.Folder / "serverlist.xml";
    const std::string text = Varnis::Format(
        R"(<servers><serverList><server id="1" name="Home" address="127.0.0.1:{0}"/></serverList></servers>)",
        server_.GatePort());
    Varnis::IO::ReplaceFile(list, [&](Varnis::IO::Stream& output) { output.Write(Varnis::BytesOf(text)); });

    PathIndexer::Init(false);
    PathIndexer::DataRootDir = "data";
    PathIndexer::TemplateDir = "data/templates/templates_lua";
    PathIndexer::LanguageRootDir = kLanguages;
    PathIndexer::ServerURL = list.string();
    PathIndexer::UiDir = "res/ui";
    PathIndexer::Res = "build/art/res/";
    Code::System::AB::ABSystemImpl::RootPath = "build/art";
}

HomeServer::~HomeServer() {
    PathIndexer::IsInit = false;
}

}  // namespace Quen
