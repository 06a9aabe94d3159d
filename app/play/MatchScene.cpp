/*
 * Plays a match of several rounds inside the engine's update loop and reports it as text, with a
 * window beside it if one is asked for. The first update starts the runner; after that, every
 * frame turns elapsed time into ticks, and each tick moves the driver, then the simulation, then
 * `frame_`, which the reports read. The event handlers set `game_`, `frame_` and the names, so
 * they have to be subscribed before the runner starts. A match ends through `Stop`, after which
 * updates do no more than count down the winners' picture.
 */
#include "app/play/MatchScene.h"

#include <algorithm>
#include <utility>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Format.h"
#include "framework/io/Resource.h"
#include "framework/io/ResourcePath.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/headless/ReplayFile.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Play {

using namespace Simulation;
using namespace std::chrono_literals;

namespace {

constexpr auto Tick = Lockstep::TickLength(30);
// After this time a frame computes no more ticks, so that the next picture can be drawn.
constexpr auto LongestFrame = 100ms;
// Without a board, a line tells every ten seconds who is ahead.
constexpr int TicksBetweenLeaders = 300;

// How long a window shows the winners.
constexpr double CheeringSeconds = 5;

constexpr int Participants = 16;
constexpr int Person = 1;  // a user id; those of the bots follow

// The key of the text for a value.
template <class TEnum>
std::string KeyOf(TEnum value) {
    // A value without a named member yields null here and so the key "play_None"; a member named
    // InProgress yields "play_InProgress".
    const Varnis::EnumMember* const member =
        Varnis::TypeOf<TEnum>().MemberOf(static_cast<std::int64_t>(value));
    return "play_" + std::string(member ? member->Name : "None");
}

}  // namespace

// The driver keeps two callbacks that reach members through `this`, so the scene has to stay at
// its address. `speed_` is initialised from `options_`, which therefore has to stay declared
// before it.
MatchScene::MatchScene(Engine::GameObject& object, Varnis::Ref<Varnis::LanguageManager> texts,
                       Terminal& terminal, MatchOptions options, std::function<void(bool)> end)
    : Component(object),
      texts_(std::move(texts)),
      terminal_(terminal),
      options_(std::move(options)),
      end_(std::move(end)),
      assets_(::Fight::BattleRuns::Instance().Assets()),
      runs_(::Fight::BattleRuns::Instance().Runners()),
      driver_([this](int round) { return ConfigOf(round); },
              [this](int) { return MakePlayer(assets_, EPlayerType::Player, Person, TextOf("play_you")); }) {}

void MatchScene::OnStart() {
    if (options_.IsShown) {
        view_ = std::make_unique<MatchView>(Engine::Application::Current(), Person);
        view_->Listen(runs_.Events());
    }
    // This has to come before the first update, since the GameStarted handler is what fills
    // `game_` and `frame_`.
    Listen();
}

// An empty result means that there is no further round, either because the courses are used up or
// because nobody passed the last one. A missing map is an error instead, and throws. Round 0 is
// asked for before any frame exists, so `frame_` is read for later rounds only.
std::optional<RuntimeConfig> MatchScene::ConfigOf(int round) const {
    // The courses are chosen anew on each call, so the same seed has to give the same list
    // throughout a match.
    const std::vector<Course> courses = ChooseCourses(options_.Seed);
    const bool isLast = round + 1 == static_cast<int>(courses.size());
    if (round >= static_cast<int>(courses.size())) return {};
    // All runners may be out at once.
    if (round > 0 && frame_->Global().GetPassPlayer(*frame_).empty()) return {};
    const Course& course = courses[static_cast<std::size_t>(round)];
    const Lockstep::AssetBase* const map = FindBattleAsset(assets_, course.Map);
    if (!map) throw Varnis::IOException("there is no " + std::string(course.Map));
    RuntimeConfig config;
    // Each round gets a seed of its own: with seed 1, rounds 0, 1 and 2 use 1, 2 and 3.
    config.Seed = options_.Seed + round;
    SetMap(config, assets_, *map);
    config.LevelType = course.Type;
    config.MaxTime = course.MaxTime;
    config.GameMode = GameMode::CommonMatch;
    config.isNormal = true;
    config.WaitingTime = 1;
    config.StartTime = 3;
    // Half of the runners go on. In the last round, one runner or one team wins.
    config.MaxPassCount = static_cast<std::uint8_t>(
        isLast && course.Type != LevelType::Oppose ? 1 : Participants >> (round + 1));
    config.PlayerCount = Participants;
    // The person takes one of the 16 places, so 15 bots follow with the user ids 2 to 16 and the
    // numbers 1 to 15 in their names.
    for (int i = 1; i < Participants; ++i)
        config.AIPlayers.push_back(MakePlayer(assets_, EPlayerType::AI, Person + i, TextOf("play_bot", i)));
    return config;
}

