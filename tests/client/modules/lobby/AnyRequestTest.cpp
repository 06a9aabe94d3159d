#include <asio/io_context.hpp>

#include "framework/core/log/LoggerFactory.h"
#include "framework/reflect/json/PlainJson.h"
#include "gate/server/GameTeams.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/PlayerSession.h"
#include "gate/server/Services.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/LobbyFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Gate::Server;

namespace Kavra::Client {
namespace {

// The services without sockets, and clients that send whatever they like.
class AnyRequestTest : public LobbyFixture {
protected:
    struct Client {
        Client(asio::io_context& context, const Ref<const IO::IExternalizableFactory>& codec,
               Players& players, const char* name)
            : Line(asio::ip::tcp::socket(context), codec, Unheard, NoFaults),
              Session(Line, players, players.GetOrAdd(name), name) {}

        static inline const Faults NoFaults{};
        Complaints Unheard{Log::LoggerFactory::Dummy()};
        Connection Line;
        PlayerSession Session;
    };

    template <class RSP, class REQ>
    Ref<RSP> Ask(PlayerSession& session, const Ref<REQ>& request) {
        return services_.Find(codec_->GetTypeID(TypeOf<REQ>()))
            ->Answer(session, request)
            .template Cast<RSP>();
    }

    void Enter(PlayerSession& session) {
        using namespace Gate::Data::Protocol;
        auto create = MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = session.Account.Name;
        if (session.Account.Roles->Count() == 0) Ask<ClientCreateRoleResponse>(session, create);
        auto enter = MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = (*session.Account.Roles)[0]->Info->uuid;
        ASSERT_TRUE(Ask<ClientEnterGameResponse>(session, enter)->IsSuccess());
    }

    // ---- Messages by chance

    template <class T>
    T One(const std::vector<T>& of) {
        return of[random_.Next(static_cast<std::int32_t>(of.size()))];
    }

    std::string Any(const TypeInfo& type, int depth = 0) {
        const auto several = [&](char begin, char end, auto part) {
            std::string text(1, begin);
            for (int i = random_.Next(4); i > 0; --i) text += part() + (i > 1 ? "," : "");
            return text + end;
        };
        switch (type.Kind()) {
            case TypeKind::Bool:
                return random_.Next(2) == 0 ? "true" : "false";
            case TypeKind::Text:
                return random_.Next(6) == 0 ? "null" : '"' + One(texts_) + '"';
            case TypeKind::Array:
            case TypeKind::List:
                if (random_.Next(5) == 0) return "null";
                return several('[', ']', [&] { return Any(*type.Arguments()[0], depth + 1); });
            case TypeKind::Map:
                if (random_.Next(5) == 0) return "null";
                return several('{', '}', [&] {
                    const bool isText = type.Arguments()[0]->Kind() == TypeKind::Text;
                    return '"' + (isText ? One(texts_) : std::to_string(One(numbers_))) +
                           "\":" + Any(*type.Arguments()[1], depth + 1);
                });
            case TypeKind::Class: {
                if (depth > 0 && (depth > 4 || random_.Next(5) == 0)) return "null";
                std::string text = "{";
                for (const FieldInfo* const field : type.FieldsRootFirst())
                    text += (text.size() > 1 ? "," : "") + ('"' + std::string(field->Name)) +
                            "\":" + Any(field->Type(), depth + 1);
                return text + "}";
            }
            case TypeKind::Any:
            case TypeKind::Interface:
                return "null";
            default:
                return std::to_string(One(numbers_));
        }
    }

    // Learns the ids that players could know, so that not everything is refused at once.
    void LearnIds() {
        texts_ = {"", "1", "2", "HOPHOP"};
        for (const Gate::Server::Player* const player : players_.All()) {
            texts_.push_back(player->Id().Str());
            texts_.push_back(player->Role->club_uuid.Str());
            for (const Text& mail : player->Look<MailBox>().Mails->Keys()) texts_.push_back(mail.Str());
            if (const auto team = lobby_.Get<GameTeams>().Of(player->Id()))
                texts_.push_back(team->Teamid.Str());
        }
    }

    // A copy leaves no trace in the player, so that the test sees which players the services touch.
    template <class T>
    static Value Copy(const Gate::Server::Player& player) {
        return MakeRef<T>(player.Look<T>());
    }
    static std::string Possessions(const Players& players) {
        std::string all;
        for (const Gate::Server::Player* const player : players.All())
            for (const Value& record :
                 {Value(player->Role), Copy<Bag>(*player), Copy<FlagData>(*player), Copy<MailBox>(*player),
                  Copy<Data::Proto::QuenRaceInfo>(*player), Copy<QuenFriendInfo>(*player)})
                all += JsonUtil::ToOwnJson(record);
        return all;
    }

    const std::filesystem::path file_ = folder_ / "players.json";
    asio::io_context context_;
    const Ref<const IO::IExternalizableFactory> codec_ = MakeRef<Gen::Client::Serializer>();
    Players players_{file_};
    Lobby lobby_{players_, context_, Settings().Lobby};
    Gate::Server::Services services_{codec_, lobby_};
    Random random_{7};
    std::vector<std::string> texts_;
    std::vector<std::int64_t> numbers_{0, 1, 1, 1, 2, 3, 4, 5, 10, 99, -1, INT32_MAX, INT32_MIN};
};

// A refused request has changed nothing, and what a granted one changed is saved, for whichever player.
TEST_F(AnyRequestTest, IsAnsweredWithoutHarm) {
    AddLogins(services_);
    AddAllServices(services_);
    Client ann(context_, codec_, players_, "ann"), bea(context_, codec_, players_, "bea");
    std::vector<const TypeInfo*> kinds;
    for (const TypeInfo* const type : MessagesAssembly().Types())
        if (type->Id() != 0 && services_.Find(type->Id()) != nullptr) kinds.push_back(type);
    ASSERT_GT(kinds.size(), 120u);

    for (int round = 0; round < 6; ++round) {
        lobby_.Clock.Advance(round % 3 == 0 ? TimeSpan::FromDays(1) : TimeSpan::FromSeconds(7));
        for (const TypeInfo* const kind : kinds) {
            PlayerSession& who = random_.Next(2) == 0 ? ann.Session : bea.Session;
            if (who.InGame() == nullptr) Enter(who);
            LearnIds();
            const std::string text = Any(*kind);
            SCOPED_TRACE(std::string(kind->FullName()) + text);
            Ref<Object> request;
            try {
                request = JsonUtil::FromOwnJson(JsonUtil::FromPlainJson(text), *kind).As<Ref<Object>>();
            } catch (const Exception&) {
                continue;  // a number that does not fit
            }
            const std::string before = Possessions(players_);
            bool isGranted = false;
            try {
                const Ref<Object> answer = services_.Find(kind->Id())->Answer(who, request);
                const auto response = answer.As<Varnis::Protocol::Response>();
                isGranted = response == nullptr || response->IsSuccess();
            } catch (const Exception&) {
                // This counts as a refusal: the server would answer 500.
            }
            players_.Touch(who.Account.Uuid);
            if (!isGranted) ASSERT_EQ(Possessions(players_), before);
        }
        while (!players_.SaveFor(std::chrono::seconds(1))) {
        }
        StepUntil([&] { return Possessions(Players(file_)) == Possessions(players_); }, [] {});
    }
}

}  // namespace
}  // namespace Kavra::Client
