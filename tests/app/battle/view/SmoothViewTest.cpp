/*
 * Runs whole races of several clients in one process and measures what the first racer sees. In
 * each millisecond a Race moves the relay, the connections and the other racers; the test decides
 * when the first one gets a picture, which updates his game and then draws it. Steps compares the
 * drawn places with the ways in his predicted frames. Nothing can be drawn or measured before his
 * game has started, so the tests wait for IsRacing.
 */
#include <array>
#include <gtest/gtest.h>

#include "app/battle/view/FightEffect.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchDriver.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "tests/app/battle/view/CourseScene.h"
#include "tests/platform/lockstep/SimulatedWay.h"

namespace Fight {
namespace {

using namespace Simulation;
using Engine::Vector3;
using Lockstep::EntityRef;
using Lockstep::Testing::Milliseconds;
using Lockstep::Testing::WayQuality;

constexpr WayQuality Faultless{};
constexpr WayQuality Bad{Milliseconds(150), Milliseconds(50), 2};
constexpr int Bots = 5;

Vector3 PlaceOf(const Lockstep::FrameBase& frame, EntityRef entity) {
    return ToVector(frame.Get<Lockstep::Transform3D>(entity).Position);
}

// One of the racers, with a client of his own.
class Racer {
public:
    // Each connection gets a seed from the racer's number, so the racers have different but
    // repeatable disturbances. The callbacks below capture this object, so it must stay where it
    // was made.
    Racer(Lockstep::Runners& runs, const Lockstep::AssetDatabase& assets, Lockstep::Relay& room, int number,
          int people, WayQuality quality)
        : runs_(runs),
          assets_(assets),
          number_(number),
          people_(people),
          way_(std::make_shared<Lockstep::Testing::SimulatedWay>(room.Connect(), quality,
                                                                 static_cast<unsigned>(number + 1))) {
        started_ = runs.Callbacks().GameStarted.Subscribe([this](Lockstep::Game& game) {
            Game = &game;
            driver_.Join(game);
        });
        // The driver is brought up to date before the input is given. Input comes from the
        // predicted frame, unless the test holds one in its place.
        polled_ = runs.Callbacks().PollInput.Subscribe([this](Lockstep::InputPoll& poll) {
            driver_.Update(*Game);
            const auto& frame = static_cast<const Frame&>(*Game->PredictedFrame());
            poll.Set(Held ? *Held : player_.Play(frame, poll.Player));
        });
        Lockstep::StartParameters parameters;
        parameters.RuntimeConfig = std::make_shared<RuntimeConfig>(Config());
        parameters.GameMode = Lockstep::RunMode::Multiplayer;
        parameters.NetworkClient = way_;
        runs.Start("racer " + std::to_string(number), std::move(parameters));
    }
    // The empty update after the shutdown lets the runners finish with the game while the driver
    // and the connection still exist. The first racer borrows runners that the next race uses
    // again, so nothing of his may stay in them.
    ~Racer() {
        runs_.ShutdownAll();
        runs_.Update({});
    }

    // The connection and the game are moved apart, so the length of a picture does not change how
    // messages travel.
    void Pass() { way_->Step(); }
    void Update(int milliseconds) { runs_.Update(Milliseconds(milliseconds)); }

    Lockstep::Game* Game = nullptr;
    std::optional<Input> Held;  // what the racer does instead of racing

private:
    // Each racer makes this for himself, and all must come to the same result. So it depends on
    // how many people there are, but not on the racer's own number; with 3 people it counts 8
    // players.
    RuntimeConfig Config() const {
        RuntimeConfig config;
        config.Seed = 3;
        SetMap(config, assets_, *FindBattleAsset(assets_, "Map/MillRace/MillRace"));
        config.LevelType = LevelType::Speed;
        config.MaxTime = 120;
        config.GameMode = GameMode::CommonMatch;
        config.isNormal = true;
        config.WaitingTime = config.StartTime = 1;
        config.PlayerCount = static_cast<std::uint8_t>(people_ + Bots);
        config.MaxPassCount = 2;
        for (int i = 0; i < Bots; ++i)
            config.AIPlayers.push_back(MakePlayer(assets_, EPlayerType::AI, 100 + i, ""));
        return config;
    }

