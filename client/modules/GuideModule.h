#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/role/Progress.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client::Modules {

// Where the player is in the tutorial: a step of a block of a guide. The server keeps it. As long as the
// account has no role, the client goes on without the server.
class GuideModule : public ServiceModule {
public:
    explicit GuideModule(KavraClient& client) : ServiceModule(client) { Begin(); }

    std::int32_t CurrentGuideId;
    std::int32_t CurrentGuideBlockId;
    std::int32_t CurrentGuideStepId;

    // Takes the place in the tutorial over from the server.
    Varnis::Task<bool> InitGuide();
    // Ends the current step and goes on to the next. False when the server refuses.
    Varnis::Task<bool> FinishGuide();
    Varnis::Task<bool> IsGuideComplete();
    // Whether a new player still has to run the first practice, which has a course of its own. It is no step
    // of the tutorial.
    Varnis::Task<bool> IsFightGuider();
    // Tells the server that the player has run this practice, or left it. False when the server has not
    // confirmed it, and has to be told again.
    Varnis::Task<bool> FinishFightGuide();
    bool HasToTellFightGuide() const noexcept { return hasToTellFightGuide_; }
    // Whether the current step of the tutorial is the first race.
    bool IsFightGuide() const;

    Varnis::Ref<Data::Info::CL_FinishFightGuideReq> last_CL_FinishFightGuideReq =
        Varnis::MakeRef<Data::Info::CL_FinishFightGuideReq>();
    Varnis::Ref<Data::Info::CL_FinishGuideReq> last_CL_FinishGuideReq =
        Varnis::MakeRef<Data::Info::CL_FinishGuideReq>();
    Varnis::Ref<Data::Info::CL_InitGuideReq> last_CL_InitGuideReq =
        Varnis::MakeRef<Data::Info::CL_InitGuideReq>();
    Varnis::Ref<Data::Info::CL_GuideCompleteReq> last_CL_GuideCompleteReq =
        Varnis::MakeRef<Data::Info::CL_GuideCompleteReq>();

protected:
    void Disposing() override { Begin(); }

private:
    void Begin();
    void Go(std::int32_t step, std::int32_t block, std::int32_t guide);

    bool hasToTellFightGuide_ = false;
};

}  // namespace Kavra::Client::Modules
