#include "client/modules/KavraClientManager.h"

#include "framework/engine/PathIndexer.h"
#include "protocol/codec/Serializer.h"
#include "tables/sheets/MessageCodeManager.h"
#include "zone/client/BattleManager.h"

using namespace Varnis;
using Kavra::Data::GameDataManager;

namespace Kavra::Client {

void ConfigureGateClient() {
    using Engine::PathIndexer;
    using Config = Gate::Client::GateClientConfig;
    Config::DataRootDir = PathIndexer::DataRootDir;
    Config::ServerListUrl = PathIndexer::ServerURL;
    Config::LanguageRootDir = PathIndexer::LanguageRootDir;
    Config::BattleEditorDir = PathIndexer::GameEditorDir;
    Config::InitZones = &Gate::Client::BattleManager::Init;
    Config::ClientCodecClass = TypeOf<Gen::Client::Serializer>().FullName();
}

KavraClientManager::KavraClientManager(const Text& lang) {
    const Ref<LanguageManager> texts = Language->GetLanguage(lang);
    // The gate has no other field for the language.
    ClientInfo->region = lang;
    const Text& root = Gate::Client::GateClientConfig::DataRootDir;
    if (!root.IsNull()) {
        DataManager =
            std::make_unique<GameDataManager>(MakeRef<Gen::Client::Serializer>(), std::string(root), true);
        DataCenter = DataManager->DataCenter();
    }
    const Ref<LanguageManager> former = GameDataManager::LangManager();
    GameDataManager::SetLangManager(texts);
    try {
        if (DataManager != nullptr) DataManager->LoadClientTables();
    } catch (...) {
        GameDataManager::SetLangManager(former);
        throw;
    }
    Protocol::MessageCodeManager::SetInstance(MakeRef<Data::MessageCodeManager>(
        ClientCodec, Gate::Client::GateClientConfig::LanguageRootDir, lang));
}

}  // namespace Kavra::Client