    Lockstep::Runners& runs_;
    const Lockstep::AssetDatabase& assets_;
    const int number_;
    const int people_;
    const std::shared_ptr<Lockstep::Testing::SimulatedWay> way_;
    CoursePlayer player_;
    // Only round 0 has a configuration, so the match consists of one race.
    MatchDriver driver_{[this](int round) { return round == 0 ? std::optional(Config()) : std::nullopt; },
                        [this](int) {
                            // People get the numbers from 1 on, while the bots start at 100, so
                            // they do not meet.
                            RuntimePlayer player = MakePlayer(assets_, EPlayerType::Player, number_ + 1, "");
                            player.skill = {.type = SkillType::Hit, .maxCD = 3};
                            return player;
                        }};
    Varnis::Subscription started_, polled_;
};

// A race of several people in one room, a millisecond at a time.
class Race {
public:
    Race(BattleRuns& battle, int people, WayQuality quality)
        : Own(battle.Runners(), battle.Assets(), room_, 0, people, quality) {
        // The first racer runs on the runners of the battle, and every other one gets his own.
        // They are kept in a list declared before the racers, and so outlive them.
        for (int i = 1; i < people; ++i) {
            runs_.push_back(std::make_unique<Lockstep::Runners>(definition_, battle.Assets(),
                                                                [](auto, std::string_view) {}));
            others_.push_back(
                std::make_unique<Racer>(*runs_.back(), battle.Assets(), room_, i, people, quality));
        }
    }
    // The relay comes first, so what it sends can move on in the same millisecond. The first racer
    // only gets his connection moved here; his game waits for Picture, while the others update
    // every 16 ms.
    void Pass() {
        room_.Update(Milliseconds(1));
        Own.Pass();
        for (const auto& other : others_) {
            other->Pass();
            if (now_ % 16 == 0) other->Update(16);
        }
        ++now_;
    }

private:
    const RulesDefinition definition_{"."};
    Lockstep::Relay room_;
    std::vector<std::unique_ptr<Lockstep::Runners>> runs_;
    std::vector<std::unique_ptr<Racer>> others_;
    int now_ = 0;

public:
    // Declared last because its constructor already connects to the room, which must exist by
    // then. It is also the first to be destroyed.
    Racer Own;
};

// What the first racer sees.
class SmoothViewTest : public testing::Test {
protected:
    // Times are in milliseconds.
    void Picture(Racer& own, int time) {
        // The game moves before the scene is drawn, so the picture shows the newest prediction.
        // The scene is begun with the first picture after the start, once for each game.
        own.Update(time);
        if (!own.Game) return;
        if (FightBase::Game() != own.Game) scene.Begin("MillRace", {}, *own.Game);
        scene.views->Update(static_cast<float>(time) / 1000);
        scene.application.Loop().Step(Milliseconds(time));
    }
    static bool IsRacing(const Racer& own) {
        return own.Game && FrameOf(own).Global().State == EGameplayState::InProgress;
    }
    static const Simulation::Frame& FrameOf(const Racer& own) {
        return static_cast<const Simulation::Frame&>(*own.Game->PredictedFrame());
    }

    bool IsPlaying(const std::string& effect) {
        return std::ranges::any_of(scene.application.Scenes().FindComponents<FightEffect>(),
                                   [&](const Engine::Component* one) {
                                       const auto& known = static_cast<const FightEffect&>(*one);
                                       return known.IsPlaying() && known.GetName().starts_with(effect);
                                   });
    }

    CourseScene scene;
};

// How far each runner gets from tick to tick, and from one picture to the next.
class Steps {
public:
    explicit Steps(Lockstep::Game& game) {
        passing_ = game.Passing.Subscribe([this](const Lockstep::FrameBase& frame, int newest) {
            // Keeps the places one tick before the newest: when the newest is 20, only frame 19
            // counts. Look needs them to tell the way of the last tick when several have passed
            // since the last picture.
            if (frame.Number() != newest - 1) return;
            for (const auto [entity, role] : frame.Walk<Role>())
                runners_[entity].Before = PlaceOf(frame, entity);
        });
    }
    void Look(const Simulation::Frame& frame, const EntityViewUpdater& views, int milliseconds) {
        for (const auto [entity, role] : frame.Walk<Role>()) {
            const auto view = views.GetView(entity);
            if (!view) continue;
            // A runner met for the first time gets an empty entry whose WasHere is false, so his
            // first picture is not judged.
            Runner& runner = runners_[entity];
            const Vector3 seen = view->Object().Transform().Position(), place = PlaceOf(frame, entity);
            // When more than one tick has passed, the way up to the last but one is added first.
            // From tick 10 to 12, this adds 10 to 11, and the next condition adds 11 to 12.
            if (runner.Tick + 1 < frame.Number())
                runner.AddWay(Vector3::Distance(runner.Place, runner.Before));
            // The place can also change within the same tick, when a prediction is corrected. This
            // too counts as a way he may be seen to go.
            if (runner.Tick != frame.Number() || place != runner.Place)
                runner.AddWay(Vector3::Distance(runner.Before, place));
            // The longest of the last ways, times the ticks that fit into this picture at 30 a
            // second. With 0.3 metres a tick and 16 ms, he may move 0.144 metres.
            const float even =
                *std::ranges::max_element(runner.Ways) * static_cast<float>(milliseconds) * 30 / 1000;
            const bool isHere = RoleRules::Is(*role, RoleRules::IsEnable);
            // A runner who is taken off or put back may leap, so he must be there in both
            // pictures.
            if (isHere && runner.WasHere)
                TooFar = std::max(TooFar, Vector3::Distance(seen, runner.Seen) - even);
            runner.Seen = seen;
            runner.Place = place;
            runner.Tick = frame.Number();
            runner.WasHere = isHere;
        }
    }

