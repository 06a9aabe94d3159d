#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/ThreadPool.h"
#include "protocol/data/IMatchTables.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Kavra::Data::Info {

struct GameMatchProto;

// A room that collects the members of a race. As long as it is not full, it takes steps, each after the time
// that the tables give: the first two add AI members and accept more different ratings, the third adds AI and
// offers the room for merging, the fourth gives up.
//
// Steps run on a timer thread. Any thread may use the room; each operation is complete in itself. Callbacks
// get the room outside of any lock, and may dismiss it.
class GameMatchRoom : public std::enable_shared_from_this<GameMatchRoom> {
public:
    using Callback = std::function<void(GameMatchRoom& room)>;
    // Calls the action once, after the delay.
    using Timer = std::function<void(std::function<void()> action, std::chrono::milliseconds delay)>;

    struct Settings {
        Varnis::Text RoomId;
        std::int32_t MatchInfoTemplateId = 0;    // row 1 stands in for one that is missing
        std::int32_t MatchRandomTemplateId = 0;  // row 2 stands in for one that is missing
        std::int32_t TeamType = 0;
        Varnis::Ref<Varnis::Array<std::int32_t>> FixedMap;
        Info::GameMode GameMode{};
        Info::PlayerNumMode PlayerNumMode{};
        Callback MatchRoomCombinCallback;  // has to merge the room with another one
        Callback AddAICallback;
        Callback TimeUpStopMatch;
    };

    // For GameMatchProto, which makes rooms.
    GameMatchRoom(const IMatchTables& tables, Settings settings, Timer timer);

    // ---- Members, by the uuid of their role

    // Does nothing unless the room is free. The last member that fits makes it full.
    void AddGameMember(const Varnis::Ref<GameMember>& member);
    // Makes a full room free again.
    void DelGameMember(const Varnis::Text& uuid);
    Varnis::Ref<GameMember> GetGameMember(const Varnis::Text& uuid) const;
    std::int32_t GetLeftMemberCount() const;
    std::int32_t GetNotAICount() const;
    bool ExistAI() const;
    // True also for a room without members.
    bool IsAllAI() const { return GetNotAICount() == 0; }

    // ---- State

    Info::GameMatchRoomState GameMatchRoomState() const { return Read(state_); }
    void SetGameMatchRoomState(Info::GameMatchRoomState state) { Write(state_, state); }
    Info::GameMathRoomCombinSate GameMathRoomCombinSate() const { return Read(combineState_); }
    void SetGameMathRoomCombinSate(Info::GameMathRoomCombinSate state) { Write(combineState_, state); }
    bool IsFree() const { return GameMatchRoomState() == Info::GameMatchRoomState::FREE; }
    bool IsFull() const { return !IsFree(); }
    bool IsOpen(std::int32_t count) const;
    std::int32_t MinELO() const { return Read(minElo_); }
    std::int32_t MaxELO() const { return Read(maxElo_); }
    bool CanCombine() const { return Read(canCombine_); }
    void StopCombineRoom() { Write(canCombine_, false); }
    Varnis::Text RoomId() const { return Read(settings_.RoomId); }
    std::int32_t TeamType() const { return Read(settings_.TeamType); }
    void SetDetsimAppId(Varnis::Text id) { Write(detsimAppId_, std::move(id)); }

    // Prevents all further steps.
    void StopTimer();
    // Moves all members to the other room, as far as they fit in, and dismisses this one.
    void TranslateTo(GameMatchRoom& other);
    // Drops everything, the callbacks too. The room is of no use afterwards.
    void Dismiss() { Close(); }

    // ---- The race

    // Draws the maps, unless they are fixed.
    void InitRandomMap();
    // Draws a map from "id|weight;id|weight", without those in `ownId`. When the room has AI members, the map
    // has to be for AI. 0 when no map is left.
    std::int32_t GetRandomMapId(const Varnis::Text& randomStr,
                                const Varnis::Array<std::int32_t>& ownId) const;
    // Sends half of the members to side 1 and the others to side 2, teams together as far as possible.
    void AllocDetsimTeamId();
    // The room as messages carry it. Returns the same object each time, filled anew, which shares the members
    // with the room.
    Varnis::Ref<GameMatchRoomData> CopyAsData();

private:
    friend GameMatchProto;

    using Members = Varnis::HashMap<Varnis::Text, Varnis::Ref<GameMember>>;

    template <class T>
    T Read(const T& field) const {
        const std::scoped_lock lock(lock_);
        return field;
    }
    template <class T>
    void Write(T& field, std::type_identity_t<T> value) {
        const std::scoped_lock lock(lock_);
        field = std::move(value);
    }

    // Dismisses the room and returns who was in it.
    Members Close();
    void StartTimeUp();
    void TimerUp(std::int32_t timer);
    void TimeUpAddAICheck(std::int32_t count);
    void ExtendRankRange(const Varnis::Ref<Varnis::Array<std::int32_t>>& range);
    void Call(Callback Settings::*callback);

    const IMatchTables& tables_;
    const Timer startTimer_;

    mutable std::recursive_mutex lock_;
    Settings settings_;
    bool isDismissed_ = false;
    Info::GameMatchRoomState state_ = Info::GameMatchRoomState::FREE;
    Info::GameMathRoomCombinSate combineState_ = Info::GameMathRoomCombinSate::NONE;
    bool canCombine_ = true;
    Members members_;
    Varnis::Ref<Table::Data::T_MatchInfo> matchInfo_;
    Varnis::Ref<Table::Data::MatchRandom> matchRandom_;
    std::int32_t minElo_ = 0;
    std::int32_t maxElo_ = 0;
    Varnis::Text detsimAppId_;
    std::int32_t step_ = 0;
    std::int32_t timer_ = 0;  // changes with each timer, so that an old one is known when it fires
    const std::int32_t randomSeed_;
    Varnis::Ref<GameMatchRoomData> data_;
};

struct GameMatchProto {
    // The room takes its first step when the time for it is over. The tables must outlive it.
    static Varnis::Ref<GameMatchRoom> CreateGameMatchRoom(
        const IMatchTables& tables, GameMatchRoom::Settings settings,
        GameMatchRoom::Timer timer = Varnis::ThreadPool::Post);
};

}  // namespace Kavra::Data::Info
