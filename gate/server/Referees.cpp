#include "gate/server/Referees.h"

#include <mutex>
#include <utility>
#include <vector>

#include "client/rounds/Rounds.h"
#include "framework/rooms/wire/Snapshots.h"
#include "gate/server/Courses.h"
#include "gate/server/LogFailure.h"
#include "platform/lockstep/run/Game.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/obstacles/RulesDefinition.h"

using namespace Varnis;
namespace Rounds = Kavra::Rounds;
using Lockstep::BitStream;
using Simulation::RuntimeConfig;
using Simulation::RuntimePlayer;

namespace Gate::Server {

namespace {

class MatchReferee final : public Rooms::Referee, public std::enable_shared_from_this<MatchReferee> {
public:
    using Thread = Concurrent::ThreadExecutor;
    using Snapshot = Lockstep::Relay::Snapshot;

    MatchReferee(Thread thread, std::shared_future<Courses::Known> courses,
                 const Kavra::Data::GameDataManager& tables, const Referees::Match& match,
                 Referees::Hear hear)
        : thread_(std::move(thread)),
          courses_(std::move(courses)),
          hear_(std::move(hear)),
          room_(match.Room) {
        const Lockstep::AssetDatabase& assets = courses_.get().Assets;
        for (RuntimeConfig round;
             Rounds::SetRound(round, tables, assets, *room_, static_cast<int>(rounds_.size()));)
            rounds_.push_back({round, Rounds::IsOpen(tables, *room_, round.RoundCount)});
        if (rounds_.empty()) throw InvalidOperationException("There is no course for a match.");
        rounds_[0].Config.AIPlayers = Rounds::MakeBots(assets, *room_);
        rounds_[0].Sides = Rounds::DealSides(rounds_[0].Config, *room_, nullptr);
        for (const auto& member : *room_->GameMembers) {
            if (member->IsAI) continue;
            RuntimePlayer runner = Rounds::MakeRunner(assets, *member);
            const auto skill = match.Skills.find(runner.UserID);
            if (skill == match.Skills.end()) continue;  // he has left the race
            runner.skill = skill->second;
            people_[std::to_string(runner.UserID)] = runner;
        }
        const RuntimeConfig& first = rounds_[0].Config;
        start_.Schema = definition_.Schema();
        start_.Data = assets.Digest;
        start_.PlayerCount = first.PlayerCount;
        start_.Config = RuntimeConfig::ToByteArray(first);
        BitStream stream;
        definition_.WriteAssets(stream, nullptr);
        start_.Assets = stream.ToBytes();

        events_.Of<Simulation::EventPlayerSuccess>().Add([this](const Simulation::EventPlayerSuccess& event) {
            Tell(event.UUID, true, event.walkDistance > 0);
        });
        events_.Of<Simulation::EventPlayerFail>().Add([this](const Simulation::EventPlayerFail& event) {
            Tell(event.UUID, false, event.walkDistance > 0);
        });
        game_ = std::make_unique<Lockstep::Game>(
            definition_, first, std::make_shared<Lockstep::AssetDatabase>(Lockstep::DatabaseKind::Dynamic),
            assets, start_.TicksPerSecond, 0, silence_);
        game_->Initialize();
    }

    const Lockstep::StartData& Start() const override { return start_; }
    int PeopleCount() const override { return static_cast<int>(people_.size()); }
    bool Knows(std::string_view player) const override { return people_.contains(player); }

    bool Correct(std::string_view player, Lockstep::PlayerData& data) override {
        const auto known = people_.find(player);
        if (known == people_.end()) return false;
        RuntimeConfig said;
        try {
            said = RuntimeConfig::FromByteArray(data.Config);
        } catch (const std::exception&) {
            return false;
        }
        const std::scoped_lock lock(lock_);
        if (said.RoundCount < 0 || said.RoundCount >= std::ssize(rounds_)) return false;
        Round round = rounds_[static_cast<std::size_t>(said.RoundCount)];
        if (said.RoundCount > newest_) {
            // Clients ask for the next round when the last one is over, and the referee knows that some
            // seconds earlier. A client can only be ahead of a referee who is behind by more than a second.
            // Otherwise it wants to skip rounds.
            if (told_ - computed_ < start_.TicksPerSecond) return false;
            round.Config.PlayerCount = said.PlayerCount;
            round.Config.AIPlayers = std::move(said.AIPlayers);
        }
        data.Config = RuntimeConfig::ToByteArray(round.Config);
        if (data.Data.empty()) return true;
        RuntimePlayer runner = known->second;
        // Without a side, he takes the place that the bots have left.
        runner.teamID = round.Sides[runner.UserID];
        data.Data = RuntimePlayer::ToByteArray(runner);
        return true;
    }

    void OnTick(const Lockstep::ConfirmedTick& tick) override {
        told_ = tick.Number;
        thread_.Execute([self = shared_from_this(), tick] { self->Compute(tick); });
    }

