#include "simulation/model/frame/Globals.h"

#include "simulation/model/Characters.schema.io.h"
#include "simulation/model/MatchFlow.schema.io.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/records/RecordFunctions.h"

namespace Simulation {

template <>
struct FieldsOf<Lockstep::FixedRandom> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf& self, TVisitor&& visit) {
        visit("State0", self.State[0]);
        visit("State1", self.State[1]);
    }
};
// All other fields only tell where the entities lie in this frame.
template <>
struct FieldsOf<Lockstep::FrameMetadata> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf& self, TVisitor&& visit) {
        visit("Number", self.Number);
        visit("WasRoundPlayed", self.WasRoundPlayed);
    }
};
template <>
struct FieldsOf<_globals_> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf& self, TVisitor&& visit) {
        visit("State", self.State);
        visit("curGround", self.curGround);
        visit("levelSetId", self.levelSetId);
        visit("vipPos", self.vipPos);
        visit("playerRank", self.playerRank);
        visit("Map", self.Map);
        visit("ConnectedPlayers", self.ConnectedPlayers);
        visit("DeltaTime", self.DeltaTime);
        visit("ProgressTime", self.ProgressTime);
        visit("gameTime", self.gameTime);
        visit("NavigationRegions", self.NavigationRegions);
        visit("Random", self.Random);
        visit("TreeTicks", self.TreeTicks);
        visit("TreePartialTick", self.TreePartialTick);
        visit("TreeTickLength", self.TreeTickLength);
        visit("Metadata", self.Metadata);
        for (auto& input : self.input) visit("input", input);
        visit("Systems", self.Systems);
        for (auto& setting : self.Physics) visit("Physics", setting);
    }
};

void _globals_::Init(Frame& frame) {
    curGround = 0;
    vipPos = -1;
    playerRank =
        frame.Heap().AllocateDictionary<std::int32_t, PlayerRankData>(frame.RuntimeConfig().PlayerCount);
}

void _globals_::ClearPointers(Lockstep::FrameHeap& heap) {
    ClearHandle(playerRank, heap);
}

void _globals_::RegisterPlayer(Frame& frame, std::int32_t id) {
    const auto ranks = frame.Heap().Resolve(playerRank);
    if (!ranks.Contains(id)) ranks.Add(id, {-1, frame.Heap().AllocateList<std::int32_t>(8)});
    frame.Heap().Resolve(ranks.Find(id)->rankList).Add(-1);
}

void _globals_::PassLevel(Frame& frame, std::int32_t id, std::int32_t rank, bool isWin) {
    const int round = frame.RuntimeConfig().RoundCount;
    PlayerRankData* const player = frame.Heap().Resolve(playerRank).Find(id);
    if (!player) return;
    frame.Heap().Resolve(player->rankList)[round] = rank;
    if (isWin) player->maxRound = round;
}

namespace {

// Null for a player who is not registered.
const PlayerRankData* Find(const _globals_& globals, const Frame& frame, std::int32_t id) {
    const auto ranks = frame.Heap().TryResolve(globals.playerRank);
    return ranks ? ranks.Find(id) : nullptr;
}

// All players of whom `condition` holds, given the last round that they passed.
template <class TCondition>
std::vector<std::int32_t> PlayersWhere(const _globals_& globals, const Frame& frame,
                                       const TCondition& condition) {
    std::vector<std::int32_t> players;
    if (const auto ranks = frame.Heap().TryResolve(globals.playerRank))
        for (const auto [id, player] : ranks)
            if (condition(player.maxRound)) players.push_back(id);
    return players;
}

}  // namespace

bool _globals_::CanJoinCurGround(const Frame& frame, std::int32_t id) const {
    return CanJoinCurGround(frame, id, frame.RuntimeConfig().RoundCount);
}

bool _globals_::CanJoinCurGround(const Frame& frame, std::int32_t id, std::int32_t round) const {
    const PlayerRankData* const player = Find(*this, frame, id);
    return round == 0 || (player && player->maxRound + 1 == round);
}

bool _globals_::IsPassCurGround(const Frame& frame, std::int32_t id) const {
    const PlayerRankData* const player = Find(*this, frame, id);
    return player && player->maxRound == frame.RuntimeConfig().RoundCount;
}

std::vector<std::int32_t> _globals_::GetNoPassPlayer(const Frame& frame) const {
    return PlayersWhere(*this, frame, [&](int round) { return round < frame.RuntimeConfig().RoundCount; });
}

std::vector<std::int32_t> _globals_::GetPassPlayer(const Frame& frame) const {
    return GetPassPlayer(frame, frame.RuntimeConfig().RoundCount);
}

std::vector<std::int32_t> _globals_::GetPassPlayer(const Frame& frame, std::int32_t round) const {
    return PlayersWhere(*this, frame, [&](int passed) { return passed >= round; });
}

std::int32_t _globals_::GetPlayerRank(const Frame& frame, std::int32_t UUID) const {
    const PlayerRankData* const player = Find(*this, frame, UUID);
    if (!player) return 0;
    const auto ranks = frame.Heap().Resolve(player->rankList);
    const int round = frame.RuntimeConfig().RoundCount;
    // At the beginning of a round, nobody is registered for it yet.
    return round < ranks.Count() ? ranks[round] : -1;
}

bool _globals_::IsTeammate(const Frame& frame, std::int32_t id1, std::int32_t id2) const {
    if (frame.RuntimeConfig().LevelType != LevelType::Oppose) return false;
    std::int32_t team = -1;
    for (const auto [entity, role] : frame.Walk<Role>()) {
        if (role->UUID != id1 && role->UUID != id2) continue;
        if (team != -1) return role->_teamIndex == team;
        team = role->_teamIndex;
    }
    return false;
}

void _globals_::Serialize(_globals_* globals, Lockstep::FrameSerializer& serializer) {
    SerializeFields(*globals, serializer);
}

void _globals_::Print(const _globals_* globals, FramePrinter& printer) {
    PrintFields(*globals, printer);
}

std::int32_t _globals_::GetHashCode() const {
    std::int32_t hash = 617;
    const auto add = [&](const auto&... fields) { ((hash = hash * 31 + HashOf(fields)), ...); };
    const auto hashOfAll = [](const auto& values) {
        std::int32_t all = 0;
        for (const auto& value : values) all = all * 31 + HashOf(value);
        return all;
    };
    add(TreeTicks, TreePartialTick, TreeTickLength, DeltaTime, Metadata, Map, NavigationRegions);
    add(hashOfAll(Physics), ConnectedPlayers, ProgressTime, Random, State, Systems, curGround, gameTime);
    add(hashOfAll(input), levelSetId, playerRank, vipPos);
    return hash;
}

}  // namespace Simulation
