#include <chrono>
#include <iostream>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

#include "framework/core/CoreAssembly.h"
#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Clock.h"
#include "framework/io/IOAssembly.h"
#include "framework/io/messages/MessageCodeManager.h"
#include "framework/reflect/ReflectionUtil.h"
#include "gate/client/GateClientManager.h"
#include "gate/server/LobbyServer.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

using namespace Varnis;
using namespace Gate::Client;
using Gate::Server::LobbyServer;

namespace {

constexpr std::string_view Usage =
    R"(gateclient                    plays a login through with a server of its own
gateclient ID [ACCOUNT]       the same with a server of data/serverlist.xml; kick the player there
)";

void Say(const std::string& line) {
    std::cout << line << std::endl;
}

class Player {
public:
    explicit Player(const Ref<GateClient>& client) : client_(client) {
        client_->OnGateQueueUpdated.Add([](const Ref<ClientEnterGateInQueueNotify>& notify) {
            Say("queue    " + std::to_string(notify->QueueIndex) + " in front");
        });
        client_->GameSession().OnDisconnected.Add([](CloseReason reason, const Text& text) {
            if (reason == CloseReason::ClientClose) return;
            Say("lost     " + Value(reason).ToString() +
                (text.IsNullOrEmpty() ? "" : ": " + std::string(text)));
        });
        client_->OnError.Add([](const std::exception_ptr& error) {
            Say(std::string("error    ") + ExceptionExt::ErrorOf(error).what());
        });
        client_->GameSession().Listen<PlayerDynamicNotify>([this](const Ref<PlayerDynamicNotify>& push) {
            for (const auto& property : *push->s2c_data)
                Say("push     " + std::string(property->key) + " = " + std::string(property->value));
            hasPush_ = true;
        });
    }

    void Login(const Ref<Gate::Data::ServerInfo>& server, const std::string& account) {
        Say("login    " + account + " at " + std::string(server->address));
        const auto answer = Wait(client_->ConnectGateAndServerAsync(server, account, "a password"));
        if (answer->s2c_code != ClientEnterGateResponse::CODE_OK_IN_QUEUE) {
            Check(*answer, "game     connected");
            return;
        }
        Say("gate     has a queue");
        WaitFor([&] { return !client_->GateSession().IsConnected(); });
        Check(*Wait(client_->ConnectServerAsync()), "game     connected");
    }

    void Return() { Check(*Wait(client_->ConnectServerAsync()), "game     connected again"); }

    void EnterGame() {
        auto roles = Ask<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>())->s2c_roles;
        if (roles->Count() == 0) {
            auto create = MakeRef<ClientCreateRoleRequest>();
            create->c2s_name = client_->AccountName();
            create->c2s_template_id = 1;
            Check(*Ask<ClientCreateRoleResponse>(create), "role     created");
            roles = Ask<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>())->s2c_roles;
        }
        auto enter = MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = (*roles)[0]->uuid;
        Check(*Ask<ClientEnterGameResponse>(enter), "in game  as " + std::string((*roles)[0]->name));
    }

    void Leave() {
        Check(*Ask<ClientExitGameResponse>(MakeRef<ClientExitGameRequest>()), "left     the game");
        client_->Disconnect();
    }

    void Ping() {
        Ask<ClientPong>(MakeRef<ClientPing>());
        Say("ping     " + std::to_string(client_->CurrentPing()) + " ms");
    }

    void WaitForPush() {
        WaitFor([&] { return hasPush_; });
    }
    void WaitForKick() {
        WaitFor([&] { return client_->IsGameDisconnected(); });
        // Calls the listeners of the disconnection.
        client_->Update(0);
    }

private:
    // A refusal of the gate is inside the answer to the whole login.
    static void Check(Varnis::Protocol::Response& answer, const std::string& line) {
        if (answer.IsSuccess()) return Say(line);
        Varnis::Protocol::Response& refusal =
            answer.InnerResponse == nullptr ? answer : *answer.InnerResponse;
        refusal.EndRead();
        throw InvalidOperationException("this ends with " + std::to_string(refusal.s2c_code) + ": " +
                                        std::string(refusal.s2c_msg));
    }

    template <class Condition>
    void WaitFor(Condition condition) {
        for (std::int64_t last = CUtils::TickTimeMS(); !condition();) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            const std::int64_t now = CUtils::TickTimeMS();
            client_->Update(static_cast<std::int32_t>(now - last));
            last = now;
        }
    }
    template <class T>
    T Wait(Task<T> task) {
        WaitFor([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
    template <class RSP>
    Ref<RSP> Ask(const Ref<Object>& request) {
        return Wait(client_->GameSession().RequestAsync<RSP>(request));
    }

    const Ref<GateClient> client_;
    bool hasPush_ = false;
};

void Play(const Ref<GateClient>& client, const std::string& server, const std::string& account) {
    std::optional<LobbyServer> own;
    if (server.empty()) {
        own.emplace();
        own->Change([](LobbyServer::Rules& rules) {
            rules.QueueLength = 3;
            rules.QueueStepMS = 200;
        });
    }
    const auto info = own ? own->Info() : GateClientManager::Instance().ServerList->GetServer(server);
    if (info == nullptr) throw ArgumentException("There is no server " + server + " in the list.");

    Player player(client);
    player.Login(info, account);
    player.EnterGame();
    player.Ping();
    if (own) {
        auto push = MakeRef<PlayerDynamicNotify>();
        push->s2c_data = MakeRef<ArrayList<Ref<Gate::Data::PropertyStruct>>>();
        push->s2c_data->Add(MakeRef<Gate::Data::PropertyStruct>("gold", "100", true));
        own->Push(push);
        player.WaitForPush();
        own->Kick("Maintenance");
    } else {
        Say("waits    for somebody to kick the player");
    }
    player.WaitForKick();
    player.Return();
    player.EnterGame();
    player.Leave();
}

}  // namespace

int main(int count, char** arguments) {
    const std::string server = count > 1 ? arguments[1] : "";
    if (server.starts_with("-")) {
        std::cout << Usage;
        return server == "--help" ? 0 : 2;
    }
    try {
        Log::LoggerFactory::Silence();
        for (const Assembly* assembly :
             {&CoreAssembly(), &IO::IOAssembly(), &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        GateClientConfig::ClientCodecClass = "Kavra.Gen.Client.Serializer";
        GateClientConfig::ServerListUrl = "data/serverlist.xml";
        GateClientConfig::LanguageRootDir = "data/templates/templates_lua/lang";
        GateClientManager manager;
        Varnis::Protocol::MessageCodeManager::SetInstance(
            MakeRef<Varnis::Protocol::MessageCodeManager>(manager.ClientCodec));
        const Ref<GateClient> client = manager.CreateGateClient();
        std::exception_ptr failure;
        try {
            Play(client, server, count > 2 ? arguments[2] : "ann");
        } catch (...) {
            failure = std::current_exception();
        }
        client->Dispose();
        if (failure) std::rethrow_exception(failure);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "gateclient: " << error.what() << "\n";
        return 1;
    }
}
