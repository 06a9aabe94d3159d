#pragma once

#include <functional>
#include <memory>
#include <string_view>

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

// What the start-up fills before it makes the manager. Null is nothing.
struct GateClientConfig {
    static Varnis::Text ServerListUrl;     // serverlist.xml
    static Varnis::Text LanguageRootDir;   // a folder for each language
    static Varnis::Text ClientCodecClass;  // the full name of the codec for messages
    static Varnis::Text BattleCodec;       // the same for zones; the next three make what zones consist of
    static Varnis::Text BattleDataFactory;
    static Varnis::Text BattleHostFactory;
    static Varnis::Text BattleSlaveFactory;
    static Varnis::Text BattleEditorDir;  // the data of zones
    static Varnis::Text DataRootDir;      // the design tables
    static Varnis::Text AccountID;        // who plays until a screen says it, and by which token
    static Varnis::Text Token;

    // Set by the library of the zones, which stands above this one. The first prepares what all clients
    // share, when the manager is made; the second adds the modules of a client that has none of its own.
    static std::function<void()> InitZones;
    static std::function<void(GateClient&)> InitZoneModules;
};

// The servers that can be chosen.
class ServerListManager {
public:
    virtual ~ServerListManager() = default;

    // Takes the entries of a list over those that are here. Errors: see Data::LoadServerList.
    virtual void LoadServerList(const Varnis::Text& path);
    virtual Varnis::ArrayList<Ref<Data::ServerInfo>> GetAllServers() const;
    // Null when there is none.
    virtual Ref<Data::ServerInfo> GetServer(const Varnis::Text& id) const;

private:
    Data::ServerMap serverList_;
};

// The texts of every language.
class ClientLanguageManager {
public:
    virtual ~ClientLanguageManager() = default;

    // Reads lang.properties in each folder below the path, in place of what was here.
    virtual void LoadLanguage(const Varnis::Text& path);
    // By the folder's name in lower case. Without such a language: "语言类型不存在: " and the code.
    virtual Ref<Varnis::LanguageManager> GetLanguage(const Varnis::Text& local_code) const;

private:
    Varnis::HashMap<Varnis::Text, Ref<Varnis::LanguageManager>> languages_;
};

class ClientPassportManager {
public:
    virtual ~ClientPassportManager() = default;

    // What a client does to its request right before it goes to the gate. This one replaces the token by its
    // MD5, so that the token itself is never sent.
    virtual Ref<ClientEnterGateRequest> SignPassportData(const Ref<ClientEnterGateRequest>& request);
};

// What all clients share, made from GateClientConfig. A game derives its own, which makes clients of its own
// class. Made at start-up, on the main thread; what fails there is logged and raised.
class GateClientManager {
public:
    GateClientManager();
    virtual ~GateClientManager() = default;
    GateClientManager(const GateClientManager&) = delete;
    GateClientManager& operator=(const GateClientManager&) = delete;

    // The last one that was made and is still there. InvalidOperationException when there is none.
    static GateClientManager& Instance();

    virtual Ref<GateClient> CreateGateClient() { return GateClient::Create(); }

    Ref<const Varnis::IO::IExternalizableFactory> ClientCodec;
    // This device. Sent with every login.
    Ref<Data::ClientInfo> ClientInfo;
    // Empty, until the manager of a game sets it.
    std::shared_ptr<Varnis::TemplateDataCenter> DataCenter;
    std::unique_ptr<ServerListManager> ServerList;
    std::unique_ptr<ClientLanguageManager> Language;
    std::unique_ptr<ClientPassportManager> Passport;

private:
    const Varnis::Latest<GateClientManager> latest_{this};
};

}  // namespace Gate::Client
