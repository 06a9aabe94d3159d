#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/match/BattleReports.schema.h"

namespace Kavra::Client::Modules {

enum class CombatType : std::int32_t { None, TimeLimit, PK };

// Which course somebody has chosen to play alone, how far the tutorial of a battle has come, and what is
// reported after one.
class BattleModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Numbers = Varnis::Ref<Varnis::ArrayList<Int32>>;
    template <class T>
    using Ref = Varnis::Ref<T>;

    explicit BattleModule(KavraClient& client);

    // Those of the tables, from the smallest id on.
    Varnis::ArrayList<Int32> Level;
    // The first one of them, or 0 when there is none. Also what is not among them can be selected.
    Int32 SelectLevel = 0;
    void SetSelectLevel(Int32 selectLevel) { SelectLevel = selectLevel; }

    CombatType CombatPkType = CombatType::None;
    Int32 CombatGuideStep = 0;
    float CombatGuideStepFinishTime = 0;
    // NullReferenceException as long as there is no role.
    bool IsNewGuide() const;
    // The next step of the tutorial begins.
    void CloseGuide();
    void FinishGuide() {}

    // How long a course took. The best time of the selected one goes into RankModule::Data.
    Varnis::Task<> ClientBattleResultRequest(Int32 index, Int32 time);
    Varnis::Task<> C2S_BattleMatchResult(Int32 level, Int32 rank, Int32 index);
    // Nobody waits for an answer.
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
