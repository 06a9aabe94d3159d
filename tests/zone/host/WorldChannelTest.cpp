#include <limits>
#include <random>
#include <set>

#include "framework/net/BadWay.h"
#include "gate/server/News.h"
#include "protocol/messages/gate/GateZones.schema.h"
#include "tests/gate/client/GateFixture.h"
#include "tests/zone/host/Things.schema.h"
#include "zone/client/BattleManager.h"
#include "zone/client/ChannelModule.h"
#include "zone/host/WorldChannel.h"

namespace Gate::Client {
namespace {

using namespace Varnis;
using namespace Varnis::Meta::Channel::Data;
using Net::BadWay;
using Samples::Things::ThingState;
using Varnis::Game3D::Host::WorldChannel;
using Varnis::Game3D::Host::WorldMember;
using Varnis::WireClient::WireException;

// ---- The state of an object as text, for the host and for clients

std::string TextOf(const ThingState& thing) {
    std::string text;
    for (const Text& mark : *thing.marks) text += mark.Str() + " ";
    for (const auto& [name, count] : *thing.stock) text += name.Str() + "=" + std::to_string(count) + " ";
    return text;
}
std::string TextOf(const Data::ObjectState& state) {
    return std::to_string(state.Position.X) + " " + std::to_string(state.State) + " " +
           state.StateAction.Str();
}

// ---- The host

class Thing : public Meta::Channel::Host::ChannelAgent {
public:
    using ChannelAgent::ChannelAgent;

    std::int32_t Changes = 0;

    Ref<ThingState> State() const {
        auto state = MakeRef<ThingState>();
        state->objectID = ObjectID;
        state->marks = MakeRef<ArrayList<Text>>();
        state->stock = MakeRef<HashMap<Text, std::int32_t>>();
        for (int i = 0; i < Changes % 4; ++i) {
            state->marks->Add(std::to_string(Changes + i));
            state->stock->Put(std::to_string(i), Changes);
        }
        return state;
    }
    Ref<IObjectMessage> GetObjectStateS2C() override { return State(); }
};

// A channel in which objects come, change and go as long as it is open.
class Market : public WorldChannel {
public:
    using WorldChannel::WorldChannel;

    bool IsOpen = true;

    std::set<std::string> Objects() const {
        std::set<std::string> texts;
        Agents().ForEachChildren<Meta::Channel::Host::ChannelAgent>([&](const auto& agent) {
            const auto thing = agent.template As<Thing>();
            texts.insert(agent->UUID.Str() + " " + std::to_string(agent->ObjectID) + " " +
                         (thing != nullptr ? TextOf(*thing->State())
                                           : TextOf(agent.template Cast<WorldMember>()->State)));
        });
        return texts;
    }

protected:
    Ref<Meta::Channel::Host::ChannelAgent> CreateWorldAgent(
        const Meta::Channel::Host::AddChannelAgent& add) override {
        if (add.session != nullptr) return WorldChannel::CreateWorldAgent(add);
        return MakeRef<Thing>(add.uuid, *this);
    }
    void OnUpdate(std::int32_t) override {
        if (!IsOpen) return;
        const std::string name = "thing " + std::to_string(chance_() % 12);
        const auto thing = GetChannelAgent(name).As<Thing>();
        if (thing == nullptr) {
            AddChannelAgent({{name}});
        } else if (chance_() % 4 == 0) {
            RemoveChannelAgent(name);
        } else {
            ++thing->Changes;
            QueueChannelMessage(thing->State());
        }
    }

private:
    std::mt19937 chance_;
};

// ---- The clients

class ShownThing : public Slave::ChannelAgent {
public:
    using ChannelAgent::ChannelAgent;
    Ref<ThingState> State;

protected:
    bool HandleObjectMessage(const Ref<IObjectMessage>& msg) override {
        State = msg.Cast<ThingState>();
        return true;
    }
};
class MarketLayout : public WorldLayout {
public:
    using WorldLayout::WorldLayout;

    std::set<std::string> Objects() const {
        std::set<std::string> texts;
        ForEachWorldObject([&](const Ref<Slave::ChannelAgent>& agent) {
            const auto thing = agent.As<ShownThing>();
            texts.insert(
                agent->UUID.Str() + " " + std::to_string(agent->ObjectID()) + " " +
                (thing != nullptr ? TextOf(*thing->State) : TextOf(agent.Cast<WorldAgent>()->State())));
        });
        return texts;
    }

protected:
    Ref<Slave::ChannelAgent> CreateChannelObject(Slave::ChannelNode& channel,
                                                 const ObjectEnterS2C& enter) override {
        if (enter.sync.As<ThingState>() == nullptr) return WorldLayout::CreateChannelObject(channel, enter);
        return MakeRef<ShownThing>(enter.uuid);
    }
};

// A player with a bad connection to the game server.
struct Visitor {
    Visitor(const Ref<TestClient>& client, const char* name, std::uint16_t game)
        : Client(client), Name(name), Way(game) {
        Client->GamePort = Way.Port();
        Client->ConnectTimeOut = 10'000;
        Channels = Client->GetModel<ChannelModule>();
    }

