#include "gate/server/LocalServer.h"

#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <asio/steady_timer.hpp>
#include <asio/use_awaitable.hpp>
#include <chrono>
#include <deque>
#include <future>
#include <map>
#include <set>
#include <sys/resource.h>
#include <thread>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/net/IPUtil.h"
#include "framework/net/NetworkOf.h"
#include "framework/net/Strangers.h"
#include "framework/net/TcpListener.h"
#include "framework/rooms/sockets/RoomServer.h"
#include "gate/server/ChatHub.h"
#include "gate/server/Complaints.h"
#include "gate/server/Gatekeeper.h"
#include "gate/server/Ghosts.h"
#include "gate/server/LaterDates.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/News.h"
#include "gate/server/ServerCodec.h"
#include "gate/server/Services.h"
#include "gate/server/Words.h"
#include "platform/engine/FreeMemory.h"
#include "protocol/messages/gate/GateMessages.schema.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;
using asio::awaitable;
using asio::use_awaitable;
using asio::ip::tcp;

namespace Gate::Server {

namespace {

// Connections whose player is not known yet.
constexpr std::size_t kMostStrangers = 500;

constexpr std::size_t kLongestAccount = 100;

// Messages of one client that may wait for an answer. A client with more is cut.
constexpr std::size_t kMostWaiting = 200;

// Changes are collected for this long before they are saved.
constexpr std::chrono::milliseconds kSavedAfter(300);
// Saving stops the server for this long at a time, or a little longer for a large player.
constexpr std::chrono::milliseconds kLongestStep(2);
// How often the server checks that the file is still there, even when nothing changes.
constexpr std::chrono::seconds kWatch(1);

// Raises the limit of open files. Each connection is one, and by default a process may have few.
void AllowManyFiles() {
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

}  // namespace

class LocalServer::Service {
public:
    explicit Service(Settings settings) : settings_(std::move(settings)) {
        AllowManyFiles();
        Engine::ReturnLargeBlocks();
        AddLogins(services_);
        if (lobby_.HasTables()) {
            ForgetGhosts(lobby_);
            if (lobby_.WasAhead()) DateToNow(lobby_);
            AddAllServices(services_);
            OpenBattles();
        }
        if (settings_.AddServices) settings_.AddServices(services_);
        lobby_.Clock.OnDone = [this] { SaveSoon(); };
        Listen();
        Watch();
        thread_ = std::thread([this] { context_.run(); });
    }

    ~Service() {
        // Races end with the server. Whoever is still in one has not left it, and is paid for the rounds
        // before.
        if (lobby_.HasTables())
            Run([this] {
                for (Player* const player : Players().All())
                    lobby_.On<Gone>()(*player, Gone{.IsExcused = true});
            });
        context_.stop();
        thread_.join();
        Players().Save();
    }

    // Runs `action` on the server's thread, and waits for it. The caller gets what it throws.
    void Run(const std::function<void()>& action) {
        std::promise<void> done;
        asio::post(context_, [&] {
            try {
                lobby_.Clock.GoOn();
                action();
                done.set_value();
            } catch (...) {
                done.set_exception(std::current_exception());
            }
        });
        done.get_future().get();
    }

    void Change(const std::function<void(Rules&)>& change) {
        change(rules_);
        if (rules_.RefusesConnections == (gate_ == nullptr)) return;
        if (rules_.RefusesConnections) {
            gate_ = nullptr;
            game_ = nullptr;
        } else {
            Listen();
        }
    }

    template <class Action>
    void ForEachPlayer(Action action) {
        for (const auto& session : std::set(sessions_)) action(*session);
    }

    std::uint16_t GatePort() const { return settings_.GatePort; }
    std::uint16_t GamePort() const { return settings_.GamePort; }
    std::uint16_t BattlePort() const { return battles_ != nullptr ? battles_->Port() : 0; }
    // An address at which clients on this machine reach the server.
    std::string Address() const {
        const bool isAny = asio::ip::make_address(settings_.Address).is_unspecified();
        return isAny ? "127.0.0.1" : settings_.Address;
    }
    Server::Players& Players() { return *settings_.Players; }
    Server::Lobby& Lobby() { return lobby_; }

    // Saves after a while, together with all that changes until then.
    void SaveSoon() {
        if (std::exchange(isSaving_, true)) return;
        save_.expires_after(kSavedAfter);
        save_.async_wait([this](const asio::error_code& error) {
            if (!error) Save();
        });
    }

private:
    using Welcome = void (Service::*)(Connection&);
    struct Said {
        const Services::Handler& Handler;
        Ref<Object> Request;
        std::uint32_t Id;
        bool WantsAnswer;
    };

