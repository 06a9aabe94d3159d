// Somebody who has logged in honestly sends what he likes to the hub of the chat. His friend gets plain
// texts, and no more of them than wait for him.

#include <asio/io_context.hpp>
#include <cstdlib>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Utf16.h"
#include "framework/messaging/ChatCodec.h"
#include "gate/server/ChatBox.schema.h"
#include "gate/server/ChatHub.h"
#include "gate/server/Friends.h"
#include "gate/server/PlayerSession.h"
#include "protocol/codec/Serializer.h"

using namespace Varnis;
using namespace Varnis::Messaging;
using namespace Gate::Server;

namespace {

class Codec final : public Kavra::Gen::Client::Serializer {
public:
    Codec() { RegistCodeGenFields({FrameworkMessagingCodecs()}); }
};

// A role in the game, whose connections lead nowhere.
struct Somebody {
    Somebody(Players& players, asio::io_context& context, const char* name)
        : Account(players.GetOrAdd(name)),
          Player(players.AddRole(Account, name, 0)),
          Game(Line(context)),
          Chat(Line(context)),
          Session(*Game, players, Account) {
        Account.SessionToken = name;
        Session.Enter(Player);
        auto enter = MakeRef<EnterRequest>();
        enter->User = Player.Id();
        enter->Token = name;
        players.Lobby().Get<ChatHub>().Enter(*Chat, *enter);
    }

    static std::shared_ptr<Connection> Line(asio::io_context& context) {
        static const auto& codec = *new Ref<const Codec>(MakeRef<Codec>());
        static const Faults faults;
        static const auto& log = *new Ref<Log::Logger>(Log::LoggerFactory::GetLogger("ChatHubFuzz"));
        return std::make_shared<Connection>(asio::ip::tcp::socket(context), codec, log, faults);
    }

    Gate::Server::Account& Account;
    Gate::Server::Player& Player;
    const std::shared_ptr<Connection> Game;
    const std::shared_ptr<Connection> Chat;
    PlayerSession Session;
};

}  // namespace

void Try(std::string_view input) {
    asio::io_context context;
    Players players;
    Lobby lobby(players, context, {.StandsAt = DateTime(2024, 5, 15, 4)});
    Somebody ann(players, context, "ann");
    const Somebody bea(players, context, "bea");
    Friends::Befriend(ann.Player, bea.Player);

    static const auto& codec = *new Ref<const Codec>(MakeRef<Codec>());
    Wire::RecvMessage package(codec);
    std::span<const std::uint8_t> bytes = BytesOf(input);
    try {
        while (package.Fill(bytes, 100'000)) {
            package.BeginBody();
            if (package.PkgType == Wire::PackageType::PKG_MESSAGE) {
                // Inputs cannot know her id.
                const auto send = package.ReadBody().As<SendRequest>();
                if (send != nullptr && send->Receiver == "bea") send->Receiver = bea.Player.Id();
                ann.Chat->OnMessage(package);
            }
            package.Reset();
        }
    } catch (const Exception&) {
    }
    const auto& waiting = *bea.Player.Get<ChatBox>().Messages;
    if (waiting.Count() > 10) std::abort();
    for (const auto& message : waiting)
        if (LengthUtf16(message->Content) > ChatMessage::LongestContent || message->Sender != ann.Player.Id())
            std::abort();
}
