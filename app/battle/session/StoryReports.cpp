#include "app/battle/session/StoryReports.h"

#include <algorithm>

#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/StoryModeModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "platform/engine/Application.h"

namespace Quen {

using Varnis::Task;

namespace {

using Client = Varnis::Ref<GameGlobal::KavraClient>;

// If a result arrives twice, the server counts it once. The time is 0, since only time trials report one.
Task<> TellServer(Client client, StoryReports::Result result) {
    co_await client->MatchModule->C2S_ClientSingleGameRequest(false, result->MapId, 0);
    if (result->IsWin)
        co_await client->StoryModeModule->ClearLevelPoint(result->PointId, StoryConditions::kLevel);
}

Task<bool> CollectPrize(const Client& client, const StoryModeArgs& result) {
    if (!result.IsWin && result.StoodStill) return Task<bool>::FromResult(false);
    auto& story = *client->StoryModeModule;
    return result.IsWin ? story.ReceiveLevelPointStar(result.PointId, Varnis::ArrayOf(result.CompeteCondId),
                                                      StoryConditions::kLevel)
                        : story.ReceiveLevelPointFailReward(result.PointId, StoryConditions::kLevel);
}

}  // namespace

void StoryReports::Add(const Result& result) {
    reports_.push_back({GameGlobal::CharacterModule()->GetRoleId(), result});
}

Task<> StoryReports::Begin(bool collects) {
    sending_.End();
    if (!end_) end_.emplace();
    const Task<> end = end_->GetTask();
    static_cast<void>(Send(collects));
    return end;
}

Task<> StoryReports::Send(bool collects) {
    // In seconds. The server ignores a game that follows within five.
    constexpr double kBetweenTwo = 5.1;
    const Engine::FrameLoop& loop = Engine::Application::Current().Loop();
    const Client client = GameGlobal::Client();
    const auto isHis = [role = client->CharacterModule->GetRoleId()](const Report& report) {
        return report.Role == role;
    };
    try {
        for (auto next = reports_.begin(); next != reports_.end();) {
            if (!isHis(*next)) {
                ++next;
                continue;
            }
            if (!next->IsTold) {
                const auto early = static_cast<float>(next_ - loop.GameSeconds());
                if (early > 0) co_await sending_.Wait(Utilities::Delay(early));
                co_await sending_.Wait(TellServer(client, next->Result));
                next_ = loop.GameSeconds() + kBetweenTwo;
                next->IsTold = true;
            }
            // The server remembers the last game only, so the prizes of earlier games are collected before
            // the next one is told.
            const bool isLast = std::none_of(std::next(next), reports_.end(), isHis);
            if (isLast && !collects) break;
            co_await sending_.Wait(CollectPrize(client, *next->Result));
            next = reports_.erase(next);
        }
    } catch (const std::exception& exception) {
        Log().Warn(std::string("a game of the story waits for the server: ") + exception.what());
    }
    std::exchange(end_, std::nullopt)->SetResult();
}

}  // namespace Quen
