#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/match/BattleReports.schema.h"

namespace Kavra::Client::Modules {

enum class CombatType : std::int32_t { None, TimeLimit, PK };

// The course that the player has chosen to play alone, the progress of the tutorial in a battle, and the
// reports after a battle.
class BattleModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Numbers = Varnis::Ref<Varnis::ArrayList<Int32>>;
    template <class T>
    using Ref = Varnis::Ref<T>;

    explicit BattleModule(KavraClient& client);

    // The ids of all courses in the tables, the smallest first.
    Varnis::ArrayList<Int32> Level;
    // The selected course: at first the first one of Level, or 0 when there is none. Other courses can be
    // selected, too.
    Int32 SelectLevel = 0;
    void SetSelectLevel(Int32 selectLevel) { SelectLevel = selectLevel; }

    CombatType CombatPkType = CombatType::None;
    Int32 CombatGuideStep = 0;
    float CombatGuideStepFinishTime = 0;
    // Raises NullReferenceException as long as there is no role.
    bool IsNewGuide() const;
    // Goes on to the next step of the tutorial.
    void CloseGuide();
    void FinishGuide() {}

    // Reports how long a course took. The best time of the selected course goes into RankModule::Data.
    Varnis::Task<> ClientBattleResultRequest(Int32 index, Int32 time);
    // What the last race was worth, or null as long as none is over.
    Varnis::Task<Ref<Varnis::Array<Ref<Data::Info::ItemSnap>>>> C2S_BattleMatchResult(Int32 level, Int32 rank,
                                                                                      Int32 index);
    // Does not wait for an answer.
    void B2S_BattleTaskInfoRequest(Int32 type, Numbers param);

    void ClearTimeGameResultResponse() { last_ClientBattleResultResponse = nullptr; }

    Ref<Data::Info::BattleResultRequest> last_ClientBattleResultRequest =
        Varnis::MakeRef<Data::Info::BattleResultRequest>();
    Ref<Data::Info::BattleResultResponse> last_ClientBattleResultResponse;
    Ref<Data::Info::BattleMatchResultRequest> last_BattleMatchResultRequest =
        Varnis::MakeRef<Data::Info::BattleMatchResultRequest>();
    Ref<Data::Info::BattleMatchResultResponse> last_BattleMatchResultResponse =
        Varnis::MakeRef<Data::Info::BattleMatchResultResponse>();
    Ref<Data::Info::BattleTaskInfoRequest> last_BattleTaskInfoRequest =
        Varnis::MakeRef<Data::Info::BattleTaskInfoRequest>();

protected:
    void Disposing() override;
};

}  // namespace Kavra::Client::Modules