    void Listen() {
        gate_ = Open(settings_.GatePort, &Service::WelcomeAtGate);
        game_ = Open(settings_.GamePort, &Service::WelcomeInGame);
    }

    // Port 0 becomes the one that was chosen, so that the server keeps it when it opens again.
    std::unique_ptr<Net::TcpListener> Open(std::uint16_t& port, Welcome welcome) {
        auto listener = std::make_unique<Net::TcpListener>(
            context_, settings_.Address, port, [this, welcome](tcp::socket socket) {
                const auto connection = std::make_shared<Connection>(std::move(socket), codec_, complaints_,
                                                                     rules_.Faults, settings_.Silence);
                (this->*welcome)(*connection);
                connection->OnTrusted = [this, known = connection.get()] { strangers_.Remove(*known); };
                if (Connection* const oldest =
                        strangers_.Add(*connection, Net::NetworkOf(connection->Address())))
                    oldest->Close();
                asio::co_spawn(context_, connection->Serve(), [this, connection](const std::exception_ptr&) {
                    strangers_.Remove(*connection);
                });
            });
        port = listener->Place().port();
        return listener;
    }

    // ---- The gate

    void WelcomeAtGate(Connection& connection) {
        connection.OnHandshake = [this, &connection](const Ref<Object>& user) {
            const auto request = user.Cast<ClientEnterGateRequest>();
            const Ref<ClientEnterGateResponse> answer = CheckAccount(*request, connection);
            connection.Acknowledge(answer);
            const bool hasKey = Data::Passport::Read(request->c2s_token).has_value();
            // Everybody else leaves when he has the answer.
            if (!answer->IsInQueue()) return;
            strangers_.Remove(connection);
            asio::co_spawn(context_, Queue(connection.shared_from_this(), answer, hasKey), asio::detached);
        };
    }

    Ref<ClientEnterGateResponse> CheckAccount(const ClientEnterGateRequest& request,
                                              const Connection& connection) {
        using Answer = ClientEnterGateResponse;
        auto answer = MakeRef<Answer>();
        answer->s2c_code = rules_.GateCode;
        if (!answer->IsSuccess()) return answer;
        if (!Words::IsName(request.c2s_account) || request.c2s_account.View().size() > kLongestAccount) {
            answer->s2c_code = Answer::CODE_NO_ACCOUNT;
            answer->s2c_msg = "先写下账号，不要太长！";
            return answer;
        }
        Account& account = Players().GetOrAdd(request.c2s_account);
        answer->s2c_code = keeper_.Check(account, request.c2s_token, DoorOf(connection));
        if (!answer->IsSuccess()) {
            const bool mustWait = Gatekeeper::MustWait(account, DoorOf(connection));
            answer->s2c_msg = mustWait ? "试了太多次，先歇一会儿吧！" : "账户或密码错误！";
            return answer;
        }
        if (account.IsDamaged) {
            answer->s2c_code = Answer::CODE_NO_ACCOUNT;
            answer->s2c_msg = "账户的数据坏了，请联系大厅的主人！";
            return answer;
        }
        if (request.c2s_clientInfo != nullptr && Players().Lobby().Speaks(request.c2s_clientInfo->region))
            account.Language = request.c2s_clientInfo->region;
        const bool hasKey = Data::Passport::Read(request.c2s_token).has_value();
        // A client that has shown a key gets a question in place of this token.
        if (!hasKey) account.GateToken = Players::NewToken();
        answer->s2c_accountUUID = account.Uuid;
        ShowWay(account, hasKey, *answer);
        answer->s2c_lastLoginRoleID = account.LastRoleID;
        answer->s2c_roleIDList = RolesOf(account);
        if (rules_.QueueLength > 0) {
            answer->s2c_code = Answer::CODE_OK_IN_QUEUE;
            answer->s2c_queueCount = rules_.QueueLength;
            answer->s2c_queuetTime = TimeSpan::FromMilliseconds(rules_.QueueLength * rules_.QueueStepMS);
            // The queue sends them at its end.
            answer->s2c_connectToken = answer->s2c_lastLoginToken = nullptr;
        }
        return answer;
    }

    static Gatekeeper::Door DoorOf(const Connection& connection) {
        const tcp::endpoint place = connection.Place();
        return {place.address().is_loopback() ? "" : Net::IPUtil::ToText(place),
                Net::NetworkOf(connection.Address())};
    }

