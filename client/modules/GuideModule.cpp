/*
 * Moves the player through the tutorial. The new place comes from the server's replies or, while
 * the account has no role, from the game tables. The first practice is tracked apart from these
 * steps, by a flag that is read through the CharacterModule and by hasToTellFightGuide_.
 */
#include "client/modules/GuideModule.h"

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

void GuideModule::Begin() {
    Go(Guide::StartGuideStepId, Guide::SartGuideBlockId, Guide::StartGuideId);
}

// All three ids have the same type, so a mistaken order compiles unnoticed: step, block, guide.
void GuideModule::Go(std::int32_t step, std::int32_t block, std::int32_t guide) {
    CurrentGuideStepId = step;
    CurrentGuideBlockId = block;
    CurrentGuideId = guide;
}

Task<bool> GuideModule::InitGuide() {
    const auto reply = co_await Ask<CL_InitGuideRsp>(last_CL_InitGuideReq);
    if (!reply.IsSuccess()) co_return false;
    Go(reply->StepId, reply->BlockId, reply->GuideId);
    co_return true;
}

Task<bool> GuideModule::FinishGuide() {
    const auto& roles = Client.CharacterModule->CharacterList;
    // A null list counts as having no role, just like an empty one.
    if (roles == nullptr || roles->Count() == 0) {
        const auto next = Data::GameDataManager::Instance().GetNext(CurrentGuideStepId, CurrentGuideBlockId,
                                                                    CurrentGuideId);
        Go(next.StepId, next.BlockId, next.GuideId);
        co_return true;
    }
    // Sends the step that is being finished, and the reply names the next. After a refusal the
    // place is unchanged.
    last_CL_FinishGuideReq->StepId = CurrentGuideStepId;
    last_CL_FinishGuideReq->BlockId = CurrentGuideBlockId;
    last_CL_FinishGuideReq->GuideId = CurrentGuideId;
    const auto reply = co_await Ask<CL_FinishGuideRsp>(last_CL_FinishGuideReq);
    if (!reply.IsSuccess()) co_return false;
    Go(reply->StepId, reply->BlockId, reply->GuideId);
    co_return true;
}

Task<bool> GuideModule::FinishFightGuide() {
    // Set before the request, so that HasToTellFightGuide is already true while the answer is
    // pending.
    hasToTellFightGuide_ = true;
    last_CL_FinishFightGuideReq->Key = Guide::FightGuideKey;
    const auto reply = co_await Ask<CL_FinishFightGuideRsp>(last_CL_FinishFightGuideReq);
    hasToTellFightGuide_ = reply.Code() != reply.OK;
    co_return !hasToTellFightGuide_;
}

Task<bool> GuideModule::IsGuideComplete() {
    co_return (co_await Ask<CL_GuideCompleteRsp>(last_CL_GuideCompleteReq))
        .Data(&CL_GuideCompleteRsp::IsCompleted);
}

Task<bool> GuideModule::IsFightGuider() {
    const auto flags = co_await Client.CharacterModule->GetFlag(ArrayOf<Text>({Guide::FightGuideKey}));
    // A flag of 0 means that the practice is still to be run. Without an answer the result is
    // false.
    co_return flags != nullptr && flags->Get(Guide::FightGuideKey) == 0;
}

bool GuideModule::IsFightGuide() const {
    return CurrentGuideBlockId == Guide::FightGuideBlockId && CurrentGuideStepId == Guide::FightGuideStepId;
}

}  // namespace Kavra::Client::Modules
