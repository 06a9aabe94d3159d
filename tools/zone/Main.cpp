#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <optional>
#include <poll.h>
#include <sstream>
#include <string>
#include <string_view>
#include <thread>
#include <unistd.h>

#include "framework/core/CoreAssembly.h"
#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Help.h"
#include "framework/io/IOAssembly.h"
#include "framework/net/BadWay.h"
#include "framework/reflect/ReflectionUtil.h"
#include "gate/client/GateClientManager.h"
#include "gate/server/LobbyServer.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/messages/MessagesAssembly.h"
#include "tools/above/Picture.h"
#include "zone/client/AreaModule.h"
#include "zone/client/BattleManager.h"
#include "zone/host/Zones.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/units/LayerSpell.h"
#include "zone/roads/Road.h"

using namespace Varnis;
using namespace Gate::Client;
using namespace Varnis::Game3D;
using Geometry::Vector2;
using Geometry::Vector3;

namespace {

constexpr std::string_view Usage = R"(zone            two players go through all that a zone offers
zone server     the same, but the server moves them
)";
// Shown at the beginning.
constexpr std::string_view Legend = R"(Left is what ann sees from above, right is what bob sees.
White is the player himself, red the other one, blue are all others, grey who has fallen, yellow what lies
about, violet what flies, green what stands in the way.

Both play by themselves. Type for either of them at any time, and from then on they do what you type:
  ann walk 12 30    ann jump    ann strike    ann pick    ann say hello    ann go (to the next zone)    quit

)";
constexpr int FrameMS = 50;

// What a unit has done or suffered, in words. Empty for unimportant messages.
std::string_view WordsFor(std::string_view message) {
    static constexpr std::pair<std::string_view, std::string_view> Words[] = {
        {"UnitLaunchSkillEvent", "use a skill"},
        {"PlayerSkillStopEvent", "break off a skill"},
        {"UnitHitEvent", "take a blow"},
        {"UnitDamageEvent", "stagger"},
        {"UnitDeadEvent", "fall"},
        {"UnitRebirthEvent", "get up again"},
        {"UnitLaunchBuffEvent", "get a buff"},
        {"UnitStopBuffEvent", "lose a buff"},
        {"UnitJumpEvent", "jump"},
        {"UnitStartPickObjectEvent", "pick something up"},
        {"UnitGotZoneItemEvent", "get it"},
        {"UnitForceSyncPosEvent", "go where the server puts him"},
    };
    const auto* const found =
        std::ranges::find(Words, message, &std::pair<std::string_view, std::string_view>::first);
    return found != std::end(Words) ? found->second : std::string_view();
}

class Client : public GateClient {
public:
    // The port at which the client finds the game server.
    std::uint16_t GamePort = 0;

    using GateClient::ConnectServer;
    void ConnectServer(const Ref<ClientEnterGateResponse>& gate, ServerCallback callback,
                       OnFailure onFailure) override {
        gate->s2c_connectPort = GamePort;
        GateClient::ConnectServer(gate, std::move(callback), onFailure);
    }
};

class Player {
public:
    Player(std::string name, const Gate::Server::LobbyServer& server)
        : Name(std::move(name)),
          client_(GateClient::Create<Client>()),
          area_(*client_->GetModel<AreaModule>()),
          way_(server.GamePort()) {
        client_->GamePort = way_.Port();
        area_.OnZoneEnter.Add([this](const Ref<GateBattle>& battle) {
            goal_.reset();
            Say("comes to " + battle->ZoneUUID().Str());
            battle->Layer()->ObjectMessageReceived.Add(
                [this](auto&, const auto& message, const Ref<Slave::Layer::LayerZoneObject>& object) {
                    const std::string_view what = WordsFor(message->GetType().Name());
                    if (!what.empty())
                        Say("sees " + std::string(object->DisplayName()) + " " + std::string(what));
                });
            battle->Layer()->MessageReceived.Add([this](auto&, const Ref<Object>& message) {
                if (const auto chat = message.template As<Orbel::Data::Message::ChatNotify>())
                    Say("hears \"" + chat->Message.Str() + "\"");
            });
        });
    }

    const std::string Name;

    Ref<Slave::Layer::LayerZone> Sees() const { return area_.CurrentZoneLayer(); }