    // Tells the way to the game server. Both the gate's answer and the end of its queue do so.
    template <class Message>
    void ShowWay(const Account& account, bool hasKey, Message& message) {
        // Stands for the host of the gate.
        message.s2c_connectHost = "0.0.0.0";
        message.s2c_connectPort = settings_.GamePort;
        message.s2c_connectToken = hasKey ? Text() : account.GateToken;
        message.s2c_lastLoginToken = hasKey ? keeper_.Ask(account) : Text();
    }

    static Ref<Array<Ref<Data::RoleIDSnap>>> RolesOf(const Account& account) {
        auto roles = MakeRef<Array<Ref<Data::RoleIDSnap>>>(account.Roles->Count());
        int index = 0;
        for (const Ref<KeptRole>& role : *account.Roles) {
            auto snap = MakeRef<Data::RoleIDSnap>();
            snap->roleUUID = role->Info->uuid;
            snap->lv = role->Info->Level;
            snap->name = role->Info->name;
            (*roles)[index++] = snap;
        }
        return roles;
    }

    awaitable<void> Queue(std::shared_ptr<Connection> connection, Ref<ClientEnterGateResponse> answer,
                          bool hasKey) {
        asio::steady_timer step(context_);
        for (std::int32_t ahead = answer->s2c_queueCount - 1; ahead >= 0; --ahead) {
            step.expires_after(std::chrono::milliseconds(rules_.QueueStepMS));
            co_await step.async_wait(use_awaitable);
            auto notify = MakeRef<ClientEnterGateInQueueNotify>();
            notify->IsEnetered = ahead == 0;
            notify->QueueIndex = ahead;
            notify->ExpectTime = TimeSpan::FromMilliseconds(ahead * rules_.QueueStepMS);
            if (notify->IsEnetered) ShowWay(*Players().FindByUuid(answer->s2c_accountUUID), hasKey, *notify);
            connection->Push(notify);
        }
    }

    // ---- The game server

    // A player's client opens one connection for the game, and another one for the chat.
    void WelcomeInGame(Connection& connection) {
        connection.OnHandshake = [this, &connection](const Ref<Object>& user) {
            if (const auto chat = user.As<Messaging::EnterRequest>())
                lobby_.Get<ChatHub>().Enter(connection, *chat);
            else
                Enter(connection, *user.Cast<ClientEnterServerRequest>());
        };
    }

    // The first half of a session's token belongs to the client, and stays the same. Clients send the token
    // of their last session with each login, even when that session has ended.
    static std::string ClientOf(const Text& sessionToken) {
        std::string client = Players::NewToken();
        const std::string_view former = sessionToken;
        if (former.size() == 2 * client.size()) client = former.substr(0, client.size());
        return client;
    }

    void Enter(Connection& connection, const ClientEnterServerRequest& request) {
        lobby_.Clock.GoOn();
        auto answer = MakeRef<ClientEnterServerResponse>();
        Account* const account = Players().FindByUuid(request.c2s_account);
        const auto isKnown = [](const Text& token, const Text& sent) {
            return !token.IsNullOrEmpty() && token == sent;
        };
        if (account == nullptr || !(isKnown(account->GateToken, request.c2s_gate_token) ||
                                    isKnown(account->SessionToken, request.c2s_session_token) ||
                                    keeper_.Admits(*account, request.c2s_login_token, DoorOf(connection)))) {
            answer->s2c_code = ClientEnterServerResponse::CODE_ERROR;
            const bool isForElsewhere =
                Gatekeeper::IsForElsewhere(request.c2s_login_token, DoorOf(connection));
            answer->s2c_msg = isForElsewhere ? "这个大厅只能从它自己的网络里进来！" : "服务器验证失败！";
            connection.Acknowledge(answer);
            return;
        }
        ForEachPlayer([&](PlayerSession& other) {
            if (&other.Account == account) other.Kick("The account has entered from somewhere else.");
        });
        account->GateToken = nullptr;
        const std::string client = ClientOf(request.c2s_session_token);
        account->SessionToken = client + Players::NewToken();
        answer->s2c_session_token = account->SessionToken;
        log_->Info("game: " + account->Name.Str() + " enters");

        const auto session = std::make_shared<PlayerSession>(connection, Players(), *account, client);
        sessions_.insert(session);
        connection.OnMessage = [this, session](Wire::RecvMessage& message) { Take(session, message); };
        connection.OnClosed = [this, session] {
            lobby_.Clock.GoOn();
            log_->Info("game: " + session->Account.Name.Str() + " is gone");
            session->Leave();
            sessions_.erase(session);
            waiting_.erase(session);
            SaveSoon();
        };
        connection.Acknowledge(answer);
        session->Pay({});
    }

    // ---- The battles

