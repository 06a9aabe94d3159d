#include <algorithm>
#include <vector>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "framework/rooms/server/LocalRooms.h"
#include "simulation/headless/CoursePlayer.h"
#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

using Quen::GameManager;
using Quen::MatchManager;
using Simulation::EGameplayState;

namespace {

struct Moment {
    const char* Name;
    const char* Shows;
    int Round;
    EGameplayState State;
    float Clock;             // in that state; below 0 from the end of the waiting
    std::int32_t Event = 0;  // what the player then hears of
};

using Kavra::Client::EventConstants;

constexpr Moment Moments[] = {
    {"flight", "the flight over the course", 0, EGameplayState::Waiting, 18},
    {"best", "the best-dressed runner", 0, EGameplayState::Waiting, -4},
    {"countdown", "the last second before the race", 0, EGameplayState::Start, 1},
    {"race", "a race after 8 seconds", 0, EGameplayState::InProgress, 8},
    {"passed", "somebody who goes on", 0, EGameplayState::InProgress, 8, EventConstants::OnGameSuccess},
    {"out", "somebody who is out", 0, EGameplayState::InProgress, 8, EventConstants::OnGameWeedOut},
    {"watch", "somebody who looks on", 0, EGameplayState::InProgress, 8, EventConstants::OnGameWatch},
    {"own-stand", "the player on his stand", 0, EGameplayState::None, 0.7f},
    {"stands", "before anybody falls", 0, EGameplayState::None, 2.4f},
    {"falls", "while people fall", 0, EGameplayState::None, 3.4f},
    {"cheers", "those who go on", 0, EGameplayState::None, 6},
    {"falls-2", "while people fall after the second round", 1, EGameplayState::None, 3.2f},
};

// Somebody who plays a match among bots, in a room inside this process.
class Match : public Varnis::ListenerOwner {
public:
    explicit Match(const Window::Screen& screen, bool isEnglish) : client_(screen, isEnglish) {
        client_.LogIn(isEnglish ? "Chestnut" : "栗子糖");
        MatchManager::Instance().Network = &rooms_;
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add<&Match::Play>(this);
        const auto modules = Quen::GameGlobal::Client();
        modules->GameDataModule->GameMode = Kavra::Data::Info::GameMode::RANK;
        const auto asked = modules->GameMatchModule->StartSingleMatch(1);
        client_.Until([&] { return asked.IsCompleted(); });
        client_.Server().Advance(Varnis::TimeSpan::FromSeconds(10));
    }

    // False when it did not come: a round can end early, also for good.
    bool PlayUntil(const Moment& moment) {
        constexpr std::chrono::milliseconds far(100), near(16);
        client_.Until([] { return Fight::FightBase::Game() != nullptr; });
        while (!IsAt(moment, 0.3f) && !IsGone(moment)) Pass(far);
        while (!IsAt(moment, 0) && !IsGone(moment)) Pass(near);
        if (IsGone(moment)) return false;
        if (moment.Event == 0) return true;
        constexpr int frames = 50;
        Quen::GameGlobal::Fire(moment.Event);
        for (int i = 0; i < frames; ++i) Pass(near);
        return true;
    }
    void Save(const std::filesystem::path& file) { client_.Save(file); }

private:
    void Play(Lockstep::InputPoll& poll) {
        const auto& frame = static_cast<const Simulation::Frame&>(*Fight::FightBase::Game()->VerifiedFrame());
        poll.Set(player_.Play(frame, poll.Player));
    }
    void Pass(std::chrono::milliseconds time) {
        rooms_.Advance(time);
        Engine::Application::Current().Loop().Step(time);
    }
    static bool IsGone(const Moment& moment) {
        return !MatchManager::Instance().Client || GameManager::Instance().CurGroundCount > moment.Round;
    }
    static bool IsAt(const Moment& moment, float before) {
        if (GameManager::Instance().CurGroundCount != moment.Round ||
            Fight::FightBase::FightState() != moment.State)
            return false;
        const auto& frame = *Fight::FightBase::Game()->VerifiedFrame();
        if (frame.OwnConfig().Round() != moment.Round) return false;
        if (moment.State == EGameplayState::None && !frame.IsRoundOver()) return false;
        float clock = moment.Clock - before;
        if (moment.Clock < 0) clock += MatchManager::Instance().RuntimeConfig().WaitingTime.ToFloat();
        return Fight::FightBase::FightStateTime().ToFloat() >= clock;
    }

    Varnis::Rooms::LocalRooms rooms_;
    Simulation::CoursePlayer player_;
    ClientScreen client_;
};

}  // namespace

std::vector<std::pair<std::string, std::string_view>> MatchMoments() {
    std::vector<std::pair<std::string, std::string_view>> names;
    for (const Moment& moment : Moments) names.emplace_back(moment.Name, moment.Shows);
    return names;
}

void DrawMatch(const std::filesystem::path& file, const std::string& moment) {
    constexpr int tries = 8;
    for (int i = 0; i < tries; ++i) {
        Match match({.size = {1920, 1080}}, false);
        if (match.PlayUntil(*std::ranges::find(Moments, moment, &Moment::Name))) return match.Save(file);
    }
    throw Varnis::TimeoutException();
}

}  // namespace Pictures
