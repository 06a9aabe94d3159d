#include "app/screens/story/StoryScene.h"

#include "app/core/Lang.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Varnis::Task;

StoryScene::StoryScene() {
    client_.Register<&StoryScene::OnSkip>(EventConstants::OnStoryOperaSkip, this);
}

Task<> StoryScene::Play(Lines lines) {
    Stop();
    isPlaying_ = true;
    co_await stay_.Wait(CloseCurtain());
    static_cast<void>(OpenCurtain());
    for (const std::int32_t id : *lines) {
        const auto line = Kavra::Data::GameDataManager::Instance().GetStoryOpera(id);
        if (!line)
            Log().Warn("Nobody knows line " + std::to_string(id) + " of the story");
        else if (!co_await stay_.Wait(Say(*line)))
            break;
    }
    FloatingTipsManager::Instance().DelDialogPop();
    isPlaying_ = false;
}

Task<> StoryScene::CloseCurtain() {
    const Varnis::TaskCompletionSource<> closed;
    FloatingTipsManager::Instance().ShowTurnRound([closed] { closed.TrySetResult(); });
    return closed.GetTask();
}

Task<> StoryScene::OpenCurtain() {
    co_await stay_.Wait(Utilities::Delay(1));
    FloatingTipsManager::Instance().CloseTurnRound();
}

Task<bool> StoryScene::Say(const Kavra::Data::Table::Data::T_StoryOpera& line) {
    line_ = {};
    const std::vector<std::string> portraits(line.RoleIcon->begin(), line.RoleIcon->end());
    FloatingTipsManager::Instance().CreateLongerDialogue(
        portraits, {line.Position->begin(), line.Position->end()}, {line.Scale->begin(), line.Scale->end()},
        std::string(line.Background), Lang(line.RoleName), Lang(line.Info),
        [line = line_] { line.TrySetResult(true); }, nullptr);
    return line_.GetTask();
}

void StoryScene::OnSkip() {
    if (isPlaying_) line_.TrySetResult(false);
}

void StoryScene::Stop() {
    stay_.End();
    // The curtain can still be opening when the scene has ended.
    FloatingTipsManager::Instance().StopTurnRound();
    if (std::exchange(isPlaying_, false)) FloatingTipsManager::Instance().DelDialogPop();
}

}  // namespace Quen