    void OpenBattles() {
        battles_ = std::make_unique<Rooms::RoomServer>(Rooms::RoomServer::Settings{
            .Address = settings_.Address,
            .Port = settings_.BattlePort,
            .Host = {.Owner =
                         [this](const Rooms::Entry& entry, auto answer) {
                             asio::post(context_, [this, entry, answer] { answer(Admit(entry)); });
                         },
                     .FindReferee =
                         [this](const std::string& room, auto answer) {
                             lobby_.Post([this, room, answer] {
                                 lobby_.Get<MatchRooms>().SendReferee(room, answer);
                             });
                         },
                     .Schema = settings_.BattleSchema,
                     .Data = settings_.BattleData},
            .Speed = settings_.BattleSpeed,
            .Clock = settings_.BattleClock});
        lobby_.Get<MatchRooms>().SetBattleServer(std::to_string(battles_->Port()));
    }

    // Players of the match take part, all others look on. The nickname begins with the id of the role.
    std::optional<Rooms::Admission> Admit(const Rooms::Entry& entry) {
        lobby_.Clock.GoOn();
        auto& matches = lobby_.Get<MatchRooms>();
        if (!matches.HasRoom(entry.Room)) return {};
        for (const auto& session : sessions_) {
            const Player* const player = session->InGame();
            if (player == nullptr || session->Account.SessionToken != entry.Token ||
                !entry.Nickname.starts_with(player->Id().View()))
                continue;
            return Rooms::Admission{.Id = std::stoi(player->Role->digitID.Str()),
                                    .LooksOn = !matches.IsIn(entry.Room, player->Id()),
                                    .Players = matches.CountPeople(entry.Room),
                                    .Opens = matches.IsExpectedInBattle(player->Id())};
        }
        return {};
    }

    void Take(const std::shared_ptr<PlayerSession>& session, Wire::RecvMessage& message) {
        PlayerSession& player = *session;
        lobby_.Clock.GoOn();
        if (message.MsgType == Wire::MessageType::MSG_RPC_RESPONSE_C2S) {
            player.TakeResponse(message.MsgSendID, message.ReadBody());
            return;
        }
        const Services::Handler* const handler = services_.Find(message.MsgRoute);
        if (handler == nullptr) {
            const TypeInfo* const type = codec_->GetType(message.MsgRoute);
            return complaints_.Add("Nobody answers " +
                                   std::string(type != nullptr ? type->FullName() : "an unknown message"));
        }
        const Said said{*handler, message.ReadBody(), message.MsgSendID,
                        message.MsgType == Wire::MessageType::MSG_REQUEST_C2S};
        if (!handler->WaitFor && !waiting_.contains(session)) return Respond(session, said);
        std::deque<Said>& waiting = waiting_[session];
        if (waiting.size() >= kMostWaiting) return player.Cut();
        waiting.push_back(said);
        if (waiting.size() == 1) GoOn(session, false);
    }

    // Answers the messages of a session in their order, until one has to wait. `hasWaited` tells that the
    // first one is done with that.
    void GoOn(const std::shared_ptr<PlayerSession>& session, bool hasWaited) {
        while (waiting_.contains(session)) {
            std::deque<Said>& waiting = waiting_[session];
            if (waiting.empty()) return void(waiting_.erase(session));
            const Said said = waiting.front();
            if (said.Handler.WaitFor && !std::exchange(hasWaited, false))
                return said.Handler.WaitFor([this, asker = std::weak_ptr(session)] {
                    if (const auto here = asker.lock()) GoOn(here, true);
                });
            waiting.pop_front();
            Respond(session, said);
        }
    }

    void Respond(const std::shared_ptr<PlayerSession>& session, const Said& said) {
        const Ref<Object> answer = Answer(said.Handler, *session, said.Request);
        // Notifies have no answer. They can come many times a second, and change nothing that is kept.
        if (answer == nullptr) return;
        Players().Touch(session->Account.Uuid);
        SaveSoon();
        if (!said.WantsAnswer) return;
        if (!said.Handler.IsForGood) return session->Respond(said.Id, answer);
        Players().WhenSaved([this, asker = std::weak_ptr(session), id = said.Id, answer] {
            asio::post(context_, [this, asker, id, answer] {
                if (const auto here = asker.lock(); sessions_.contains(here)) here->Respond(id, answer);
            });
        });
    }

