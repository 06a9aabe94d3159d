#include <map>

#include "app/battle/session/DigitId.h"
#include "gate/server/Flags.h"
#include "gate/server/Quests.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/game/Thumbs.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::Info::ConditonType;
using Simulation::MatchDataNoticeType;
using Row = Kavra::Data::Table::Data::QuenTask;

// A player who runs, jumps and pulls others through all rounds, and counts of what the battle itself reports.
class WholeMatchTest : public BattleEvening {
protected:
    WholeMatchTest() : BattleEvening("") {
        home.GiveRole("Ann");
        WithAnn([](Player& ann) {
            constexpr std::int32_t pull = 14;
            Gate::Server::Flags::Set(ann, Kavra::Data::GameDataManager::GetSkillFlagKey(pull), 1);
        });
        LogIn("Ann");
        Lockstep::ViewEvents& events = Fight::BattleRuns::Instance().Runners().Events();
        heard_.push_back(events.Of<Simulation::EventMatchDataNotice>().Subscribe(
            [this](const Simulation::EventMatchDataNotice& notice) {
                if (notice.UUID == OwnDigitId()) round_[notice.type] += notice.value;
            }));
        const auto end = [this](const auto& event) {
            if (event.UUID != OwnDigitId()) return;
            ++rounds_;
            metres_ += event.walkDistance.ToInt();
            for (const auto& [type, count] : std::exchange(round_, {})) done_[type] += count;
        };
        heard_.push_back(events.Of<Simulation::EventPlayerSuccess>().Subscribe(end));
        heard_.push_back(events.Of<Simulation::EventPlayerFail>().Subscribe(end));
    }

    void WithAnn(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    void PassAndRun() {
        thumbs_.Steer();
        home.Server().Advance(Varnis::TimeSpan::FromMilliseconds(kStep.count()));
    }

    // How far a task should be by now. Null for tasks that no race moves.
    std::optional<std::int64_t> Expected(const Player& ann, const Row& row) {
        const std::int32_t value = row.Value->Count() == 0 ? 0 : (*row.Value)[0];
        switch (static_cast<ConditonType>((*row.Condition)[0])) {
            case ConditonType::GameJump:
                return done_[MatchDataNoticeType::Jump];
            case ConditonType::GameInterfere:
                return done_[MatchDataNoticeType::Shove];
            case ConditonType::ForwardDistance:
                return metres_;
            case ConditonType::GameRaceCompete:
                return rounds_ >= std::max(value, 1);
            case ConditonType::Flag:
                if (ann.Lobby().Tables().TryGetFlag(value)->FlagKey != "fCount_rebirths") return {};
                return done_[MatchDataNoticeType::Rebirth];
            case ConditonType::RankingRaceJoin:
                return 1;
            case ConditonType::MultiRaceJoin:
                return 0;
            // The server counts these by itself.
            case ConditonType::RaceChampion:
            case ConditonType::No1:
            case ConditonType::TimingRaceJoin:
            case ConditonType::AchievePoint:
            case ConditonType::DaiylLogin:
            case ConditonType::DoGacha:
            case ConditonType::FriendLike:
            case ConditonType::AvatarOwn:
            case ConditonType::FriendOwn:
            case ConditonType::ReachLevel:
            case ConditonType::TotalLiked:
            case ConditonType::TotalLargestSegment:
                return {};
            default:
                ADD_FAILURE() << "nobody counts what task " << row.Id << " asks for";
                return {};
        }
    }

    Thumbs thumbs_{*player};
    std::map<MatchDataNoticeType, int> round_, done_;  // of the round that goes on, and of those before
    int rounds_ = 0, metres_ = 0;
    std::vector<Varnis::Subscription> heard_;
};

TEST_F(WholeMatchTest, CountsAlikeInAllTasks) {
    WithAnn([](Player& ann) {
        // Begins all tasks, also those of later levels and days.
        const auto ids = ann.Lobby().Tables().TaskTemplate.Keys();
        Gate::Server::Quests::Begin(ann, std::vector<std::int32_t>(ids.begin(), ids.end()));
    });
    thumbs_.Hops = true;
    LookForMatch();
    const auto& maps = *Data().GameMatchRoom->FixedMap;
    MakeSmall(std::vector<std::int32_t>(maps.begin(), maps.end()));
    while (exits == 0) {
        int steps = 0;
        PassUntil([&] {
            PassAndRun();
            return ++steps == 40 || exits > 0;
        });
    }
    EXPECT_GT(done_[MatchDataNoticeType::Jump], 0);
    EXPECT_GT(metres_, 20);

    // The last report may still be on its way, and the jumps come behind it.
    constexpr std::int32_t jumpForEver = 1103;
    Until([&] {
        bool isHeard = false;
        WithAnn([&](Player& ann) {
            isHeard = (*Gate::Server::Quests::Find(ann, jumpForEver)->process)[0] ==
                      done_[MatchDataNoticeType::Jump];
        });
        return isHeard;
    });
    WithAnn([&](Player& ann) {
        for (const auto& [id, row] : ann.Lobby().Tables().TaskTemplate)
            if (const auto expected = Expected(ann, *row))
                EXPECT_EQ((*Gate::Server::Quests::Find(ann, id)->process)[0],
                          std::min<std::int64_t>(*expected, (*row->Value2)[0]))
                    << "task " << id;
    });
}

}  // namespace
}  // namespace Quen
