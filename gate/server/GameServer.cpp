#include "gate/server/GameServer.h"

#include <chrono>
#include <string>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "gate/server/ChatHub.h"
#include "gate/server/MatchRooms.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;

namespace Gate::Server {

namespace {

// Messages of one client that may wait for an answer. A client with more is cut.
constexpr std::size_t kMostWaiting = 200;

// The first half of a session's token belongs to the client, and stays the same. Clients send the token
// of their last session with each login, even when that session has ended.
std::string ClientOf(const Text& sessionToken) {
    std::string client = Players::NewToken();
    const std::string_view former = sessionToken;
    if (former.size() == 2 * client.size()) client = former.substr(0, client.size());
    return client;
}

}  // namespace

GameServer::GameServer(Server::Lobby& lobby, Gatekeeper& keeper, const LobbyServer::Rules& rules,
                       const Ref<const IO::IExternalizableFactory>& codec, Complaints& complaints)
    : Services(codec, lobby),
      log_(Log::LoggerFactory::GetLogger("LobbyServer")),
      lobby_(lobby),
      keeper_(keeper),
      rules_(rules),
      codec_(codec),
      complaints_(complaints) {}

// A player's client opens one connection for the game, and another one for the chat.
void GameServer::Welcome(Connection& connection) {
    connection.OnHandshake = [this, &connection](const Ref<Object>& user) {
        if (const auto chat = user.As<Messaging::EnterRequest>())
            lobby_.Get<ChatHub>().Enter(connection, *chat);
        else
            Enter(connection, *user.Cast<ClientEnterServerRequest>());
    };
}

void GameServer::Enter(Connection& connection, const ClientEnterServerRequest& request) {
    auto answer = MakeRef<ClientEnterServerResponse>();
    const Gatekeeper::Door door = Gatekeeper::DoorOf(connection);
    Account* const account = lobby_.Players.FindByUuid(request.c2s_account);
    if (account == nullptr || !keeper_.Admits(*account, request, door)) {
        answer->s2c_code = ClientEnterServerResponse::CODE_ERROR;
        const bool isForElsewhere = Gatekeeper::IsForElsewhere(request.c2s_login_token, door);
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

    const auto session = std::make_shared<PlayerSession>(connection, lobby_.Players, *account, client);
    sessions_.insert(session);
    connection.OnMessage = [this, session](Wire::RecvMessage& message) { Take(session, message); };
    connection.OnClosed = [this, session] {
        log_->Info("game: " + session->Account.Name.Str() + " is gone");
        // Come first, since a service may fail when the player leaves.
        sessions_.erase(session);
        waiting_.erase(session);
        session->Leave();
    };
    connection.Acknowledge(answer);
    session->Pay({});
}

// ---- The battles

void GameServer::OpenBattles(const LobbyServer::Settings& settings) {
    battles_ = std::make_unique<Rooms::RoomServer>(Rooms::RoomServer::Settings{
        .Address = settings.Address,
        .Port = settings.BattlePort,
        .Host = {
            .Owner = [this](const Rooms::Entry& entry,
                            auto answer) { lobby_.Post([this, entry, answer] { answer(Admit(entry)); }); },
            .FindReferee =
                [this](const std::string& room, auto answer) {
                    lobby_.Post([this, room, answer] { lobby_.Get<MatchRooms>().SendReferee(room, answer); });
                },
            .Schema = settings.BattleSchema,
            .Data = settings.BattleData},
        .Speed = settings.BattleSpeed,
        .Clock = settings.BattleClock});
    lobby_.Get<MatchRooms>().SetBattleServer(std::to_string(battles_->Port()));
}

// Players of the match take part, all others look on. The nickname begins with the id of the role.
std::optional<Rooms::Admission> GameServer::Admit(const Rooms::Entry& entry) {
    auto& matches = lobby_.Get<MatchRooms>();
    if (!matches.HasRoom(entry.Room)) return {};
    for (const auto& session : sessions_) {
        const Player* const player = session->InGame();
        if (player == nullptr || session->Account.SessionToken != entry.Token ||
            !entry.Nickname.starts_with(player->Id().View()))
            continue;
        return Rooms::Admission{.Id = std::stoi(player->Role->digitID.Str()),
                                .LooksOn = !matches.IsIn(entry.Room, player->Id()),
                                .Opens = matches.IsExpectedInBattle(player->Id())};
    }
    return {};
}

// ---- What players ask

void GameServer::Take(const Session& session, Wire::RecvMessage& message) {
    PlayerSession& player = *session;
    const auto read = [&] {
        const Bill bill([&](auto work) { player.Pay(work); });
        return message.ReadBody();
    };
    if (message.MsgType == Wire::MessageType::MSG_RPC_RESPONSE_C2S) {
        player.TakeResponse(message.MsgSendID, read());
        return;
    }
    const Server::Services::Handler* const handler = Services.Find(message.MsgRoute);
    if (handler == nullptr) {
        const TypeInfo* const type = codec_->GetType(message.MsgRoute);
        return complaints_.Add("Nobody answers " +
                               std::string(type != nullptr ? type->FullName() : "an unknown message"));
    }
    const Said said{*handler, read(), message.MsgSendID,
                    message.MsgType == Wire::MessageType::MSG_REQUEST_C2S};
    if (!handler->WaitFor && !waiting_.contains(session)) return Respond(session, said);
    std::deque<Said>& waiting = waiting_[session];
    if (waiting.size() >= kMostWaiting) return player.Cut();
    waiting.push_back(said);
    if (waiting.size() == 1) GoOn(session, false);
}

// Answers the first message of those that wait. `hasWaited` tells that it is done with that. Before the next
// one, others have their turn.
void GameServer::GoOn(const Session& session, bool hasWaited) {
    const auto found = waiting_.find(session);
    if (found == waiting_.end()) return;
    std::deque<Said>& waiting = found->second;
    const auto goOn = [this, asker = std::weak_ptr(session)](bool isDone) {
        if (const auto here = asker.lock()) GoOn(here, isDone);
    };
    const Said said = waiting.front();
    if (said.Handler.WaitFor && !hasWaited) return said.Handler.WaitFor([goOn] { goOn(true); });
    waiting.pop_front();
    if (waiting.empty())
        waiting_.erase(found);
    else
        lobby_.Post([goOn] { goOn(false); });
    Respond(session, said);
}

void GameServer::Respond(const Session& session, const Said& said) {
    const Ref<Object> answer = Answer(said.Handler, *session, said.Request);
    // Notifies have no answer. They can come many times a second, and change nothing that is kept.
    if (answer == nullptr) return;
    lobby_.Players.Touch(session->Account.Uuid);
    if (!said.WantsAnswer) return;
    if (!said.Handler.IsForGood) return session->Respond(said.Id, answer);
    lobby_.Players.WhenSaved([this, asker = std::weak_ptr(session), id = said.Id, answer] {
        lobby_.Post([this, asker, id, answer] {
            if (const auto here = asker.lock(); sessions_.contains(here)) here->Respond(id, answer);
        });
    });
}

// Whatever goes wrong in a service, the client gets an answer, and the work counts for its player.
Ref<Object> GameServer::Answer(const Server::Services::Handler& handler, PlayerSession& player,
                               const Ref<Object>& request) {
    if (rules_.GameCode != 200 && player.InGame() != nullptr) return handler.Refuse(rules_.GameCode);
    const Bill bill([&](auto work) { player.Pay(work); });
    lobby_.Players.Asking = &player;
    Ref<Object> answer;
    try {
        answer = handler.Answer(player, request);
    } catch (const std::exception& error) {
        const std::string asked = request == nullptr ? "nothing" : std::string(request->GetType().FullName());
        complaints_.Add("A service failed to answer " + asked, &error);
        answer = handler.Refuse(Varnis::Protocol::Response::CODE_ERROR);
    }
    lobby_.Players.Asking = nullptr;
    return answer;
}

}  // namespace Gate::Server