Lockstep::StartParameters MatchScene::Parameters() const {
    Lockstep::StartParameters parameters;
    // A replay gets no config from here, as its rounds come from the recording. A new match starts
    // with the config of round 0, and the driver asks for the later ones.
    if (options_.Replay) {
        parameters.GameMode = Lockstep::RunMode::Replay;
        parameters.ReplayProvider = options_.Replay;
    } else {
        parameters.RuntimeConfig = std::make_shared<RuntimeConfig>(*ConfigOf(0));
        parameters.RecordingFlags = 1;
    }
    return parameters;
}

void MatchScene::OnUpdate() {
    if (isOver_) return ShowWinners();
    // Whatever throws while starting, computing or drawing ends the match as incomplete. `Stop`
    // sets `isOver_`, so a failed start is not tried again in the next frame.
    try {
        if (!run_) {
            run_ = &runs_.Start("play", Parameters());
            runs_.Update({});
        }
        PlayFrame();
    } catch (const std::exception& error) {
        Stop(TextOf("play_stopped", std::string(error.what())));
    }
}

void MatchScene::PlayFrame() {
    const auto start = std::chrono::steady_clock::now();
    const auto isLate = [&] { return std::chrono::steady_clock::now() - start >= LongestFrame; };
    // `due_` collects match time and each tick takes its length off again. At speed 2, a frame of
    // 1/60 s adds 1/30 s, which is one tick. At speed 0 nothing is added, and the loop runs until
    // the frame is late.
    due_ += std::chrono::duration<double>(Engine::Application::Current().Loop().FrameSeconds()) * speed_;
    // When a tick ends the match, nothing more may be drawn: `game_` may be null, and `Stop` has
    // already cleared the board.
    for (; (speed_ == 0 || due_ >= Tick) && !isLate(); due_ -= Tick)
        if (!PlayTick()) return;
    // A late frame drops its backlog, so a slow machine plays the match slower instead of falling
    // further behind. At speed 0 the loop has driven `due_` below zero. Either way the tick share
    // below stays from 0 up to, but not including, 1.
    if (speed_ == 0 || isLate()) due_ = {};
    game_->SetTickShare(static_cast<float>(due_ / Tick));
    if (view_) view_->Show(*game_, MapName());
    DrawBoard();
}

bool MatchScene::PlayTick() {
    // Kept from before the update, to notice below whether the frame has moved on.
    const int number = frame_ ? frame_->Number() : -1;
    // A recording has its own rounds. This is not called by an event handler, since a round that cannot begin
    // has to end the match.
    if (game_ && !options_.Replay) driver_.Update(*game_);
    runs_.Update(Tick);
    // The game is missing when it was destroyed or never started. The last warning from the log
    // then serves as the reason.
    if (!game_) {
        Stop(lastWarning_);
        return false;
    }
    frame_ = static_cast<const Frame*>(game_->VerifiedFrame());
    const _globals_& match = frame_->Global();
    // A round that never finishes would keep the match going forever, so it is cut off here. The
    // message gives the limit in minutes.
    if (match.State == EGameplayState::InProgress && match.ProgressTime >= MatchDriver::LongestRound) {
        Stop(TextOf("play_endless", MatchDriver::LongestRound / 60));
        return false;
    }
    if (!terminal_.HasBoard() && match.State == EGameplayState::InProgress &&
        frame_->Number() % TicksBetweenLeaders == 0)
        terminal_.Print(Clock() + " " + TextOf("play_ahead", Leaders()));
    // The driver is not updated during a replay, so the end shows in another way: if the frame
    // number is 900 both before and after the update, the recording has no more ticks.
    const bool hasRecordingEnded = options_.Replay && frame_->Number() == number;
    if (!driver_.IsOver() && !hasRecordingEnded) return true;

    // The board goes first, so that the ranking is not printed while it is still up.
    terminal_.SetBoard({});
    ShowRanking();
    if (!options_.Replay) {
        SaveReplay(options_.Recording, run_->Recording());
        terminal_.Print(TextOf("play_recorded", options_.Recording));
    }
    Stop({});
    return false;
}

