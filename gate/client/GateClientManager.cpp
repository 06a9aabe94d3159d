#include "gate/client/GateClientManager.h"

#include <string>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/MD5.h"
#include "framework/reflect/ReflectionUtil.h"

using namespace Varnis;

namespace Gate::Client {

Text GateClientConfig::ServerListUrl;
Text GateClientConfig::LanguageRootDir;
Text GateClientConfig::ClientCodecClass;
Text GateClientConfig::BattleCodec;
Text GateClientConfig::BattleDataFactory;
Text GateClientConfig::BattleHostFactory;
Text GateClientConfig::BattleSlaveFactory;
Text GateClientConfig::BattleEditorDir;
Text GateClientConfig::DataRootDir;
Text GateClientConfig::AccountID = "demo482";
Text GateClientConfig::Token = "demo482";
std::function<void()> GateClientConfig::InitZones;
std::function<void(GateClient&)> GateClientConfig::AddZoneModules;
std::function<std::unique_ptr<ClientPassportManager>()> GateClientConfig::MakePassport;

void ServerListManager::LoadServerList(const Text& path) {
    for (const auto& [id, server] : Data::LoadServerList(path)) serverList_.Put(id, server);
}

ArrayList<Ref<Data::ServerInfo>> ServerListManager::GetAllServers() const {
    ArrayList<Ref<Data::ServerInfo>> servers;
    for (const auto& [id, server] : serverList_) servers.Add(server);
    return servers;
}

Ref<Data::ServerInfo> ServerListManager::GetServer(const Text& id) const {
    return serverList_.Get(id);
}

void ClientLanguageManager::LoadLanguage(const Text& path) {
    languages_ = LanguageManager::LoadLanguages(path, "lang.properties");
}

Ref<LanguageManager> ClientLanguageManager::GetLanguage(const Text& local_code) const {
    const Ref<LanguageManager>* language = languages_.Find(local_code);
    if (language == nullptr) throw Exception("语言类型不存在: " + std::string(local_code));
    return *language;
}

Ref<ClientEnterGateRequest> ClientPassportManager::SignPassportData(
    const Ref<ClientEnterGateRequest>& request) {
    if (request->c2s_token.IsNull()) throw ArgumentNullException("c2s_token");
    request->c2s_token = CMD5::CalculateMD5(request->c2s_token);
    return request;
}

Text ClientPassportManager::AnswerGate(const Ref<ClientEnterGateRequest>&, const Text& token, std::string&,
                                       std::int32_t) {
    return token;
}

GateClientManager::GateClientManager() {
    try {
        if (GateClientConfig::ClientCodecClass.IsNullOrEmpty())
            throw InvalidOperationException("ClientCodecClass is null");
        ClientCodec =
            ReflectionUtil::CreateInterface<IO::IExternalizableFactory>(GateClientConfig::ClientCodecClass);
        ClientInfo = MakeRef<Data::ClientInfo>();
        ServerList = std::make_unique<ServerListManager>();
        ServerList->LoadServerList(GateClientConfig::ServerListUrl);
        Language = std::make_unique<ClientLanguageManager>();
        Language->LoadLanguage(GateClientConfig::LanguageRootDir);
        Passport = GateClientConfig::MakePassport ? GateClientConfig::MakePassport()
                                                  : std::make_unique<ClientPassportManager>();
        if (GateClientConfig::InitZones) GateClientConfig::InitZones();
    } catch (const std::exception& error) {
        Log::LoggerFactory::GetLogger("GateClientManager")->Error(error.what(), error);
        throw;
    }
}

GateClientManager& GateClientManager::Instance() {
    GateClientManager* const instance = Latest<GateClientManager>::Get();
    if (instance == nullptr) throw InvalidOperationException("There is no GateClientManager yet.");
    return *instance;
}

}  // namespace Gate::Client
