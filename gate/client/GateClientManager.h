#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "framework/core/base/Latest.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/LanguageManager.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "gate/client/GateClient.h"
#include "protocol/messages/gate/ServerList.h"

namespace Varnis {
class TemplateDataCenter;
}

namespace Gate::Client {

class ClientPassportManager;

// Settings that the start-up fills before it creates the manager. Null or empty: there is none.
struct GateClientConfig {
    static Varnis::Text ServerListUrl;     // serverlist.xml
    static Varnis::Text LanguageRootDir;   // a folder for each language
    static Varnis::Text ClientCodecClass;  // the full name of the codec for messages
    static Varnis::Text BattleCodec;       // the same for zones; the next three name classes of zones
    static Varnis::Text BattleDataFactory;
    static Varnis::Text BattleHostFactory;
    static Varnis::Text BattleSlaveFactory;
    static Varnis::Text BattleEditorDir;  // the data of zones
    static Varnis::Text DataRootDir;      // the design tables
    static Varnis::Text AccountID;        // the account until a screen asks for one, and its token
    static Varnis::Text Token;

    // Prepares what all clients share for zones, when the manager is created. Their library stands above this
    // one.
    static std::function<void()> InitZones;
    // Adds the modules for zones to a new client, unless its class has modules of its own.
    static std::function<void(GateClient&)> AddZoneModules;
    // Makes the Passport of each new manager, in place of a plain ClientPassportManager.
    static std::function<std::unique_ptr<ClientPassportManager>()> MakePassport;
};

// The servers from which a player can choose.
class ServerListManager {
public:
    virtual ~ServerListManager() = default;

    // Adds the servers of a list; they replace those with the same id. Errors: see Data::LoadServerList.
    virtual void LoadServerList(const Varnis::Text& path);
    virtual Varnis::ArrayList<Ref<Data::ServerInfo>> GetAllServers() const;
    // Null for an unknown id.
    virtual Ref<Data::ServerInfo> GetServer(const Varnis::Text& id) const;

private:
    Data::ServerMap serverList_;
};

// The texts of all languages.
class ClientLanguageManager {
public:
    virtual ~ClientLanguageManager() = default;

    // Reads lang.properties in each folder below the path, and replaces all languages that were loaded
    // before.
    virtual void LoadLanguage(const Varnis::Text& path);
    // `local_code` is the folder's name in lower case. Raises an Exception for an unknown language.
    virtual Ref<Varnis::LanguageManager> GetLanguage(const Varnis::Text& local_code) const;

private:
    Varnis::HashMap<Varnis::Text, Ref<Varnis::LanguageManager>> languages_;
};

// How a login tells who the player is. This class serves any gate and its game servers; see also KeyPassport.
class ClientPassportManager {
public:
    virtual ~ClientPassportManager() = default;

    // Changes a login request right before it is sent to the gate. This implementation replaces the token by
    // its MD5 digest, so that the token itself never leaves this device.
    virtual Ref<ClientEnterGateRequest> SignPassportData(const Ref<ClientEnterGateRequest>& request);
    // What the game server at this place gets for the login token in the gate's answer to `login`, which is
    // null before the first one. May replace a name in `host` by its address. This implementation returns the
    // token.
    virtual Varnis::Text AnswerGate(const Ref<ClientEnterGateRequest>& login, const Varnis::Text& token,
                                    std::string& host, std::int32_t port);
};

// What all clients share, created from GateClientConfig. A game derives its own manager, which creates
// clients of its own class. It is created at start-up, on the main thread; errors there are logged and
// raised.
class GateClientManager {
public:
    GateClientManager();
    virtual ~GateClientManager() = default;
    GateClientManager(const GateClientManager&) = delete;
    GateClientManager& operator=(const GateClientManager&) = delete;

    // The manager that was created last and still exists. InvalidOperationException when there is none.
    static GateClientManager& Instance();

    virtual Ref<GateClient> CreateGateClient() { return GateClient::Create(); }

    Ref<const Varnis::IO::IExternalizableFactory> ClientCodec;
    // Describes this device. Sent with every login.
    Ref<Data::ClientInfo> ClientInfo;
    // Null until the manager of a game sets it.
    std::shared_ptr<Varnis::TemplateDataCenter> DataCenter;
    std::unique_ptr<ServerListManager> ServerList;
    std::unique_ptr<ClientLanguageManager> Language;
    std::unique_ptr<ClientPassportManager> Passport;

private:
    const Varnis::Latest<GateClientManager> latest_{this};
};

}  // namespace Gate::Client