// An empty reason stands for a match played to its end. With a window, `end_` then waits until
// `ShowWinners` has run out; in all other cases it is called at once.
void MatchScene::Stop(std::string_view reason) {
    isOver_ = true;
    terminal_.SetBoard({});
    if (!reason.empty()) terminal_.Print(std::string(reason));
    if (view_ && reason.empty())
        cheering_ = CheeringSeconds;
    else
        end_(reason.empty());
}

void MatchScene::ShowWinners() {
    // Only `Stop` sets the time, and only with a window, so `view_` is not null past this line.
    // Once the time has run out, this also keeps `end_` from being called again.
    if (cheering_ <= 0) return;
    if (game_) view_->Show(*game_, MapName());
    cheering_ -= Engine::Application::Current().Loop().FrameSeconds();
    if (cheering_ <= 0) end_(true);
}

void MatchScene::Listen() {
    // The handlers use members through `this`. `subscriptions_` is the last member of the class
    // and is therefore destroyed before the others.
    const auto on = [this](auto& event, auto hear) { subscriptions_.push_back(event.Subscribe(hear)); };
    subscriptions_.push_back(
        Engine::Application::Current().Log().Listen([this](Engine::LogLevel level, const std::string& text) {
            if (level != Engine::LogLevel::Information) lastWarning_ = text;
        }));
    on(runs_.Callbacks().GameStarted, [this](Lockstep::Game& game) {
        ::Fight::FightStatus::Instance().Game = game_ = &game;
        // Set here as well as in `PlayTick`, because handlers such as the one for input read
        // `frame_` before the first tick is done.
        frame_ = static_cast<const Frame*>(game_->VerifiedFrame());
        driver_.Join(*game_);
    });
    on(runs_.Callbacks().GameDestroyed,
       [this](Lockstep::Game&) { ::Fight::FightStatus::Instance().Game = game_ = nullptr; });
    on(runs_.Callbacks().PollInput,
       [this](Lockstep::InputPoll& poll) { poll.Set(player_.Play(*frame_, poll.Player)); });
    on(runs_.Events().Of<EventStateChange>(), [this](auto& event) { OnStateChange(event.state); });
    on(runs_.Events().Of<EventDieEvent>(), [this](auto& event) {
        // Falls after the finish do not count.
        if (RoleRules::IsActive(event.role)) Tell(fell_, "play_fell", event.role.UUID);
    });
    on(runs_.Events().Of<EventPlayerSuccess>(),
       [this](auto& event) { Tell(passed_, "play_passed", event.UUID); });
    on(runs_.Events().Of<EventTeamScoreChange>(), [this](auto& event) {
        // With a board, the scores appear in its line of leaders instead. Team ids count from 0,
        // so team 0 is shown as 1.
        if (!terminal_.HasBoard())
            terminal_.Print(Clock() + " " + TextOf("play_team_score", event.TeamId + 1, event.Score));
    });
}

void MatchScene::OnStateChange(EGameplayState state) {
    const RuntimeConfig& config = frame_->RuntimeConfig();
    // Waiting opens a round, so the lists of the previous one are emptied. Names are overwritten
    // but not cleared, and where an id is in both sources, the player data wins over the config.
    if (state == EGameplayState::Waiting) {
        fell_.clear();
        passed_.clear();
        for (const RuntimePlayer& bot : config.AIPlayers) names_[bot.UserID] = bot.Nickname.value_or("");
        for (int number = 0; number < Lockstep::MaxPlayers; ++number)
            if (const RuntimePlayer* const player = frame_->GetPlayerData(number))
                names_[player->UserID] = player->Nickname.value_or("");
        terminal_.Print(Title());
    }
    if (!terminal_.HasBoard()) terminal_.Print(Clock() + " " + TextOf(KeyOf(state)));
    if (state != EGameplayState::Finished) return;
    std::vector<std::string> names;
    for (const int user : frame_->Global().GetPassPlayer(*frame_)) names.push_back(NameOf(user));
    terminal_.Print(Clock() + " " + TextOf("play_round_end", names.size(), ListOf(names)));
}