    void Enter(const Gate::Server::LobbyServer& server) {
        Wait(client_->ConnectGateAndServerAsync(server.Info(), Name, "a password"));
        auto& session = client_->GameSession();
        auto create = MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = Name;
        create->c2s_template_id = 1;
        Wait(session.RequestAsync<ClientCreateRoleResponse>(create));
        const auto roles =
            Wait(session.RequestAsync<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>()));
        EnterGame((*roles->s2c_roles)[0]->uuid);
    }

    // Cuts the connection in the middle of the next messages of the server.
    void Cut() { way_.Await({.After = 1000, .Then = Net::BadWay::End::Reset}); }

    void Frame() {
        if (client_->IsGameDisconnected()) {
            Say("has lost the connection");
            Wait(client_->ConnectServerAsync());
            EnterGame(client_->RoleUUID());
        }
        const auto me = area_.CurrentZoneActor();
        if (me != nullptr && goal_ && Host::Road::GoTo(*me, *goal_)) goal_.reset();
        client_->Update(FrameMS);
    }

    void Do(std::istream& words) {
        const auto me = area_.CurrentZoneActor();
        std::string what;
        if (me == nullptr) return Say("is on the way to a zone");
        words >> what;
        if (what == "walk") {
            Vector3 goal = me->Position();
            if (!(words >> goal.X >> goal.Y))
                return Say("needs two numbers to walk to; he is at " + PlaceOf(*me));
            goal_ = goal;
        } else if (what == "jump") {
            me->SendJump(me->Direction(), 0);
        } else if (what == "strike") {
            const auto* const target =
                me->Parent().GetNearTarget(*me, 20, Orbel::Data::Template::SkillTemplate_CastTarget::Enemy);
            if (target == nullptr) return Say("sees nobody to strike");
            me->SendUnitLaunchSkill(me->BaseSkillID(), target->ObjectID());
        } else if (what == "pick") {
            const auto* const item = me->Parent().GetNearPickableItem(*me, 10, true);
            if (item == nullptr) return Say("sees nothing to pick up");
            me->SendUnitPickObject(item->ObjectID());
        } else if (what == "say") {
            auto chat = MakeRef<Orbel::Data::Message::ChatAction>();
            std::string text;
            std::getline(words >> std::ws, text);
            chat->Message = text;
            me->SendAction(chat);
        } else if (what == "go") {
            for (const auto& region : *me->Parent().Data()->Regions)
                if (region->GetAbilityOf<Orbel::Data::ZoneEditor::SceneTransportAbilityData>() != nullptr)
                    goal_ = region->Position();
        } else {
            Say("can walk, jump, strike, pick, say and go");
        }
    }

    // Draws the surroundings of the player into one half of the picture.
    void Draw(Picture& picture, float left) const {
        const auto zone = Sees();
        if (zone == nullptr || zone->Actor() == nullptr) return;
        constexpr float Wide = Picture::Width / 2.0F - 2;
        const Vector2 corner(left - std::clamp(zone->Actor()->Position().X - Wide / 2, 0.0F, 100.0F),
                             Picture::Height / 2.0F - zone->Actor()->Position().Y);
        const auto fill = [&](const Color& color, auto test, const Vector2& centre, float radius) {
            const Vector2 at = centre + corner;
            if (at.X + radius < left || at.X - radius > left + Wide) return;
            picture.Fill(color, [&](const Vector2& point) { return test(point - corner); },
                         {std::max(at.X - radius, left), at.Y - radius},
                         {std::min(at.X + radius, left + Wide), at.Y + radius});
        };
        const auto dot = [&](const Color& color, const Vector3& place, float radius) {
            const Vector2 centre(place.X, place.Y);
            fill(
                color, [&](const Vector2& point) { return Vector2::Distance(point, centre) <= radius; },
                centre, radius);
        };
        for (const auto& [name, flag] : zone->Flags())
            if (const auto* const shape = flag->ZoneShape(); shape != nullptr && flag->Enable())
                fill(
                    {90, 120, 90}, [&](const Vector2& point) { return shape->Include(point.X, point.Y); },
                    {flag->Position().X, flag->Position().Y}, 8);
        for (const auto& [id, item] : zone->Items()) dot({230, 200, 60}, item->Position(), 0.8F);
        for (const auto& [id, unit] : zone->Units())
            dot(!unit->IsActive()                     ? Color{90, 90, 90}
                : unit.Get() == zone->Actor().Get()   ? Color{255, 255, 255}
                : !unit->PlayerUUID().IsNullOrEmpty() ? Color{240, 110, 90}
                                                      : Color{110, 170, 240},
                unit->Position(), 1);
        for (const auto& [id, spell] : zone->Spells()) dot({190, 120, 240}, spell->Position(), 0.8F);
    }

