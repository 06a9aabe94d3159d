#include <limits>
#include <mutex>
#include <tuple>

#include "framework/core/collections/ArrayOf.h"
#include "framework/net/BadWay.h"
#include "tests/gate/client/GateFixture.h"
#include "zone/client/AreaModule.h"
#include "zone/client/BattleManager.h"
#include "zone/host/Zones.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/messages/UnitActions.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/ZoneSlaveFactory.h"
#include "zone/roads/Road.h"

namespace Gate::Client {
namespace {

using namespace Varnis;
using namespace Varnis::Game3D::Host;
using Game3D::Slave::Layer::LayerZone;
using Net::BadWay;
using Orbel::Data::Message::SyncMode;
using Orbel::Data::Message::SyncPosEvent;

// A player with a client of his own. After each batch, what the client knows is compared with what the server
// has told.
struct Guest {
    Guest(Ref<TestClient> client, const char* name, std::uint16_t port)
        : Name(name), Client(std::move(client)), Way(port), Area(*Client->GetModel<AreaModule>()) {
        Client->GamePort = Way.Port();
        Area.OnZoneEnter.Add([this](const Ref<GateBattle>& battle) {
            const std::scoped_lock lock(Lock);
            std::erase_if(Told, [&](const auto& one) { return one.first.first != battle->ZoneUUID(); });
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

    bool HasHeardAll() {
        const std::scoped_lock lock(Lock);
        return !Told.contains(Last);
    }

    const std::string Name;
    const Ref<TestClient> Client;
    BadWay Way;
    AreaModule& Area;

    // The server notes here what it has told.
    std::mutex Lock;
    Text Id = "";
    using Step = std::pair<std::string, std::int64_t>;  // a zone and its time
    Step Last;
    std::map<Step, ZoneState> Told;
    std::string Fault;
    int Compared = 0;
};

class TwoClientsThreads : public GateFixture {
protected:
    static constexpr int kStepMS = 50;

    static void SetUpTestSuite() {
        GateFixture::SetUpTestSuite();
        GateClientConfig::AddZoneModules = &BattleManager::AddModules;
    }

    explicit TwoClientsThreads(SyncMode mode = SyncMode::MoveByClient_PreSkillByClient,
                               bool isDelayed = false) {
        GateClientConfig::BattleEditorDir = "data/GameEditor";
        BattleManager::Init();
        // The build makes the worlds.
        Game3D::Slave::ZoneSlaveFactory::GameEditorRoot = "build/art";
        // The time of the server only passes when both clients have caught up.
        settings_.Lobby.StandsAt = DateTime(2026, 1, 1);
        settings_.AddServices = [this, mode](Server::Services& services) {
            auto& zones = services.Lobby.Get<Zones>();
            zones.Open(services, "data/GameEditor/data", {.Mode = mode, .EditorDir = "build/art"});
            for (const auto& [scene, zone] : zones.All())
                zone->OnTold = [this, zone = zone.get()] { WriteDown(*zone); };
        };
        server_.emplace(settings_);
        ann_.emplace(client_, "ann", server_->GamePort());
        bob_.emplace(manager_.CreateGateClient().Cast<TestClient>(), "bob", server_->GamePort());
        for (Guest* const guest : {&*ann_, &*bob_}) {
            guest->Area.IsDelayReleaseBattleClient = isDelayed;
            Enter(*guest);
        }
    }
    ~TwoClientsThreads() override {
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
            if (zone.PlayerUnit(guest->Id) == nullptr) continue;
            guest->Last = {zone.Uuid(), zone.Time()};
            guest->Told[guest->Last] = zone.State(guest->Id);
        }
    }

    void Frame() override {
        for (const Guest* const guest : {&*ann_, &*bob_}) guest->Client->Update(1);
    }
    void Step() {
        server_->Advance(TimeSpan::FromMilliseconds(kStepMS));
        for (Guest* const guest : {&*ann_, &*bob_}) {
            TestClient& client = *guest->Client;
            client.Update(kStepMS);
            StepUntil([&] { return !client.GameSession().IsConnected() || guest->HasHeardAll(); },
                      [&] { client.Update(0); });
        }
    }

    void LogIn(const Guest& guest) {
        const auto login = guest.Client->ConnectGateAndServerAsync(server_->Info(), guest.Name, "secret");
        EXPECT_EQ(Result(login)->s2c_code, 200);
    }
    void Enter(Guest& guest) {
        LogIn(guest);
        auto& session = guest.Client->GameSession();
        auto create = MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = guest.Name;
        create->c2s_template_id = 1;
        Result(session.RequestAsync<ClientCreateRoleResponse>(create));
        const auto roles =
            Result(session.RequestAsync<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>()));
        {
            const std::scoped_lock lock(guest.Lock);
            guest.Id = (*roles->s2c_roles)[0]->uuid;
        }
        EnterGame(guest);
    }
    void EnterGame(const Guest& guest) {
        auto enter = MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = guest.Id;
        EXPECT_EQ(Result(guest.Client->GameSession().RequestAsync<ClientEnterGameResponse>(enter))->s2c_code,
                  200);
    }
    void ComeBack(const Guest& guest) {
        LogIn(guest);
        EnterGame(guest);
    }

    std::optional<Guest> ann_;
    std::optional<Guest> bob_;
};

class WholeRoadThreads : public TwoClientsThreads,
                         public testing::WithParamInterface<std::tuple<SyncMode, bool>> {
protected:
    WholeRoadThreads() : TwoClientsThreads(std::get<0>(GetParam()), std::get<1>(GetParam())) {}
};

TEST_P(WholeRoadThreads, IsSeenAsItIs) {
    Road road([&] { return ann_->Area.CurrentZoneLayer(); }, [&] { return bob_->Area.CurrentZoneLayer(); },
              // The connection breaks in the middle of a batch.
              [&] { ann_->Way.Await({.After = 1000, .Then = BadWay::End::Reset}); });
    for (int left = 6000; !road.IsDone(); --left) {
        ASSERT_GT(left, 0) << road.Doing();
        road.Frame();
        Step();
        if (!ann_->Client->GameSession().IsConnected()) ComeBack(*ann_);
    }
    for (const Guest* const guest : {&*ann_, &*bob_}) {
        EXPECT_EQ(guest->Fault, "") << guest->Name;
        EXPECT_GT(guest->Compared, 100);
    }
}

INSTANTIATE_TEST_SUITE_P(Ways, WholeRoadThreads,
                         testing::Combine(testing::Values(SyncMode::ForceByServer,
                                                          SyncMode::MoveByClient_PreSkillByClient),
                                          testing::Bool()));

// A player who sends something that no correct client sends is cut off. Nobody else must notice.
TEST_F(TwoClientsThreads, OnlyWhoSendsNonsenseIsCutOff) {
    using namespace Orbel::Data::Message;
    const auto bytesOf = [](const Ref<Object>& message) {
        std::vector<std::uint8_t> bytes;
        BattleManager::Codec()->doEncode(message, bytes);
        return bytes;
    };
    const auto nowhere = MakeRef<UnitUpdatePosAction>();
    nowhere->pos.X = std::numeric_limits<float>::quiet_NaN();
    const auto mode = MakeRef<UnitSetSyncModeAction>();
    mode->Mode = static_cast<SyncMode>(77);
    auto half = bytesOf(MakeRef<Ping>());
    half.pop_back();
    for (const auto& bytes : {std::vector<std::uint8_t>{1, 2, 3, 4, 5}, half, bytesOf(MakeRef<ChatNotify>()),
                              bytesOf(nowhere), bytesOf(mode)}) {
        SCOPED_TRACE(testing::PrintToString(bytes));
        const auto nonsense = MakeRef<ClientBattleAction>();
        nonsense->c2s_battleAction = ArrayOf(bytes);
        ann_->Client->GameSession().Notify(nonsense);
        Wait([&] { return !ann_->Client->GameSession().IsConnected(); });
        const int heard = bob_->Compared;
        Wait([&] {
            Step();
            return bob_->Compared > heard + 5;
        });
        EXPECT_TRUE(bob_->Client->GameSession().IsConnected());
        ComeBack(*ann_);
    }
    Wait([&] {
        Step();
        return ann_->Area.CurrentZoneActor() != nullptr;
    });
    EXPECT_EQ(ann_->Fault + bob_->Fault, "");
}

}  // namespace
}  // namespace Gate::Client