    MarketLayout& Layout() const { return static_cast<MarketLayout&>(Channels->Layout()); }

    const Ref<TestClient> Client;
    const char* const Name;
    BadWay Way;
    Ref<ChannelModule> Channels;
};

class WorldChannelThreads : public GateFixture {
protected:
    static void SetUpTestSuite() {
        GateFixture::SetUpTestSuite();
        static const auto& things = *new Assembly("things", {ThingsTypes()});
        ReflectionUtil::RegistAssembly(things);
        ChannelManager::CreateWorldLayout = [](Slave::IClientAdapter& adapter) {
            return MakeRef<MarketLayout>(adapter);
        };
        GateClientConfig::AddZoneModules = &BattleManager::AddModules;
    }

    WorldChannelThreads() {
        settings_.AddServices = [this](Server::Services& services) { AddChannel(services, market_); };
        server_.emplace(settings_);
        ann_.emplace(client_, "ann", server_->GamePort());
        bob_.emplace(manager_.CreateGateClient().Cast<TestClient>(), "bob", server_->GamePort());
    }

    void Frame() override {
        ann_->Client->Update(1);
        bob_->Client->Update(1);
    }

    // Enters the game. This may take several attempts.
    void Enter(const Visitor& visitor) {
        for (int tries = 0; tries < 50; ++tries) {
            try {
                TryEnter(*visitor.Client, visitor.Name);
                return;
            } catch (const WireException&) {
            }
        }
        FAIL() << visitor.Name;
    }
    void TryEnter(TestClient& client, const char* name) {
        if (Result(client.ConnectGateAndServerAsync(server_->Info(), name, "secret"))->s2c_code != 200)
            throw WireException("no connection");
        auto& session = client.GameSession();
        auto create = MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = name;
        create->c2s_template_id = 1;
        Result(session.RequestAsync<ClientCreateRoleResponse>(create));
        const auto roles =
            Result(session.RequestAsync<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>()));
        EnterAs(client, (*roles->s2c_roles)[0]->uuid);
    }
    void EnterAs(TestClient& client, const Text& role) {
        auto enter = MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = role;
        EXPECT_EQ(Result(client.GameSession().RequestAsync<ClientEnterGameResponse>(enter))->s2c_code, 200);
    }
    void EnterChannel(const Visitor& visitor) {
        const auto request = MakeRef<ClientEnterChannelRequest>();
        const auto answer =
            Result(visitor.Client->GameSession().RequestAsync<ClientEnterChannelResponse>(request));
        EXPECT_EQ(answer->s2c_code, 200);
    }

    // Both players walk about until the condition is true.
    template <class Condition>
    void Play(Condition condition) {
        Wait([&] {
            ++steps_;
            for (const auto* visitor : {&*ann_, &*bob_}) {
                if (const auto& actor = visitor->Layout().Actor()) {
                    actor->Local.Position.X = static_cast<float>(steps_);
                    actor->Local.StateAction = "step " + std::to_string(steps_ / 7);
                }
            }
            return condition();
        });
    }

    // The objects in the channel. Nothing changes after this call, unless `isOpenAgain` is set.
    std::set<std::string> Objects(bool isOpenAgain = false) {
        std::set<std::string> objects;
        server_->WithPlayers([&](const Server::Players&) {
            objects = market_->Objects();
            market_->IsOpen = isOpenAgain;
        });
        return objects;
    }
    void ExpectBothSeeTheSame() {
        Objects();
        const auto areSame = [&] {
            // The connection may also break now.
            for (const auto* visitor : {&*ann_, &*bob_})
                if (!visitor->Client->GameSession().IsConnected()) Enter(*visitor);
            const auto objects = Objects();
            return ann_->Layout().Objects() == objects && bob_->Layout().Objects() == objects;
        };
        try {
            Wait(areSame);
        } catch (const TimeoutException&) {
            ADD_FAILURE();
            EXPECT_EQ(ann_->Layout().Objects(), Objects());
            EXPECT_EQ(bob_->Layout().Objects(), Objects());
        }
        Objects(true);
    }