private:
    static std::string PlaceOf(const Slave::Layer::LayerPlayer& who) {
        return std::to_string(std::lround(who.Position().X)) + " " +
               std::to_string(std::lround(who.Position().Y));
    }

    void Say(const std::string& text) const { std::cout << Name << " " << text << std::endl; }

    void EnterGame(const Text& role) {
        auto enter = MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = role;
        Wait(client_->GameSession().RequestAsync<ClientEnterGameResponse>(enter));
    }

    template <class T>
    T Wait(Task<T> task) {
        while (!task.IsCompleted()) {
            client_->Update(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return task.GetResult();
    }

    const Ref<Client> client_;
    AreaModule& area_;
    Net::BadWay way_;
    std::optional<Vector3> goal_;
};

// Without a value until a whole line has been typed.
std::optional<std::string> Typed() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    std::string line;
    if (isatty(STDIN_FILENO) == 0 || poll(&input, 1, 0) <= 0) return {};
    // The end of the input also ends the game.
    return std::getline(std::cin, line) ? line : "quit";
}

void Play(Orbel::Data::Message::SyncMode mode) {
    GateClientConfig::ClientCodecClass = "Kavra.Gen.Client.Serializer";
    GateClientConfig::ServerListUrl = "data/serverlist.xml";
    GateClientConfig::LanguageRootDir = "data/templates/templates_lua/lang";
    GateClientConfig::BattleEditorDir = "build/data/GameEditor";
    GateClientConfig::AddZoneModules = &BattleManager::AddModules;
    BattleManager::Init();

    Gate::Server::LobbyServer::Settings settings;
    settings.AddServices = [mode](Gate::Server::Services& services) {
        services.Lobby.Get<Host::Zones>().Open(
            services, "build/data/GameEditor/data",
            {.Mode = mode, .UpdateMS = FrameMS, .EditorDir = "build/data/GameEditor"});
    };
    Gate::Server::LobbyServer server(settings);
    const GateClientManager manager;
    Player ann("ann", server);
    Player bob("bob", server);
    ann.Enter(server);
    bob.Enter(server);

    std::cout << Legend;
    std::optional<Host::Road> road(
        std::in_place, [&] { return ann.Sees(); }, [&] { return bob.Sees(); }, [&] { ann.Cut(); });
    std::string doing;
    auto next = std::chrono::steady_clock::now();
    for (int frame = 0; !road || !road->IsDone(); ++frame) {
        if (const auto line = Typed()) {
            road.reset();
            std::istringstream words(*line);
            std::string who;
            words >> who;
            if (who == "quit") return;
            if (who != ann.Name && who != bob.Name)
                std::cout << "Begin with ann or bob, or type quit." << std::endl;
            for (Player* const player : {&ann, &bob})
                if (player->Name == who) player->Do(words);
        }
        if (road) {
            road->Frame();
            if (!road->IsDone() && road->Doing() != doing)
                std::cout << "-- " << (doing = road->Doing()) << std::endl;
        }
        ann.Frame();
        bob.Frame();
        if (frame % 40 == 0) {
            Picture picture(1);
            constexpr float Middle = Picture::Width / 2.0F;
            picture.Fill({60, 64, 74}, [](const Vector2&) { return true; }, {Middle - 1, 0},
                         {Middle - 0.5F, Picture::Height});
            ann.Draw(picture, 0);
            bob.Draw(picture, Middle + 1);
            picture.Print();
            std::fflush(stdout);
        }
        std::this_thread::sleep_until(next += std::chrono::milliseconds(FrameMS));
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    using Orbel::Data::Message::SyncMode;
    const std::string_view mode = argc > 1 ? argv[1] : "";
    if (argc > 2 || (!mode.empty() && mode != "server")) {
        std::cerr << Usage;
        return 2;
    }
    try {
        for (const Assembly* assembly :
             {&CoreAssembly(), &IO::IOAssembly(), &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        Log::LoggerFactory::Silence();
        Play(mode.empty() ? SyncMode::MoveByClient_PreSkillByClient : SyncMode::ForceByServer);
        return 0;
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
        return 1;
    }
}
