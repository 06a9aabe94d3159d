#include "app/game/PlayMoney.h"

#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"

namespace Quen {

using Publisher::SdkStandIn;

void AnswerPublisher(SdkStandIn& sdk, SdkStandIn::Screen screen) {
    if (screen != SdkStandIn::Screen::Payment) return SdkStandIn::AgreeToAll(sdk, screen);
    const auto question = Varnis::MakeRef<CommonConfirmArgs>();
    question->Title = Lang("假装付款");
    question->Des = Lang("play_money", sdk.Asked().Product, sdk.Asked().Price);
    question->type = 2;
    question->ConfirmBtnTxt = Lang("付款");
    question->CancelBtnTxt = Lang("不买了");
    question->ConfirmAction = [&sdk] { sdk.Pay(); };
    UIManager::Instance().OpenUI(UITag::CommonConfirm, question);
}

}  // namespace Quen
