#include "gate/server/Flags.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/Progress.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

using Place = Kavra::Data::GameDataManager::GuidePlace;

// Set for a role that a person has created, not a program: only these begin with the first steps.
constexpr std::string_view kNewcomer = "fnewcomer";
// The value of CurrentGuideIdKey behind the last step. It is 0 for a role that has done no step.
constexpr std::int32_t kDone = -1;

Place PlaceOf(const Player& player) {
    const std::int32_t guide = Flags::Get(player, Guide::CurrentGuideIdKey);
    if (guide == kDone) return {};
    if (guide == 0) return {Guide::StartGuideStepId, Guide::SartGuideBlockId, Guide::StartGuideId};
    return {Flags::Get(player, Guide::CurrentGuideStepIdKey),
            Flags::Get(player, Guide::CurrentGuideBlockIdKey), guide};
}

void Tell(const Place& place, auto& answer) {
    answer.StepId = place.StepId;
    answer.BlockId = place.BlockId;
    answer.GuideId = place.GuideId;
}

std::int32_t Where(Player& player, const CL_InitGuideReq&, CL_InitGuideRsp& answer) {
    Tell(PlaceOf(player), answer);
    return OK;
}

std::int32_t GoOn(Player& player, const CL_FinishGuideReq& request, CL_FinishGuideRsp& answer) {
    const Place place = PlaceOf(player);
    if (place == Place{} || place != Place{request.StepId, request.BlockId, request.GuideId})
        return answer.CODE_ERROR;
    const Place next = player.Lobby().Tables().GetNext(place.StepId, place.BlockId, place.GuideId);
    Flags::Set(player, Guide::CurrentGuideStepIdKey, next.StepId);
    Flags::Set(player, Guide::CurrentGuideBlockIdKey, next.BlockId);
    Flags::Set(player, Guide::CurrentGuideIdKey, next == Place{} ? kDone : next.GuideId);
    Tell(next, answer);
    return OK;
}

std::int32_t FinishFirstSteps(Player& player, const CL_FinishFightGuideReq& request,
                              CL_FinishFightGuideRsp& answer) {
    if (request.Key != Guide::FightGuideKey) return answer.CODE_ERROR;
    Flags::Set(player, Guide::FightGuideKey, 1);
    return OK;
}

std::int32_t IsDone(Player& player, const CL_GuideCompleteReq&, CL_GuideCompleteRsp& answer) {
    answer.IsCompleted = PlaceOf(player) == Place{};
    return OK;
}

// Only people choose how a new role looks. Programs and tests send no wishes, and need no guide.
void GreetNewcomer(Player& player, const RoleBegan& news) {
    if (news.Wishes != nullptr) Flags::Set(player, kNewcomer, 1);
}

// All other roles can run already, also those that are older than the first steps.
void TrustOthers(Player& player, const EnteredGame&) {
    if (Flags::Get(player, kNewcomer) == 0 && Flags::Get(player, Guide::FightGuideKey) == 0)
        Flags::Set(player, Guide::FightGuideKey, 1);
}

}  // namespace

void AddGuides(Services& services) {
    services.Handle(Where);
    services.Handle(GoOn);
    services.Handle(FinishFirstSteps);
    services.Handle(IsDone);
    services.Lobby.On<RoleBegan>().Add(GreetNewcomer);
    services.Lobby.On<EnteredGame>().Add(TrustOthers);
}

}  // namespace Gate::Server