    // Whatever goes wrong in a service, the client gets an answer, and the work counts for its player.
    Ref<Object> Answer(const Services::Handler& handler, PlayerSession& player, const Ref<Object>& request) {
        if (rules_.GameCode != 200 && player.InGame() != nullptr) return handler.Refuse(rules_.GameCode);
        const std::chrono::duration<double> begun = WorkOfThisThread();
        Players().Asking = &player;
        Ref<Object> answer;
        try {
            answer = handler.Answer(player, request);
        } catch (const std::exception& error) {
            const std::string asked =
                request == nullptr ? "nothing" : std::string(request->GetType().FullName());
            complaints_.Add("A service failed to answer " + asked, &error);
            answer = handler.Refuse(Varnis::Protocol::Response::CODE_ERROR);
        }
        Players().Asking = nullptr;
        player.Pay(WorkOfThisThread() - begun);
        return answer;
    }

    void Watch() {
        watch_.expires_after(kWatch);
        watch_.async_wait([this](const asio::error_code& error) {
            if (error) return;
            SaveSoon();
            Watch();
        });
    }

    // Saves in small steps, between which the server answers others.
    void Save() {
        isSaving_ = !Players().SaveFor(kLongestStep);
        if (isSaving_) asio::post(context_, [this] { Save(); });
    }

    Settings settings_;
    Rules rules_;
    const Ref<Log::Logger> log_ = Log::LoggerFactory::GetLogger("LocalServer");
    Complaints complaints_{log_};
    const Ref<const IO::IExternalizableFactory> codec_ = MakeRef<ServerCodec>();

    asio::io_context context_{1};
    // Keeps the thread running while there is nothing to wait for.
    const asio::executor_work_guard<asio::io_context::executor_type> work_{context_.get_executor()};
    Server::Lobby lobby_{*settings_.Players, context_, settings_.Lobby};
    Services services_{codec_, lobby_};
    Gatekeeper keeper_;
    asio::steady_timer save_{context_};
    asio::steady_timer watch_{context_};
    bool isSaving_ = false;
    // Null while connections are refused.
    std::unique_ptr<Net::TcpListener> gate_;
    std::unique_ptr<Net::TcpListener> game_;
    Net::Strangers<Connection> strangers_{kMostStrangers};
    std::set<std::shared_ptr<PlayerSession>> sessions_;
    // Messages that have to wait for an answer. All others wait for the first one.
    std::map<std::shared_ptr<PlayerSession>, std::deque<Said>> waiting_;
    // Null without a lobby. Its thread needs the one below, and ends before everything above.
    std::unique_ptr<Rooms::RoomServer> battles_;
    std::thread thread_;
};

LocalServer::LocalServer(Settings settings) : service_(std::make_unique<Service>(std::move(settings))) {}
LocalServer::~LocalServer() = default;

std::uint16_t LocalServer::GatePort() const noexcept {
    return service_->GatePort();
}
std::uint16_t LocalServer::GamePort() const noexcept {
    return service_->GamePort();
}
std::uint16_t LocalServer::BattlePort() const noexcept {
    return service_->BattlePort();
}

Ref<Data::ServerInfo> LocalServer::Info() const {
    auto info = MakeRef<Data::ServerInfo>();
    info->id = ChatHub::ServerId;
    info->name = "Local";
    info->realm = "1";
    info->is_open = true;
    info->address = service_->Address() + ":" + std::to_string(GatePort());
    return info;
}

void LocalServer::Change(const std::function<void(Rules&)>& change) {
    service_->Run([&] { service_->Change(change); });
}
void LocalServer::Kick(std::string_view reason) {
    service_->Run([&] { service_->ForEachPlayer([&](PlayerSession& player) { player.Kick(reason); }); });
}
void LocalServer::Cut() {
    service_->Run([&] { service_->ForEachPlayer([&](PlayerSession& player) { player.Cut(); }); });
}
void LocalServer::Cut(std::string_view account) {
    service_->Run([&] {
        service_->ForEachPlayer([&](PlayerSession& player) {
            if (player.Account.Name == account) player.Cut();
        });
    });
}
void LocalServer::Push(const Ref<Object>& notify) {
    service_->Run([&] { service_->ForEachPlayer([&](PlayerSession& player) { player.Push(notify); }); });
}
void LocalServer::Request(const Ref<Object>& request, const std::function<void(const Ref<Object>&)>& done) {
    service_->Run(
        [&] { service_->ForEachPlayer([&](PlayerSession& player) { player.Request(request, done); }); });
}
void LocalServer::Advance(TimeSpan span) {
    service_->Run([&] { service_->Lobby().Clock.Advance(span); });
}
void LocalServer::WithPlayers(const std::function<void(Server::Players&)>& action) {
    service_->Run([&] {
        action(service_->Players());
        service_->SaveSoon();
    });
}

}  // namespace Gate::Server
