#include "tools/pictures/PlayedMatch.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/hud/HUDWnd.h"
#include "app/ui/UIManager.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "tables/sheets/GameDataManager.h"

namespace Pictures {

using Fight::FightBase;
using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Quen::GameGlobal;
using Quen::HUDType;
using Quen::MatchManager;
using Quen::UIManager;

namespace {

constexpr std::chrono::milliseconds FrameTime(33);

}  // namespace

PlayedMatch::PlayedMatch(ClientScreen& client) : client_(client) {
    MatchManager::Instance().Room.Network = &rooms_;
    events_.Register<&PlayedMatch::OnRoom>(EventConstants::OnGameMatchRoomUpdate, this);
    events_.Register<&PlayedMatch::OnCalled>(EventConstants::OnGameMatchRoomCreateDetsimRoom, this);
    Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add<&PlayedMatch::PollInput>(this);
}

PlayedMatch::~PlayedMatch() {
    // The rooms go before the client, which would still say goodbye to them.
    MatchManager::Instance().End(Quen::BattleEnd::LoggedOut);
    MatchManager::Instance().Room.Network = nullptr;
}

void PlayedMatch::BeginMatch(int map) {
    map_ = map;
    const auto modules = GameGlobal::Client();
    modules->GameDataModule->GameMode = GameMode::RANK;
    const auto asked = modules->GameMatchModule->StartSingleMatch(1);
    client_.Until([&] { return asked.IsCompleted(); });
    isCalled_ = false;
    // Other players need longer to be found if the player is good.
    client_.Until([&] {
        if (!isCalled_) client_.Server().Advance(Varnis::TimeSpan::FromSeconds(1));
        // The clock of the match begins with the course.
        return FightBase::Game() != nullptr && FightBase::FightCtrl() != nullptr;
    });
}

// Replaces the course of the room by the one that the picture needs.
void PlayedMatch::OnCalled() {
    isCalled_ = true;
    OnRoom();
}

void PlayedMatch::OnRoom() {
    const auto& room = GameGlobal::Client()->GameDataModule->GameMatchRoom;
    if (map_ != 0 && room && room->FixedMap && room->FixedMap->Count() > 0) (*room->FixedMap)[0] = map_;
}

void PlayedMatch::BeginAlone(int map, GameMode mode, Quen::MatchState state) {
    GameGlobal::Client()->GameDataModule->GameMode = mode;
    MatchManager::Instance().StartSingleGame(map, nullptr, state);
    client_.Until([] { return FightBase::Game() != nullptr; });
}

void PlayedMatch::PollInput(Lockstep::InputPoll& poll) {
    poll.Set(Does ? *Does : player_.Play(*FightBase::VerifiedFrame(), poll.Player));
}

// Turns the camera towards the direction in which the player runs, as people do.
void PlayedMatch::TurnCamera() {
    const Fight::FightController* const course = FightBase::FightCtrl();
    const Simulation::Role* const role = course ? course->LocalRole() : nullptr;
    const auto runner = role ? course->entityViewUpdater.GetView(role->EntityRef) : nullptr;
    if (!runner || !course->Camera.Control || role->moveDirect == Lockstep::FixedVector3()) return;
    constexpr float ofTheWay = 0.1f;
    const float yaw = course->Camera.Control->RotateX();
    const float way = Engine::Space::Wrap(runner->Object().Transform().Angles().Y - yaw + 180) - 180;
    course->Camera.Control->SetRotateX(yaw + way * ofTheWay);
}

void PlayedMatch::Pass() {
    if (!Does) TurnCamera();
    rooms_.Advance(FrameTime);
    client_.Server().Advance(Varnis::TimeSpan::FromMilliseconds(FrameTime.count()));
    Engine::Application::Current().Loop().Step(FrameTime);
    const auto hub = UIManager::Instance().GetUI(Quen::UITag::HUD);
    const HUDType shows = hub.As<Quen::HUDWnd>()->showType;
    since_ = std::exchange(shows_, shows) == shows ? since_ + FrameSeconds : 0;
}

void PlayedMatch::PlayUntil(HUDType shows, float since) {
    constexpr float longest = 300;
    bool hasShown = false;
    for (float passed = 0; shows_ == shows ? since_ < since : !hasShown; passed += FrameSeconds) {
        if (passed > longest) throw Varnis::TimeoutException();
        Pass();
        hasShown |= shows_ == shows;
    }
}

void PlayedMatch::PlayFor(float seconds) {
    for (; seconds > 0; seconds -= FrameSeconds) Pass();
}

void PlayedMatch::Leave() {
    GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
    client_.Settle(0.5);
    UIManager::Instance().CloseAll(true);
    shows_ = HUDType::Main;
}

int FindCourse(std::string_view map) {
    std::string all;
    for (const auto& row : Kavra::Data::GameDataManager::Instance().MapTemplates.Values()) {
        const std::string name(row->MapId);
        if (name == map) return row->Id;
        all += " " + name;
    }
    throw std::invalid_argument("There is no course \"" + std::string(map) + "\", only these:" + all);
}

}  // namespace Pictures
