#pragma once

#include "platform/lockstep/frame/FrameBase.h"
#include "simulation/model/Characters.schema.h"
#include "simulation/model/MatchFlow.schema.h"
#include "simulation/model/records/BitSet.h"

namespace Simulation {

class Frame;

// The state of a match that is no part of an entity. Rules reach it as Frame::Global.
//
// In a match of several rounds, the first one is open to everybody, and each later one to those who passed
// the round before. Players are told apart by their user ids, which their characters keep as UUID.
struct _globals_ {
    static constexpr int SIZE = 2624;

    EGameplayState State{};
    std::int32_t curGround = 0;
    std::int32_t levelSetId = 0;
    std::int32_t vipPos = 0;  // the start point that is kept for the guest of honour; -1 for none
    // What each player reached so far, by user id.
    Lockstep::DictionaryHandle<std::int32_t, PlayerRankData> playerRank;
    std::int32_t Unused = 0;
    Lockstep::AssetRef<Lockstep::MapAsset> Map;
    BitSet32 ConnectedPlayers;
    Lockstep::Fixed DeltaTime;     // seconds in a tick
    Lockstep::Fixed ProgressTime;  // seconds since the race began
    Lockstep::Fixed gameTime;      // the clock that obstacles and cooldowns go by; it runs on between rounds
    std::uint64_t NavigationRegions = 0;
    Lockstep::FixedRandom Random;
    // The clock of behaviour trees. Not used yet.
    Lockstep::Fixed TreeTicks;
    Lockstep::Fixed TreePartialTick;
    Lockstep::Fixed TreeTickLength;
    Lockstep::FrameMetadata Metadata{};
    std::array<Input, Input::MAX_COUNT> input{};
    BitSet1024 Systems;
    // The settings of the physics. Not used yet.
    std::array<std::uint64_t, 36> Physics{};

    // Sets up a new match.
    void Init(Frame& frame);
    // To be called once in each round for each player who takes part.
    void RegisterPlayer(Frame& frame, std::int32_t id);
    // Keeps the rank of a player in this round. Raises std::out_of_range for a player who is only registered
    // for earlier rounds, and does nothing for an unknown one.
    void PassLevel(Frame& frame, std::int32_t id, std::int32_t rank, bool isWin);

    // A player who is not registered has passed no round.
    bool CanJoinCurGround(const Frame& frame, std::int32_t id) const;
    bool CanJoinCurGround(const Frame& frame, std::int32_t id, std::int32_t round) const;
    bool IsPassCurGround(const Frame& frame, std::int32_t id) const;
    bool GetPlayerResult(const Frame& frame, std::int32_t UUID) const { return IsPassCurGround(frame, UUID); }
    std::vector<std::int32_t> GetNoPassPlayer(const Frame& frame) const;
    std::vector<std::int32_t> GetPassPlayer(const Frame& frame) const;
    std::vector<std::int32_t> GetPassPlayer(const Frame& frame, std::int32_t round) const;
    // -1 while the player has no result in this round; 0 for an unknown player.
    std::int32_t GetPlayerRank(const Frame& frame, std::int32_t UUID) const;
    // Always false in rounds without teams.
    bool IsTeammate(const Frame& frame, std::int32_t id1, std::int32_t id2) const;

    void ClearPointers(Lockstep::FrameHeap& heap);
    static void Serialize(_globals_* globals, Lockstep::FrameSerializer& serializer);
    std::int32_t GetHashCode() const;
    static void Print(const _globals_* globals, FramePrinter& printer);
};
static_assert(Lockstep::FrameRecord<_globals_> && sizeof(_globals_) == _globals_::SIZE);

}  // namespace Simulation
