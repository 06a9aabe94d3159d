#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Services.h"
#include "tests/gate/client/GateFixture.h"
#include "zone/client/AreaModule.h"
#include "zone/client/BattleManager.h"
#include "zone/messages/UnitActions.schema.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/ZoneSlaveFactory.h"
#include "zone/replica/player/LayerPlayer.h"

namespace Gate::Client {
namespace {

using namespace Varnis;
using namespace Orbel::Data::Message;

// A test server, which runs no zones, leads a client through zones by its messages.
class AreaModuleThreads : public GateFixture {
protected:
    static void SetUpTestSuite() {
        GateFixture::SetUpTestSuite();
        GateClientConfig::AddZoneModules = &BattleManager::AddModules;
    }

    AreaModuleThreads() {
        settings_.AddServices = [this](Server::Services& services) {
            services.Hear([this](Server::Player&, const Ref<ClientBattleAction>& action) {
                const std::scoped_lock lock(lock_);
                sent_.push_back(action);
            });
        };
        server_.emplace(settings_);
        area_.OnZoneEnter.Add([this](const auto& battle) {
            Note("enter " + battle->ZoneUUID().Str());
            battle->OnStart.Add([this](auto& started) { Note("start " + NameOf(started)); });
            battle->OnEnd.Add([this](auto& ended) { Note("end " + NameOf(ended)); });
            battle->OnError.Add([this](auto& zone, const auto&) { Note("error " + NameOf(zone)); });
        });
        area_.OnZoneLeave.Add([this](const auto& battle) {
            Note("leave " + (battle != nullptr ? battle->ZoneUUID().Str() : "nothing"));
        });
        area_.OnZoneActorEntered.Add(
            [this](const auto& actor) { Note("actor " + std::to_string(actor->ObjectID())); });
        EXPECT_EQ(Login(), 200);
        EnterGame();
    }
    ~AreaModuleThreads() override {
        client_->Dispose();
        // The server may still get messages that were on their way.
        server_.reset();
        GateClientConfig::BattleEditorDir = nullptr;
        BattleManager::Init();
    }

    // Reads all messages that have reached the server: how many jumps came together, and whether a pong was
    // asked for.
    void ReadSent() {
        const std::scoped_lock lock(lock_);
        for (const Ref<ClientBattleAction>& action : std::exchange(sent_, {})) {
            Ref<Object> message;
            codec_->doDecode(action->c2s_battleAction->AsSpan(), message);
            isPinged_ |= message.As<Ping>() != nullptr;
            const auto pack = message.As<PackAction>();
            if (pack == nullptr) continue;
            // The zone also sends actions of its own.
            const auto jumps = std::ranges::count_if(
                *pack->actions, [](const auto& act) { return act.template As<UnitJumpAction>() != nullptr; });
            if (jumps > 0) jumps_ += std::to_string(jumps) + " ";
        }
    }
    static std::string NameOf(const Game3D::Slave::Runtime::AbstractBattle& battle) {
        return static_cast<const GateBattle&>(battle).ZoneUUID().Str();
    }
    void Note(const std::string& event) { noted_ += event + "; "; }
    // Waits for an event, and returns all events up to then.
    std::string Until(std::string_view last) {
        Wait([&] { return noted_.find(last) != std::string::npos; });
        return std::exchange(noted_, "");
    }

    void EnterZone(const char* uuid, std::int32_t scene = 1) {
        auto notify = MakeRef<ClientEnterZoneNotify>();
        notify->s2c_ZoneUUID = uuid;
        server_->Push(notify);
        auto enter = MakeRef<ClientEnterScene>();
        enter->sceneID = scene;
        enter->spaceDivW = 4;
        enter->gravity = 9.8F;
        enter->stepHeight = 1;
        Tell(enter);
    }
    void LeaveZone(const char* uuid) {
        auto notify = MakeRef<ClientLeaveZoneNotify>();
        notify->s2c_ZoneUUID = uuid;
        server_->Push(notify);
    }
    void BringActor(std::uint32_t id) {
        auto lock = MakeRef<LockActorEvent>();
        lock->UnitData = MakeRef<SyncUnitInfo>();
        lock->UnitData->ObjectID = id;
        lock->UnitData->TemplateID = 1;
        lock->UnitData->pos = {10, 10, 1};
        Tell(lock);
    }
    void Tell(const Ref<Object>& message) {
        std::vector<std::uint8_t> bytes;
        codec_->doEncode(message, bytes);
        PushBytes(bytes);
    }
    void PushBytes(const std::vector<std::uint8_t>& bytes) {
        auto event = MakeRef<ClientBattleEvent>();
        event->s2c_battleEvent = ArrayOf(bytes);
        server_->Push(event);
    }