// Names are compared, not ids, so a runner who falls again moves to the front instead of appearing
// twice: with A, B in the list, a fall of B gives B, A.
void MatchScene::Tell(std::vector<std::string>& list, std::string_view key, int user) {
    const std::string name = NameOf(user);
    // The latest name comes first, since the list may be wider than the terminal.
    std::erase(list, name);
    list.insert(list.begin(), name);
    if (!terminal_.HasBoard()) terminal_.Print(Clock() + " " + TextOf(key, name));
}

void MatchScene::DrawBoard() {
    // In real time, a few pictures pass before the first tick.
    if (!terminal_.HasBoard() || !frame_) return;
    terminal_.SetBoard({Title() + " " + TextOf(KeyOf(frame_->Global().State)) + " " + Clock(),
                        TextOf("play_ahead", Leaders()), TextOf("play_board_fell", ListOf(fell_)),
                        TextOf("play_board_passed", ListOf(passed_))});
}

void MatchScene::ShowRanking() {
    terminal_.Print(TextOf("play_ranking"));
    int rank = 0;
    for (const int user : MatchDriver::Ranking(*frame_))
        terminal_.Print(TextOf("play_rank", ++rank, NameOf(user)));
}

std::string MatchScene::MapName() const {
    // A map that is not found gives an empty path. The name serves both as part of a text key and
    // as the course that the window loads.
    const Lockstep::AssetBase* const map = assets_.Find(frame_->RuntimeConfig().Map.Id);
    return Varnis::IO::Resource::GetFileName(map ? map->Path : "");
}

std::string MatchScene::Title() const {
    const RuntimeConfig& config = frame_->RuntimeConfig();
    const std::string name = MapName();
    // Maps that developers add have no texts.
    const std::string key = "play_" + name;
    return TextOf("play_round", config.RoundCount + 1, TextOf(KeyOf(config.LevelType)),
                  texts_->ContainsKey(key) ? TextOf(key) : name);
}

std::string MatchScene::Clock() const {
    const auto& fight = frame_->fight();
    // The clock stops at the end of a round.
    const bool isOver = fight.State == EGameplayState::Finished;
    const int seconds = (isOver ? frame_->Global().ProgressTime : fight.StateTime).ToInt();
    // 65 seconds become "1:05".
    return Varnis::Format("{0}:{1:00}", seconds / 60, seconds % 60);
}

std::string MatchScene::Leaders() const {
    const LevelType level = frame_->RuntimeConfig().LevelType;
    std::vector<std::string> leaders;
    if (level == LevelType::Oppose) {
        const auto scores = frame_->Heap().Resolve(frame_->fight().teamScores);
        // The scores are copied, so that sorting does not reorder the data of the frame itself.
        std::vector<TeamScoreData> teams(scores.begin(), scores.end());
        std::ranges::stable_sort(teams, std::greater(), &TeamScoreData::score);
        for (const TeamScoreData& team : teams)
            leaders.push_back(TextOf("play_team_score", team.index + 1, team.score));
        return ListOf(leaders);
    }
    std::vector<const Role*> roles;
    for (const auto [entity, role] : frame_->Walk<Role>())
        if (RoleRules::IsActive(*role)) roles.push_back(role);
    // The lowest rank comes first, and equal ranks keep the order of the walk.
    std::ranges::stable_sort(roles, {}, [](const Role* role) { return role->task.rank; });
    for (const Role* const role : roles)
        leaders.push_back(NameOf(role->UUID) +
                          (level == LevelType::Integral ? " " + std::to_string(role->task.score) : ""));
    return ListOf(leaders);
}

std::string MatchScene::ListOf(const std::vector<std::string>& names) const {
    std::string list;
    // Longer lists nest the text: A, B, C becomes the text of (the text of A and B) and C. A
    // single name stays as it is, and no names give an empty string.
    for (const std::string& name : names) list = list.empty() ? name : TextOf("play_list", list, name);
    return list;
}

std::string MatchScene::NameOf(int user) const {
    // A user without a known name appears as the number of his id.
    const auto name = names_.find(user);
    return name == names_.end() ? std::to_string(user) : name->second;
}

}  // namespace Play