    // One snapshot serves all who come within a few seconds, so nobody can keep the referees busy by coming
    // again and again.
    std::shared_ptr<const Snapshot> FindSnapshot() override {
        constexpr int kSeconds = 15;
        const std::scoped_lock lock(lock_);
        if (snapshot_ && computed_ - snapshot_->Tick <= kSeconds * start_.TicksPerSecond) return snapshot_;
        if (!std::exchange(packs_, true)) thread_.Execute([self = shared_from_this()] { self->Pack(); });
        return nullptr;
    }

    std::optional<Rooms::FrameChecksum> TakeChecksum() override {
        const std::scoped_lock lock(lock_);
        return std::exchange(checksum_, std::nullopt);
    }

private:
    struct Round {
        RuntimeConfig Config;
        bool IsOpen = false;
        Rounds::Sides Sides = {};
    };

    const Simulation::Frame& Frame() const {
        return static_cast<const Simulation::Frame&>(*game_->VerifiedFrame());
    }

    void Compute(const Lockstep::ConfirmedTick& tick) {
        game_->Simulate(tick);
        game_->DeliverEvents(events_, false);
        const auto next = static_cast<std::size_t>(Frame().RuntimeConfig().RoundCount) + 1;
        const bool isDecided =
            Frame().Global().State == Simulation::EGameplayState::Finished || Frame().IsRoundOver();
        // Clients compute one in the same ticks.
        const bool hasChecksum = tick.Number % start_.TicksPerSecond == 0;
        const std::uint64_t checksum = hasChecksum ? Frame().Checksum() : 0;
        const std::scoped_lock lock(lock_);
        if (hasChecksum) checksum_ = {"the referee", tick.Number, checksum};
        computed_ = tick.Number;
        if (!isDecided || next >= rounds_.size()) return;
        Rounds::TakeThosePassed(rounds_[next].Config, Frame(), rounds_[next].IsOpen);
        rounds_[next].Sides = Rounds::DealSides(rounds_[next].Config, *room_, &Frame());
        newest_ = static_cast<int>(next);
    }

    void Pack() {
        std::vector<std::uint8_t> bytes;
        Frame().Snapshot(bytes);
        const auto packed =
            std::make_shared<Snapshot>(Snapshot{Frame().Number(), Rooms::PackSnapshot(bytes)});
        const std::scoped_lock lock(lock_);
        snapshot_ = packed;
        packs_ = false;
    }

    void Tell(std::int32_t player, bool isPassed, bool hasRun) {
        if (!people_.contains(std::to_string(player))) return;
        const RuntimeConfig& round = Frame().RuntimeConfig();
        const int rank = Rounds::PlaceOf(round, Frame().Global().GetPlayerRank(Frame(), player), isPassed);
        hear_(player, {round.RoundCount, rank, isPassed && rank <= round.MaxPassCount, hasRun});
    }

    Thread thread_;
    const std::shared_future<Courses::Known> courses_;
    const Referees::Hear hear_;
    const Ref<Kavra::Data::Info::GameMatchRoomData> room_;
    const Simulation::RulesDefinition definition_{"."};
    // The referee logs nothing, since the clients log the same.
    const Lockstep::LogSink silence_ = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::ViewEvents events_{silence_};
    Lockstep::StartData start_;
    std::map<std::string, RuntimePlayer, std::less<>> people_;
    std::unique_ptr<Lockstep::Game> game_;

    int told_ = 0;  // the last tick of the room; belongs to the room's thread

    std::mutex lock_;
    int computed_ = 0;  // the last tick that was computed
    std::vector<Round> rounds_;
    int newest_ = 0;  // the last round for which the players are known
    std::optional<Rooms::FrameChecksum> checksum_;
    std::shared_ptr<const Snapshot> snapshot_;
    bool packs_ = false;  // a new snapshot is on its way
};

}  // namespace

void Referees::Send(Match match, Hear hear, std::function<void(std::shared_ptr<Rooms::Referee>)> answer) {
    auto hearHere = [this, hear = std::move(hear)](std::int32_t player, const RoundPlayed& round) {
        lobby_.Post([hear, player, round] { hear(player, round); });
    };
    thread_.Execute([thread = thread_, courses = lobby_.Get<Courses>().All(), &tables = lobby_.Tables(),
                     match = std::move(match), hear = std::move(hearHere), answer = std::move(answer)] {
        std::shared_ptr<MatchReferee> referee;
        try {
            referee = std::make_shared<MatchReferee>(thread, courses, tables, match, hear);
        } catch (const std::exception&) {
            LogFailure(std::current_exception());
        }
        answer(referee);
    });
}

void Referees::AfterAll(std::function<void()> action) {
    thread_.Execute([this, action = std::move(action)] { lobby_.Post(action); });
}

}  // namespace Gate::Server