    float TooFar = 0;  // metres beyond an even movement, in one picture

private:
    struct Runner {
        Vector3 Seen;
        Vector3 Before;  // a tick before the newest one
        Vector3 Place;
        std::array<float, 3> Ways{};  // of the last ticks
        int Tick = 0;
        bool WasHere = false;

        void AddWay(float way) {
            // Brings the oldest way to the front, where it is overwritten: {a, b, c} becomes {c,
            // a, b} and then {way, a, b}.
            std::ranges::rotate(Ways, Ways.end() - 1);
            Ways[0] = way;
        }
    };

    std::map<EntityRef, Runner> runners_;
    Varnis::Subscription passing_;
};

TEST_F(SmoothViewTest, NobodyLeaps) {
    struct {
        int People;
        WayQuality Quality;
        std::vector<int> FrameTimes;
        float Most;  // in metres, more than an even movement
    } const cases[] = {
        {1, Faultless, {16, 17, 17}, 0.01f}, {1, Faultless, {11, 11, 11, 11, 12}, 0.01f},
        {1, Faultless, {7}, 0.01f},          {1, Faultless, {9, 30, 12, 7, 48, 16}, 0.01f},
        {3, Bad, {16, 17, 17}, 0.2f},  // nobody knows what the others do for 13 ticks
    };
    for (const auto& [people, quality, frameTimes, most] : cases) {
        Race race(scene.runs, people, quality);
        std::optional<Steps> steps;
        int frames = 0;
        for (int now = 0, next = frameTimes[0]; now < 20'000; ++now) {
            race.Pass();
            if (now < next) continue;
            // The count goes up between these two lines, so the picture gets the time that has
            // passed, and the next one is set by the time after it. With {9, 30, ...}, pictures
            // come at 9 and at 39.
            const int time = frameTimes[frames++ % frameTimes.size()];
            next += frameTimes[frames % frameTimes.size()];
            Picture(race.Own, time);
            if (!IsRacing(race.Own)) continue;
            // Built in place and only now, because it subscribes to a game that did not exist
            // earlier.
            if (!steps) steps.emplace(*race.Own.Game);
            steps->Look(FrameOf(race.Own), *scene.views, time);
        }
        // Without this, a race that never began would pass for an even one.
        ASSERT_TRUE(steps);
        EXPECT_LE(steps->TooFar, most) << people << " people, frames of " << frameTimes[0] << " ms";
        // The views let go of the game before the race, which owns it, ends with this turn of the
        // loop.
        scene.End();
    }
}

TEST_F(SmoothViewTest, APressShowsAtOnceOnAnyWay) {
    for (const WayQuality& quality : {Faultless, Bad}) {
        Race race(scene.runs, 2, quality);
        // An empty input keeps him standing, so the height measured later is that of the ground.
        race.Own.Held.emplace();
        int now = 0;
        const auto pass = [&](int milliseconds) {
            for (const int end = now + milliseconds; now < end; ++now) {
                race.Pass();
                if (now % 16 == 0) Picture(race.Own, 16);
            }
        };
        while (!IsRacing(race.Own) && now < 20'000) pass(100);
        pass(1000);
        ASSERT_TRUE(IsRacing(race.Own));
        const auto height = [&] {
            for (const auto [entity, role] : FrameOf(race.Own).Walk<Role>())
                if (role->PlayerRef == race.Own.Game->LocalPlayers()[0])
                    return scene.views->GetView(entity)->Object().Transform().Position().Y;
            return 0.0f;
        };
        const float ground = height();
        const int pressed = now;
        race.Own.Held->Jump = Lockstep::ButtonState(true);
        while (height() < ground + 0.01f && now < pressed + 1000) pass(1);
        // The limit is the same on both connections, so the jump has to be shown before the others
        // could confirm it. Up to 16 ms of it go by until the next picture.
        EXPECT_LE(now - pressed, 100);

        // Then he dashes, which is seen once.
        race.Own.Held.emplace();
        // Gives him time to come down from the jump before he dashes.
        pass(2000);
        int dashes = 0, firstSeen = 0;
        bool wasDashing = false;
        const int used = now;
        race.Own.Held->Skill = Lockstep::ButtonState(true);
        while (now < used + 2000) {
            // Any 16 milliseconds in a row contain exactly one picture, so no change is passed
            // over.
            pass(16);
            const bool isDashing = IsPlaying("SkillHit");
            // Counts only the change from unseen to seen. The button stays pressed for the whole
            // two seconds, and an effect that broke off and began again would be counted twice.
            if (isDashing && !wasDashing && ++dashes == 1) firstSeen = now;
            wasDashing = isDashing;
        }
        EXPECT_EQ(dashes, 1);
        EXPECT_LE(firstSeen - used, 100);
        EXPECT_FALSE(wasDashing);
        scene.End();
    }
}

}  // namespace
}  // namespace Fight
