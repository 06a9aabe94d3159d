#include "app/screens/hud/RaceChat.h"

#include "app/core/GameGlobal.h"
#include "app/ui/Utilities.h"
#include "client/modules/MatchModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;

RaceChat::RaceChat(const Kui::Ref<Kui::Component>& chatContent)
    : raceChatCharList_(chatContent->Child<Kui::List>("chatCharList")),
      raceChatEmoList_(chatContent->Child<Kui::List>("chatEmoList")) {
    raceChatCharList_.SetVirtualList({}, [](int, std::int32_t id, const Ref<GContent>& row) {
        const auto phrase = GameDataManager::Instance().RaceChatTemplate.Get(id);
        (row > "infoTxt")->text(phrase ? GameDataManager::Lang(phrase->Info) : "");
        SendOnClick(row, id);
    });
    raceChatEmoList_.SetVirtualList({}, [](int, const Emo& emo, const Ref<GContent>& row) {
        (row > "iconLoader")->url(Utilities::GetItemUrl(UITag::Common, std::string(emo.Icon)));
        SendOnClick(row, emo.Id);
    });
    const auto select = [&](const char* tab, int page) {
        chatContent->Child(tab)->OnClick().Add(
            [pages = chatContent->Controller("showChatEmo"), page] { pages->Select(page); });
    };
    select("chatCharBtn", 0);
    select("chatEmoBtn", 1);
}

void RaceChat::Refresh() {
    const auto local = GameGlobal::LocalDataModule();
    raceChatCharList_.Refresh(local ? local->LoadQuickChat() : std::vector<std::int32_t>());
    raceChatEmoList_.Refresh(GameDataManager::Instance().RaceChatEmoInfo);
}

void RaceChat::SendOnClick(const Ref<GContent>& row, std::int32_t id) {
    Kui::EventListener& click = (row > "clickBtn")->onClick();
    click.Clear();
    const auto entry = GameDataManager::Instance().RaceChatTemplate.Get(id);
    if (entry) click.Add([type = entry->Type, id] { ChatMsgSend(type, id); });
}

void RaceChat::ChatMsgSend(std::int32_t type, std::int32_t index) {
    static_cast<void>(GameGlobal::Client()->MatchModule->C2S_CLRaceChatReq(type, index));
}

}  // namespace Quen
