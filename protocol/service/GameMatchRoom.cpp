/*
 * Fills a room for a match by steps that a timer sets off. Creation arms the first timer; each
 * step may add AI members, then widens the accepted ELO range, offers the room for merging or
 * gives up, and arms the next. One recursive lock guards the state, so methods can call each other
 * while they hold it, and steps release it before they run a callback. Raising timer_ makes a
 * timer that is already pending do nothing when it fires.
 */
#include "protocol/service/GameMatchRoom.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Random.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/team/GameTeamProto.h"

using namespace Varnis;

namespace Kavra::Data::Info {

namespace {

using Lock = std::scoped_lock<std::recursive_mutex>;

std::vector<Ref<GameMember>> ListOf(const HashMap<Text, Ref<GameMember>>& members) {
    std::vector<Ref<GameMember>> list;
    for (const auto& [uuid, member] : members) list.push_back(member);
    return list;
}

std::int32_t SecondsSince1970() {
    return static_cast<std::int32_t>(std::llrint((DateTime::UtcNow() - DateTime(1970, 1, 1)).TotalSeconds()));
}

// The part before the mark; `text` keeps what stands behind it.
std::string_view NextPart(std::string_view& text, char mark) {
    // Without a mark, find gives npos, which min turns into the length, so the whole rest becomes
    // the part.
    const std::size_t end = std::min(text.find(mark), text.size());
    const std::string_view part = text.substr(0, end);
    // Skips the mark too, but does not run past the end when there was none. "7|30" cut at '|'
    // gives "7" and leaves "30".
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

}  // namespace

Ref<GameMatchRoom> GameMatchProto::CreateGameMatchRoom(const IMatchTables& tables,
                                                       GameMatchRoom::Settings settings,
                                                       GameMatchRoom::Timer timer) {
    auto room = MakeRef<GameMatchRoom>(tables, std::move(settings), std::move(timer));
    // Not done in the constructor, because weak_from_this is still empty there and the timer would
    // never reach the room.
    room->StartTimeUp();
    return room;
}

// The template lookups read settings_, which works because the class declares it before matchInfo_
// and matchRandom_.
GameMatchRoom::GameMatchRoom(const IMatchTables& tables, Settings settings, Timer timer)
    : tables_(tables),
      startTimer_(std::move(timer)),
      settings_(std::move(settings)),
      matchInfo_(tables.GetMatchInfo(settings_.MatchInfoTemplateId)),
      matchRandom_(tables.GetMatchRandom(settings_.MatchRandomTemplateId)),
      randomSeed_(SecondsSince1970()) {
    if (matchInfo_ == nullptr) matchInfo_ = tables.GetMatchInfo(1);
    if (matchRandom_ == nullptr) matchRandom_ = tables.GetMatchRandom(2);
    // The ELO range at the start. The row needs an Elo array with at least two entries, lower
    // bound first.
    minElo_ = (*matchRandom_->Elo)[0];
    maxElo_ = (*matchRandom_->Elo)[1];
}

// ---- Members

void GameMatchRoom::AddGameMember(const Ref<GameMember>& member) {
    const Lock lock(lock_);
    if (state_ != Info::GameMatchRoomState::FREE || isDismissed_) return;
    members_.TryAdd(member->Role->uuid, member);
    if (members_.Count() < matchInfo_->MatchCount) return;
    state_ = Info::GameMatchRoomState::FULL;
    // Outdates the pending timer, so a full room takes no further steps. With a MatchCount of 4,
    // this happens as the fourth member joins.
    ++timer_;
}

void GameMatchRoom::DelGameMember(const Text& uuid) {
    const Lock lock(lock_);
    members_.Remove(uuid);
    // Only FULL goes back to FREE; a different state that was set from outside stays.
    if (state_ == Info::GameMatchRoomState::FULL) state_ = Info::GameMatchRoomState::FREE;
}

Ref<GameMember> GameMatchRoom::GetGameMember(const Text& uuid) const {
    const Lock lock(lock_);
    const Ref<GameMember>* const member = members_.Find(uuid);
    return member != nullptr ? *member : nullptr;
}

std::int32_t GameMatchRoom::GetLeftMemberCount() const {
    const Lock lock(lock_);
    // Close sets matchInfo_ to null, so a dismissed room has to be sorted out before the pointer
    // is used.
    return isDismissed_ ? 0 : matchInfo_->MatchCount - members_.Count();
}

std::int32_t GameMatchRoom::GetNotAICount() const {
    const Lock lock(lock_);
    std::int32_t count = 0;
    for (const auto& [uuid, member] : members_) count += !member->IsAI;
    return count;
}

bool GameMatchRoom::ExistAI() const {
    const Lock lock(lock_);
    return GetNotAICount() < members_.Count();
}

bool GameMatchRoom::IsOpen(std::int32_t count) const {
    const Lock lock(lock_);
    // Held over both questions, so that nobody can join or leave between the two answers.
    return IsFree() && GetLeftMemberCount() >= count;
}

void GameMatchRoom::TranslateTo(GameMatchRoom& other) {
    // Close gives up this room's lock before the other one is taken. This method therefore never
    // holds both, and two rooms moved into each other at the same time do not block one another.
    const Members members = Close();
    for (const Ref<GameMember>& member : members.Values()) other.AddGameMember(member);
}

GameMatchRoom::Members GameMatchRoom::Close() {
    // What the callbacks hold is freed after the lock is released.
    Settings dropped;
    const Lock lock(lock_);
    // Leaves default settings behind, so a later Call finds an empty callback and does nothing.
    std::swap(settings_, dropped);
    isDismissed_ = true;
    ++timer_;
    matchInfo_ = nullptr;
    matchRandom_ = nullptr;
    data_ = nullptr;
    // The room keeps an empty map, so closing it a second time returns nobody.
    return std::exchange(members_, {});
}

// ---- Steps

void GameMatchRoom::StopTimer() {
    const Lock lock(lock_);
    ++timer_;
}

void GameMatchRoom::StartTimeUp() {
    const Lock lock(lock_);
    // Raised before the checks, so that an older timer is outdated even when no new one starts.
    const std::int32_t timer = ++timer_;
    if (isDismissed_) return;
    const auto& durations =
        settings_.GameMode == Info::GameMode::RANK ? matchRandom_->RankWaitTime : matchRandom_->WaitTime;
    // A missing or short array ends the steps early: with two entries, steps 0 and 1 get a timer
    // and step 2 does not.
    if (durations == nullptr || step_ >= durations->Count()) return;
    // The action carries its own timer number for TimerUp to compare. Its weak reference means
    // that a pending timer does not keep the room alive.
    startTimer_(
        [timer, weak = weak_from_this()] {
            if (const Ref<GameMatchRoom> room = weak.lock()) room->TimerUp(timer);
        },
        std::chrono::seconds((*durations)[step_]));
}

// Does one step in three phases: it reads the AI count under the lock, adds AI members and reports
// them, then locks again to choose what follows. The lock is free in between, so the last phase
// has to look at the state anew.
void GameMatchRoom::TimerUp(std::int32_t timer) {
    std::int32_t step;
    std::int32_t count = 0;
    {
        const Lock lock(lock_);
        if (timer != timer_) return;
        step = step_;
        const auto& counts = matchRandom_->InsertAI;
        // Steps beyond the end of InsertAI keep a count of 0 and add nobody.
        if (counts != nullptr && step < counts->Count()) count = (*counts)[step];
    }
    TimeUpAddAICheck(count);

    Callback Settings::*callback = nullptr;
    {
        const Lock lock(lock_);
        // The AI callback may have dismissed the room, which makes matchRandom_ null, or the new
        // members may have filled it. Either way the steps end before the row is used below.
        if (isDismissed_ || !IsFree()) {
            ++timer_;
            return;
        }
        if (step < 2) {
            ExtendRankRange(step == 0 ? matchRandom_->RankRange1 : matchRandom_->RankRange2);
        } else if (step == 2) {
            combineState_ = Info::GameMathRoomCombinSate::COMBING;
            canCombine_ = true;
            callback = &Settings::MatchRoomCombinCallback;
        } else {
            ++timer_;
            callback = &Settings::TimeUpStopMatch;
        }
        ++step_;
    }
    if (callback != nullptr) Call(callback);
    // Comes after the callback, so that a room dismissed there arms no new timer. `step` is the
    // number before the increase, so nothing follows step 3.
    if (step <= 2) StartTimeUp();
}

void GameMatchRoom::Call(Callback Settings::*callback) {
    // Works on a copy, so that the function outlives a Dismiss that it calls itself.
    const Callback call = Read(settings_.*callback);
    if (call) call(*this);
}

void GameMatchRoom::TimeUpAddAICheck(std::int32_t count) {
    // AI members get the same ids in each step, so `count` tells how many there are after the step, not how
    // many are new.
    constexpr std::int32_t firstId = 100001;
    {
        const Lock lock(lock_);
        const std::int32_t before = members_.Count();
        // With a count of 3 and AI member 100001 in the room already, 100002 and 100003 are new. A
        // room that becomes full ends the loop early.
        for (std::int32_t i = 0; i < count && IsFree(); ++i)
            AddGameMember(
                GameTeamProto::CreateGameMemberAI(tables_, std::to_string(firstId + i), ListOf(members_)));
        // Without a new member there is nothing to report, and the callback is left out.
        if (members_.Count() == before) return;
    }
    Call(&Settings::AddAICallback);
}

void GameMatchRoom::ExtendRankRange(const Ref<Array<std::int32_t>>& range) {
    if (range == nullptr || range->Count() < 2) return;
    // The caller holds the lock. Both entries are distances, not bounds: 1000 to 1200 with the
    // range 50, 100 becomes 950 to 1300.
    minElo_ -= (*range)[0];
    maxElo_ += (*range)[1];
}

// ---- The race

void GameMatchRoom::InitRandomMap() {
    const Lock lock(lock_);
    if (isDismissed_ || settings_.FixedMap != nullptr || matchRandom_->MatchMapId == nullptr) return;
    const Array<std::int32_t>& rows = *matchRandom_->MatchMapId;
    settings_.FixedMap = MakeRef<Array<std::int32_t>>(rows.Count());
    for (std::int32_t i = 0; i < rows.Count(); ++i) {
        const Text maps = tables_.GetRandomMaps(rows[i]);
        // Each draw gets the array as filled so far, so that a later row does not repeat the map
        // of an earlier one.
        if (!maps.IsNull()) (*settings_.FixedMap)[i] = GetRandomMapId(maps, *settings_.FixedMap);
    }
}

std::int32_t GameMatchRoom::GetRandomMapId(const Text& randomStr, const Array<std::int32_t>& ownId) const {
    const bool hasAI = ExistAI();
    std::vector<std::pair<std::int32_t, std::int32_t>> maps;  // with the sum of the weights up to here
    std::int32_t total = 0;
    for (std::string_view rest = randomStr; !rest.empty();) {
        std::string_view item = NextPart(rest, ';');
        std::int32_t id = 0;
        std::int32_t weight = 0;
        // Entries that do not parse or have no positive weight are skipped, which keeps the sums
        // strictly rising.
        if (!TryParseNumber(NextPart(item, '|'), id) || !TryParseNumber(item, weight) || weight <= 0)
            continue;
        if (std::ranges::find(ownId.AsSpan(), id) != ownId.AsSpan().end()) continue;
        if (hasAI && !tables_.IsForAI(id)) continue;
        total += weight;
        maps.emplace_back(id, total);
    }
    // Nothing was eligible. Going on would look for a map in an empty list.
    if (total <= 0) return 0;
    // The draw has to lie from 0 to total - 1, so that some sum is above it. For "7|30;8|50;9|20"
    // with 8 in `ownId`, the sums are 30 for map 7 and 50 for map 9: a draw of 29 gives 7, a draw
    // of 30 gives 9.
    const std::int32_t drawn = Random().Next(total);
    return std::ranges::find_if(maps, [drawn](const auto& map) { return drawn < map.second; })->first;
}

void GameMatchRoom::AllocDetsimTeamId() {
    const Lock lock(lock_);
    const std::vector<Ref<GameMember>> members = ListOf(members_);
    // sides[i] belongs to members[i], so both have to come from the same list.
    const std::vector<std::int32_t> sides = GameTeamProto::SplitIntoSides(members);
    for (std::size_t i = 0; i < members.size(); ++i) members[i]->DetsimFightTeamId = sides[i];
}

Ref<GameMatchRoomData> GameMatchRoom::CopyAsData() {
    const Lock lock(lock_);
    if (data_ == nullptr) {
        data_ = MakeRef<GameMatchRoomData>();
        data_->GameMembers = MakeRef<ArrayList<Ref<GameMember>>>();
    }
    // Deals the sides anew on each call. The members are shared, so data handed out earlier shows
    // the new sides too.
    AllocDetsimTeamId();
    data_->GameMembers->Clear();
    for (const auto& [uuid, member] : members_) data_->GameMembers->Add(member);
    data_->RoomId = settings_.RoomId;
    data_->MatchInfoTemplate = matchInfo_;
    data_->MatchRandomTemplate = matchRandom_;
    data_->FixedMap = settings_.FixedMap;
    data_->RandomSeed = randomSeed_;
    data_->DetsimAppId = detsimAppId_;
    data_->IsOut = true;
    return data_;
}

}  // namespace Kavra::Data::Info
