#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/messages/race/StoryMode.schema.h"

namespace Kavra::Client::Modules {

// How far the player has come in the story. A level is a map with points; each point is a race with up to
// three stars, and stars bring medals. The server keeps all of it as flags of the role.
class StoryModeModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    using Flags = Varnis::HashMap<Text, Int32>;

    using ServiceModule::ServiceModule;

    // The flags of the levels that were refreshed.
    Ref<Flags> storyModeData = Varnis::MakeRef<Flags>();

    // ---- Answered without the server

    // How many stars a level has; 0 for an unknown level.
    Int32 GetMedalCount(Int32 levelId) const;
    bool IsLevelClear(Int32 levelPointId) const;
    // The conditions whose stars were earned.
    Ref<Varnis::ArrayList<Int32>> GetLevelPointStar(Int32 levelPointId) const;

    // ---- Asked of the server. True for a code of exactly 200.

    // Raises NullReferenceException for an unknown level, and when the server refuses.
    Task<> RefreshLevelData(Int32 levelId);
    Task<bool> VisitPoint(Int32 pointId);
    Task<bool> IsFirstVisitPoint(Int32 id);
    Task<bool> ReceiveMedalReward(Int32 levelId, Int32 medalId);
    // 1 for each reward that was taken, by its flag. Null for an unknown level.
    Task<Ref<Flags>> IsGetdMetdalReward(Int32 levelId);
    Task<Int32> GetClearMealCount(Int32 levelId);
    // These refresh the level, too.
    Task<bool> ReceiveLevelPointStar(Int32 levelPointId, Ref<Varnis::Array<Int32>> rewardCondId,
                                     Int32 levelId);
    Task<bool> ReceiveLevelPointFailReward(Int32 levelPointId, Int32 levelId);
    Task<bool> ClearLevelPoint(Int32 levelPointId, Int32 levelId);

    Ref<Data::Proto::CLStoryModeClearLevelReq> last_CLStoryModeClearLevelReq =
        Varnis::MakeRef<Data::Proto::CLStoryModeClearLevelReq>();
    Ref<Data::Proto::CLStoryMMedalCountReq> last_CLStoryMMedalCountReq =
        Varnis::MakeRef<Data::Proto::CLStoryMMedalCountReq>();
    Ref<Data::Proto::CLStoryReceiveMedalReq> last_CLStoryReceiveMedalReq =
        Varnis::MakeRef<Data::Proto::CLStoryReceiveMedalReq>();
    Ref<Data::Proto::CLStoryVisitPointReq> last_CLStoryVisitPointReq =
        Varnis::MakeRef<Data::Proto::CLStoryVisitPointReq>();
    Ref<Data::Proto::CLStoryReceivePointStarReq> last_CLStoryReceivePointStarReq =
        Varnis::MakeRef<Data::Proto::CLStoryReceivePointStarReq>();
    Ref<Data::Proto::CLStoryReceivePointFailRewardReq> last_CLStoryReceivePointFailRewardReq =
        Varnis::MakeRef<Data::Proto::CLStoryReceivePointFailRewardReq>();

private:
    bool IsSet(const Text& key) const { return storyModeData->Get(key) == 1; }
    // Sends a request. Returns whether the server answers with exactly 200.
    template <class RSP>
    Task<bool> IsGranted(Ref<Varnis::Object> request);
    template <class RSP>
    Task<bool> Progress(Ref<Varnis::Object> request, Int32 levelId);
};

}  // namespace Kavra::Client::Modules
