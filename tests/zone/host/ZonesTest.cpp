#include <mutex>

#include "framework/net/BadWay.h"
#include "tests/gate/client/GateFixture.h"
#include "zone/client/AreaModule.h"
#include "zone/client/BattleManager.h"
#include "zone/host/Road.h"
#include "zone/host/Zones.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/ZoneSlaveFactory.h"

namespace Gate::Client {
namespace {

using namespace Varnis;
using namespace Varnis::Game3D::Host;
using Game3D::Slave::Layer::LayerZone;
using Net::BadWay;
using Orbel::Data::Message::SyncMode;
using Orbel::Data::Message::SyncPosEvent;

// A player at a client of his own. Whenever he has heard a batch, what he knows is what the host told him.
struct Guest {
    Guest(Ref<TestClient> client, const char* name, std::uint16_t port)
        : Name(name),
          Client(std::move(client)),
          Way(port),
          Area(*Client->AddModule(MakeRef<AreaModule>(*Client))) {
        Client->GamePort = Way.Port();
        Area.OnZoneEnter.Add([this](const Ref<GateBattle>& battle) {
            battle->Layer()->MessageReceived.Add([this](LayerZone& zone, const Ref<Object>& message) {
                if (message.As<SyncPosEvent>() != nullptr) Compare(zone);
            });
        });
    }

    void Compare(const LayerZone& zone) {
        const std::scoped_lock lock(Lock);
        const auto told = Told.find({zone.ZoneUUID().Str(), zone.ServerTimeMS()});
        if (told == Told.end()) return;
        ++Compared;
        if (Fault.empty()) Fault = ZoneState::Difference(told->second, StateOf(zone));
        Told.erase(Told.begin(), std::next(told));
    }

    const std::string Name;
    const Ref<TestClient> Client;
    BadWay Way;
    AreaModule& Area;

    // The server writes down what it has told.
    std::mutex Lock;
    Text Id = "";
    std::map<std::pair<std::string, std::int64_t>, ZoneState> Told;
    std::string Fault;
    int Compared = 0;
};

struct Ways {
    SyncMode Mode;
    bool IsDelayed;
};

class TwoClients : public GateFixture, public testing::WithParamInterface<Ways> {
protected:
    static constexpr int kStepMS = 50;

    TwoClients() {
        GateClientConfig::BattleEditorDir = "data/GameEditor";
        BattleManager::Init();
        // Worlds are made by the build.
        Game3D::Slave::ZoneSlaveFactory::GameEditorRoot = "build/art";
        // Time passes only when both have heard of it.
        settings_.Lobby.StandsAt = DateTime(2026, 1, 1);
        settings_.AddServices = [this](Server::Services& services) {
            auto& zones = services.Lobby.Get<Zones>();
            zones.Open(services, "data/GameEditor/data", {.Mode = GetParam().Mode, .EditorDir = "build/art"});
            for (const auto& [scene, zone] : zones.All())
                zone->OnTold = [this, zone = zone.get()] { WriteDown(*zone); };
        };
        server_.emplace(settings_);
        ann_.emplace(client_, "ann", server_->GamePort());
        bob_.emplace(manager_.CreateGateClient().Cast<TestClient>(), "bob", server_->GamePort());
        for (Guest* const guest : {&*ann_, &*bob_})
            guest->Area.IsDelayReleaseBattleClient = GetParam().IsDelayed;
    }
    ~TwoClients() override {
        server_.reset();
        ann_.reset();
        bob_.reset();
        client_->Dispose();
        GateClientConfig::BattleEditorDir = nullptr;
        BattleManager::Init();
    }

    void WriteDown(const Zone& zone) {
        for (Guest* const guest : {&*ann_, &*bob_}) {
            const std::scoped_lock lock(guest->Lock);
            if (zone.PlayerUnit(guest->Id) != nullptr)
                guest->Told[{zone.Uuid(), zone.Time()}] = zone.State(guest->Id);
        }
    }

    void Frame() override {
        for (const Guest* const guest : {&*ann_, &*bob_}) guest->Client->Update(1);
    }
    void Step() {
        server_->Advance(TimeSpan::FromMilliseconds(kStepMS));
        for (const Guest* const guest : {&*ann_, &*bob_}) guest->Client->Update(kStepMS);
    }

    void Enter(Guest& guest) {
        TestClient& client = *guest.Client;
        EXPECT_EQ(Result(client.ConnectGateAndServerAsync(server_->Info(), guest.Name, "secret"))->s2c_code,
                  200);
        auto& session = client.GameSession();
        auto create = MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = guest.Name;
        create->c2s_template_id = 1;
        Result(session.RequestAsync<ClientCreateRoleResponse>(create));
        const auto roles =
            Result(session.RequestAsync<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>()));
        auto enter = MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = (*roles->s2c_roles)[0]->uuid;
        {
            const std::scoped_lock lock(guest.Lock);
            guest.Id = enter->c2s_roleUUID;
        }
        EXPECT_EQ(Result(session.RequestAsync<ClientEnterGameResponse>(enter))->s2c_code, 200);
    }

    std::optional<Guest> ann_;
    std::optional<Guest> bob_;
};

TEST_P(TwoClients, GoTheWholeRoad) {
    Enter(*ann_);
    Enter(*bob_);
    Road road([&] { return ann_->Area.CurrentZoneLayer(); }, [&] { return bob_->Area.CurrentZoneLayer(); });
    for (int left = 6000; !road.IsDone(); --left) {
        ASSERT_GT(left, 0) << road.Doing();
        road.Frame();
        Step();
    }
    for (const Guest* const guest : {&*ann_, &*bob_}) {
        EXPECT_EQ(guest->Fault, "") << guest->Name;
        EXPECT_GT(guest->Compared, 100);
    }
}

INSTANTIATE_TEST_SUITE_P(Ways, TwoClients,
                         testing::Values(Ways{SyncMode::ForceByServer, true},
                                         Ways{SyncMode::MoveByClient_PreSkillByClient, false}));

}  // namespace
}  // namespace Gate::Client
