#include "app/screens/hud/ChatLayer.h"

#include <algorithm>
#include <charconv>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/hud/ScreenPlaces.h"
#include "app/ui/Utilities.h"
#include "client/modules/MatchModule.h"
#include "framework/engine/driver/EngineHelper.h"
#include "framework/uikit/text/TextField.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Engine3D::EngineHelper::GetOrAddComponent;

namespace {

enum EntryType : std::int32_t { Phrase, Picture };

}  // namespace

ChatLayer::ChatLayer(Kui::Ref<Kui::Component> layer, Kui::Ref<Kui::Node> clock)
    : layer_(std::move(layer)), clock_(std::move(clock)) {
    client_.Register<&ChatLayer::OnRoomChat>(Kavra::Client::EventConstants::OnRoomChat, this);
}

void ChatLayer::OnRoomChat() {
    const auto& call = *GameGlobal::Client()->MatchModule;
    const auto entry = GameDataManager::Instance().RaceChatTemplate.Get(call.RaceChatIndex);
    const auto speaker = ToDigitId(call.RaceChatRoleId);
    if (!entry || !speaker || (call.RaceChatType != Phrase && call.RaceChatType != Picture))
        return Log().WarnFormat("A runner calls what nobody knows: {0}, {1}", call.RaceChatType,
                                call.RaceChatIndex);
    const Fight::FightController* const controller = Fight::FightBase::FightCtrl();
    const auto anchor = controller ? controller->GetChatTransform(*speaker) : nullptr;
    if (!anchor) return;

    anchor->SetActive(true);
    const Engine::Handle<ChatSceneComp> count = GetOrAddComponent<ChatSceneComp>(*anchor);
    count->HideTicker();
    const Kui::Ref<Kui::Component> view = BubbleOf(count).View;
    view->Controller("type")->Select(call.RaceChatType == Picture ? 1 : 0);
    if (call.RaceChatType == Picture) {
        view->SetSize({136, 136});
        view->Child("Icon")->SetIcon(Utilities::GetItemUrl(UITag::Common, std::string(entry->Icon)));
    } else {
        constexpr float kMargins = 64;
        const auto text = view->Child<Kui::TextField>("Text");
        text->SetText(GameDataManager::Lang(entry->Info));
        view->SetSize({text->Size().X + kMargins, 88});
    }
}

// The speaker's bubble. If there is none, it takes a hidden one of somebody else, or makes one.
ChatLayer::Bubble& ChatLayer::BubbleOf(const Engine::Handle<ChatSceneComp>& speaker) {
    auto found = std::ranges::find(bubbles_, speaker, &Bubble::Speaker);
    if (found == bubbles_.end())
        found =
            std::ranges::find_if(bubbles_, [](const Bubble& bubble) { return !bubble.View->IsVisible(); });
    if (found == bubbles_.end()) {
        found = bubbles_.insert(found, {Utilities::GetGComponent(UITag::GameHUD, "ChatBubble"), speaker});
        layer_->AddChild(found->View);
        found->View->SetVisible(false);
    }
    found->Speaker = speaker;
    return *found;
}

void ChatLayer::Update() {
    constexpr float kGap = 8;
    const float highest = clock_->Position().Y + clock_->Size().Y + kGap;
    for (const Bubble& bubble : bubbles_) {
        Kui::Vector2 place;
        const bool isShown =
            bubble.Speaker && bubble.Speaker->Object().IsActive() &&
            Utilities::GetUIPosFrom3D(bubble.Speaker->Object().Transform().Position(), place);
        bubble.View->SetVisible(isShown);
        if (!isShown) continue;
        place = FromScreen(*layer_, place);
        place.Y = std::max(place.Y, highest - bubble.View->Child("face")->Position().Y);
        bubble.View->SetPosition(place);
    }
}

}  // namespace Quen
