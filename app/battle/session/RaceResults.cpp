#include "app/battle/session/RaceResults.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/BattleModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/RaceModule.h"
#include "client/rounds/Rounds.h"
#include "protocol/data/TaskEnums.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Quen {

using Fight::FightBase;

namespace {

// Asks the frame, not the course: after a return to the match, a result may come before the course is loaded.
int RankOf(int userId) {
    const Simulation::Frame* const frame = FightBase::VerifiedFrame();
    return frame != nullptr ? frame->Global().GetPlayerRank(*frame, userId) : 0;
}

int PlaceOf(int rank, bool isPassed) {
    return Kavra::Rounds::PlaceOf(MatchManager::Instance().RuntimeConfig(), rank, isPassed);
}

}  // namespace

void RaceResults::OnMatchDataNotice(const Simulation::EventMatchDataNotice& notice) {
    if (notice.UUID != OwnDigitId()) return;
    switch (notice.type) {
        case Simulation::MatchDataNoticeType::Jump:
            ++statistics_.JumpCount;
            break;
        case Simulation::MatchDataNoticeType::Rush:
            ++statistics_.SwoopCount;
            break;
        case Simulation::MatchDataNoticeType::Hit:
            ++statistics_.SpeedDown;
            break;
        case Simulation::MatchDataNoticeType::Rebirth:
            ++statistics_.SpeedReborn;
            break;
        case Simulation::MatchDataNoticeType::TeamScore:
            statistics_.TeamRaceScore += notice.value;
            break;
        case Simulation::MatchDataNoticeType::Shove:
            ++statistics_.ShoveCount;
            break;
    }
}

void RaceResults::OnMultiResult(Lockstep::Fixed walkDistance, bool isPassed) {
    statistics_.ForwardDistance += walkDistance.ToInt();
    rank = PlaceOf(RankOf(OwnDigitId()), isPassed);
    isSuccess = isPassed;
    GameManager& shows = GameManager::Instance();
    shows.ShowRoundResult(isPassed);
    AddReport(shows.CurGroundCount(), isPassed,
              isPassed && rank <= MatchManager::Instance().RuntimeConfig().MaxPassCount);
    SendReports();
}

void RaceResults::OnGameStarted(const Simulation::Frame& frame) {
    const int own = OwnDigitId(), played = frame.AnnouncedRound();
    while (nextRound_ < played) {
        const std::vector<int> passed = frame.Global().GetPassPlayer(frame, nextRound_);
        if (std::ranges::find(passed, own) == passed.end()) {
            // A player who is out gets no more results.
            isSuccess = false;
            return;
        }
        rank = static_cast<int>(passed.size());
        AddReport(nextRound_, true, true);
    }
    SendReports();
    if (nextRound_ == played && played == frame.RuntimeConfig().RoundCount &&
        frame.Global().GetPlayerRank(frame, own) > 0)
        OnMultiResult(Lockstep::Fixed(), frame.Global().IsPassCurGround(frame, own));
}

void RaceResults::RefreshChampion() {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    GameManager& shows = GameManager::Instance();
    if (!room || !room->FixedMap || room->FixedMap->Count() != shows.CurGroundCount() + 1) return;
    for (const int id : GetPassPlayer())
        if (RankOf(id) == 1) shows.ChampionRuntimePlayer = FindMember(*room, id);
    // Without a run, as after a cut at the very end, those who are known stay.
    const Simulation::Frame* const frame = FightBase::VerifiedFrame();
    if (frame == nullptr || !room->GameMembers) return;
    shows.RunnersUp = {};
    for (const auto& member : *room->GameMembers) {
        const int id = ToDigitId(member->Role->digitID).value_or(0);
        const bool isPassed = frame->Global().IsPassCurGround(*frame, id);
        if (!isPassed && !frame->Global().CanJoinCurGround(*frame, id)) continue;  // out in an earlier round
        const int place = isPassed ? RankOf(id) : PlaceOf(RankOf(id), false);
        if (place == 2 || place == 3) shows.RunnersUp.at(static_cast<std::size_t>(place - 2)) = member;
    }
}

void RaceResults::AddReport(int round, bool isPassed, bool isWin) {
    nextRound_ = round + 1;
    GameManager::Instance().CompletedRound = round + (isPassed ? 1 : 0);
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    const auto result = Varnis::MakeRef<Kavra::Data::Proto::SeasonRaceItem>();
    result->isWin = isWin;
    result->isChampion = isWin && rank == 1 && round + 1 == room->FixedMap->Count();
    result->mileage = statistics_.ForwardDistance;
    result->rank = rank;
    result->mapId = (*room->FixedMap)[round];
    result->recordTime = FightBase::FightStateTime().ToInt();
    reports_.push_back({result, std::exchange(statistics_, {}), isPassed, std::exchange(isNewRace_, false)});
}

void RaceResults::ForgetReports() {
    reports_.clear();
    statistics_ = {};
    nextRound_ = 0;
    sending_.End();
}

void RaceResults::SendReports() {
    // An earlier call may wait for ever on a lost connection. If a report arrives twice, the server counts it
    // once.
    sending_.End();
    static_cast<void>(SendInTurn());
}

// Static, so that somebody hears of a failure also when nobody waits for the report any more.
Varnis::Task<bool> RaceResults::Send(Report report) {
    const Statistics& done = report.Done;
    const auto races = GameGlobal::RaceModule();
    try {
        co_await races->GameAccounts(report.Result, races->GameMode, done.SpeedDown, done.SpeedReborn,
                                     report.Result->rank, done.ShoveCount, report.IsPassed ? 1 : 0,
                                     done.SwoopCount, done.TeamRaceScore, report.IsNewRace);
        co_return true;
    } catch (const std::exception& error) {
        Log().Warn(std::string("a result waits for the game server: ") + error.what());
        co_return false;
    }
}

Varnis::Task<> RaceResults::SendInTurn() {
    while (!reports_.empty()) {
        if (!co_await sending_.Wait(Send(reports_.front()))) co_return;
        // Jumps are sent on their own, since the report has no field for them.
        if (const int jumps = reports_.front().Done.JumpCount; jumps > 0)
            GameGlobal::Client()->BattleModule->B2S_BattleTaskInfoRequest(
                static_cast<int>(Kavra::Data::Info::ConditonType::GameJump),
                Varnis::MakeRef<Varnis::ArrayList<std::int32_t>>(std::initializer_list<std::int32_t>{jumps}));
        reports_.pop_front();
    }
}

// ---- Who has passed

std::vector<int> RaceResults::GetPassPlayer() const {
    return Fight::FightModel::Instance().GetPassPlayerId(MatchManager::Instance().RuntimeConfig().RoundCount);
}

bool RaceResults::IsSuccess(int playId) const {
    const std::vector<int> passed = GetPassPlayer();
    return std::ranges::find(passed, playId) != passed.end();
}

int RaceResults::GetIntegralScore() const {
    const auto* const controller = FightBase::FightCtrl();
    const Simulation::Role* const role = controller != nullptr ? controller->LocalRole() : nullptr;
    return role != nullptr ? role->task.score : 0;
}

}  // namespace Quen