    const Ref<Market> market_ = MakeRef<Market>(MakeRef<ChannelInfo>(), 7);
    std::optional<Visitor> ann_;
    std::optional<Visitor> bob_;
    int steps_ = 0;
};

TEST_F(WorldChannelThreads, WhoeverIsCutOffFindsAllAsItIs) {
    for (const auto* visitor : {&*ann_, &*bob_}) {
        Enter(*visitor);
        EnterChannel(*visitor);
    }
    ExpectBothSeeTheSame();
    EXPECT_EQ(ann_->Layout().GetAgent(bob_->Client->RoleUUID())->Channel()->ChannelID, 7);

    std::mt19937 chance(1);
    for (int round = 0; round < 10; ++round) {
        SCOPED_TRACE(round);
        for (Visitor* const visitor : {&*ann_, &*bob_}) {
            BadWay::Fault fault{.After = static_cast<std::int64_t>(chance() % 1500),
                                .IsOfClients = round % 5 == 4,
                                .Then = round % 2 == 0 ? BadWay::End::Close : BadWay::End::Reset,
                                .Piece = static_cast<std::int64_t>(1 + chance() % 100)};
            // The next connection may break, too.
            visitor->Way.Await(fault);
            Play([&] { return !visitor->Client->GameSession().IsConnected(); });
            fault.After = chance() % 3000;
            if (round % 3 == 0) visitor->Way.Await(fault);
            Enter(*visitor);
        }
        ExpectBothSeeTheSame();
    }
}

// The former client still watches the channel, and must not keep its old state.
TEST_F(WorldChannelThreads, WhoeverComesBackTooLateOrAsAnotherOneEntersAnew) {
    for (const auto* visitor : {&*ann_, &*bob_}) {
        Enter(*visitor);
        EnterChannel(*visitor);
    }
    const Text ann = ann_->Client->RoleUUID();
    const auto isOutside = [&] {
        return ann_->Layout().Objects().empty() && ann_->Layout().GetActor(ann) == nullptr &&
               market_->GetChannelAgent(ann) == nullptr;
    };
    server_->Cut("ann");
    Wait([&] { return !ann_->Client->GameSession().IsConnected(); });
    server_->WithPlayers([&](Server::Players& players) {
        players.Lobby().On<Server::Gone>()(*players.Find(ann), Server::Gone{});
    });
    Wait([&] { return bob_->Layout().GetAgent(ann) == nullptr; });
    Enter(*ann_);
    server_->WithPlayers([&](const Server::Players&) { EXPECT_TRUE(isOutside()); });
    EnterChannel(*ann_);
    ExpectBothSeeTheSame();

    auto& session = ann_->Client->GameSession();
    Result(session.RequestAsync<ClientExitGameResponse>(MakeRef<ClientExitGameRequest>()));
    auto create = MakeRef<ClientCreateRoleRequest>();
    create->c2s_name = "anna";
    create->c2s_template_id = 1;
    const auto anna = Result(session.RequestAsync<ClientCreateRoleResponse>(create))->s2c_role;
    EnterAs(*ann_->Client, anna->uuid);
    server_->WithPlayers([&](const Server::Players&) { EXPECT_TRUE(isOutside()); });
    EnterChannel(*ann_);
    ExpectBothSeeTheSame();
    EXPECT_NE(bob_->Layout().GetAgent(anna->uuid), nullptr);
}

// A new client must get everything again. Numbers that are not finite must not reach other clients.
TEST_F(WorldChannelThreads, AnotherClientOfAPlayerBeginsAnew) {
    for (const auto* visitor : {&*ann_, &*bob_}) {
        Enter(*visitor);
        EnterChannel(*visitor);
    }
    Objects();
    const Text ann = ann_->Client->RoleUUID();
    const auto stateOfAnn = [&] { return bob_->Layout().GetAgent(ann).Cast<WorldAgent>()->State(); };
    ann_->Layout().Actor()->Local.Position = {5, 0, 0};
    ann_->Layout().Actor()->Local.Direction = std::numeric_limits<float>::quiet_NaN();
    Frame();
    ann_->Layout().Actor()->Local.Direction = 2;
    Wait([&] { return stateOfAnn().Direction == 2; });
    EXPECT_EQ(stateOfAnn().Position, Geometry::Vector3()) << "told together with what is no number";

    // The same client may enter twice.
    EnterAs(*ann_->Client, ann);
    ExpectBothSeeTheSame();

    const std::uint32_t former = bob_->Layout().GetAgent(ann)->ObjectID();
    ann_.emplace(manager_.CreateGateClient().Cast<TestClient>(), "ann", server_->GamePort());
    Enter(*ann_);
    Wait([&] { return bob_->Layout().GetAgent(ann) == nullptr; });
    EXPECT_EQ(ann_->Layout().Objects(), std::set<std::string>{});
    EnterChannel(*ann_);
    ExpectBothSeeTheSame();
    EXPECT_NE(bob_->Layout().GetAgent(ann)->ObjectID(), former);

    const auto leave = Result(ann_->Client->GameSession().RequestAsync<ClientLeaveChannelResponse>(
        MakeRef<ClientLeaveChannelRequest>()));
    EXPECT_EQ(leave->s2c_code, 200);
    EXPECT_EQ(ann_->Layout().Objects(), std::set<std::string>{});
    Wait([&] { return bob_->Layout().GetAgent(ann) == nullptr; });
}

// Each client notices that the other one has replaced it.
TEST_F(WorldChannelThreads, TwoClientsOfAPlayerTakeTurns) {
    bob_.emplace(manager_.CreateGateClient().Cast<TestClient>(), "ann", server_->GamePort());
    Objects();
    for (int turn = 0; turn < 6; ++turn) {
        SCOPED_TRACE(turn);
        const Visitor& visitor = turn % 2 == 0 ? *ann_ : *bob_;
        Enter(visitor);
        EXPECT_EQ(visitor.Layout().Objects(), std::set<std::string>{});
        if (turn == 3) continue;
        EnterChannel(visitor);
        Wait([&] { return visitor.Layout().Objects() == Objects(); });
    }
}

}  // namespace
}  // namespace Gate::Client
