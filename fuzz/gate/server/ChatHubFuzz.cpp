// A player who has logged in correctly sends anything to the hub of the chat. A friend must get only plain
// texts, and no more of them than may wait.

#include <asio/io_context.hpp>
#include <cstdlib>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Utf16.h"
#include "gate/server/ChatBox.schema.h"
#include "gate/server/ChatHub.h"
#include "gate/server/Friends.h"
#include "gate/server/PlayerSession.h"
#include "gate/server/ServerCodec.h"

using namespace Varnis;
using namespace Varnis::Messaging;
using namespace Gate::Server;

namespace {

const Ref<const ServerCodec>& Codec() {
    static const auto& codec = *new Ref<const ServerCodec>(MakeRef<ServerCodec>());
    return codec;
}

// A player in the game, whose connections lead nowhere.
struct Somebody {
    Somebody(Players& players, asio::io_context& context, const char* name)
        : Account(players.GetOrAdd(name)),
          Player(players.AddRole(Account, name, 0)),
          Game(Line(context)),
          Chat(Line(context)),
          Session(*Game, players, Account, name) {
        Account.SessionToken = name;
        Session.Enter(Player);
        auto enter = MakeRef<EnterRequest>();
        enter->User = Player.Id();
        enter->Token = name;
        players.Lobby().Get<ChatHub>().Enter(*Chat, *enter);
    }

    static std::shared_ptr<Connection> Line(asio::io_context& context) {
        static const Faults faults;
        static auto& complaints = *new Complaints(Log::LoggerFactory::GetLogger("ChatHubFuzz"));
        return std::make_shared<Connection>(asio::ip::tcp::socket(context), Codec(), complaints, faults);
    }

    Gate::Server::Account& Account;
    Gate::Server::Player& Player;
    const std::shared_ptr<Connection> Game;
    const std::shared_ptr<Connection> Chat;
    PlayerSession Session;
};

struct World {
    World() { Friends::Befriend(Ann.Player, Bea.Player); }

    asio::io_context Context;
    Gate::Server::Players Players;
    Gate::Server::Lobby Lobby{Players, Context, {.StandsAt = DateTime(2024, 5, 15, 4)}};
    Somebody Ann{Players, Context, "ann"};
    Somebody Bea{Players, Context, "bea"};
};

}  // namespace

void Try(std::string_view input) {
    static auto& world = *new World;
    auto& waiting = *world.Bea.Player.Get<ChatBox>().Messages;
    waiting.Clear();
    // The hub limits how often a player may write, so time passes between inputs.
    world.Lobby.Clock.Advance(TimeSpan::FromSeconds(10));

    Wire::RecvMessage package(Codec());
    std::span<const std::uint8_t> bytes = BytesOf(input);
    try {
        while (package.Fill(bytes, 100'000)) {
            package.BeginBody();
            if (package.PkgType == Wire::PackageType::PKG_MESSAGE) {
                // Inputs cannot know the id of Bea, so it is set here.
                const auto send = package.ReadBody().As<SendRequest>();
                if (send != nullptr && send->Receiver == "bea") send->Receiver = world.Bea.Player.Id();
                world.Ann.Chat->OnMessage(package);
            }
            package.Reset();
        }
    } catch (const Exception&) {
    }
    if (waiting.Count() > 10) std::abort();
    for (const auto& message : waiting)
        if (LengthUtf16(message->Content) > ChatMessage::LongestContent ||
            message->Sender != world.Ann.Player.Id())
            std::abort();
}