    const Ref<Orbel::Data::BattleCodec> codec_ = [] {
        GateClientConfig::BattleEditorDir = "data/GameEditor";
        BattleManager::Init();
        // The build makes the worlds.
        Game3D::Slave::ZoneSlaveFactory::GameEditorRoot = "build/art";
        return BattleManager::Codec();
    }();
    AreaModule& area_ = *client_->GetModel<AreaModule>();
    std::string noted_;
    std::string jumps_;
    bool isPinged_ = false;
    std::mutex lock_;
    std::vector<Ref<ClientBattleAction>> sent_;
};

TEST_F(AreaModuleThreads, ThePlayerGoesFromZoneToZone) {
    LeaveZone("none");
    EnterZone("a");
    BringActor(7);
    EXPECT_EQ(Until("actor"), "leave nothing; enter a; start a; actor 7; ");
    const Ref<GateBattle> a = area_.CurrentBattle();
    EXPECT_EQ(area_.CurrentZoneActor()->ObjectID(), 7u);

    // All actions of a frame are sent together.
    for (int i = 0; i < 2; ++i) a->SendAction(MakeRef<UnitJumpAction>());
    Wait([&] {
        ReadSent();
        return !jumps_.empty() && isPinged_;
    });
    EXPECT_EQ(jumps_, "2 ");

    // A message that cannot be read must not end the zone.
    PushBytes({1, 2, 3});
    EXPECT_EQ(Until("error"), "error a; ");

    EnterZone("b", 2);
    EXPECT_EQ(Until("start"), "end a; enter b; start b; ");
    EXPECT_TRUE(a->IsDisposed());
    LeaveZone("a");
    EXPECT_EQ(Until("leave"), "leave nothing; ") << "he is somewhere else by now";
    LeaveZone("b");
    EXPECT_EQ(Until("end"), "leave b; end b; ");
    EXPECT_EQ(area_.CurrentBattle(), nullptr);
}

TEST_F(AreaModuleThreads, TheZoneBeforeStaysUntilHeHasArrived) {
    area_.IsDelayReleaseBattleClient = true;
    EnterZone("a");
    BringActor(7);
    EXPECT_EQ(Until("actor"), "enter a; start a; actor 7; ");
    EnterZone("b", 2);
    EXPECT_EQ(Until("start"), "enter b; start b; ");
    EXPECT_EQ(area_.CurrentBattle()->ZoneUUID(), "a");
    EXPECT_EQ(area_.NextBattle()->ZoneUUID(), "b");

    // The player is called back before he has arrived.
    LeaveZone("b");
    EXPECT_EQ(Until("end"), "leave b; end b; ");
    EXPECT_EQ(area_.CurrentBattle()->ZoneUUID(), "a");

    EnterZone("c", 2);
    BringActor(8);
    EXPECT_EQ(Until("actor"), "enter c; start c; end a; actor 8; ");
    EXPECT_EQ(area_.CurrentBattle()->ZoneUUID(), "c");
    EXPECT_EQ(area_.NextBattle(), nullptr);

    // A battle that is still referred to goes on without the client.
    const Ref<GateBattle> kept = area_.CurrentBattle();
    client_->Dispose();
    EXPECT_FALSE(kept->IsDisposed());
    kept->SendAction(MakeRef<UnitJumpAction>());
    kept->BeginUpdate(5000);
    kept->Update();
    EXPECT_EQ(kept->Actor()->ObjectID(), 8u);
    kept->Dispose();
}

}  // namespace
}  // namespace Gate::Client
