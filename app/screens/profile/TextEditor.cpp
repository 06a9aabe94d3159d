#include "app/screens/profile/TextEditor.h"

#include "app/core/GameGlobal.h"
#include "app/core/YiDunManager.h"
#include "app/screens/account/LastPlayer.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/LetterCount.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonDialogBg.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/util/NumberText.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::ClientUpdateNameResponse;
using Varnis::Task;

namespace {

constexpr int kLongestSign = 30;

struct Price {
    std::int32_t Item = 0;
    std::int64_t Count = 0;
};
Price PriceOfName() {
    const auto row = GameDataManager::Instance().GetCommon("RenameCost");
    Price price;
    if (row && Varnis::TryParseNumber(row->Value2, price.Count)) price.Item = row->Value1;
    return price;
}

}  // namespace

void TextEditor::OnAwake() {
    input_ = Part<Kui::TextInput>("input/content");
    input_->On(Kui::Events::Changed).Add([this] { ShowCount(); });
    OnTap("bg/leftButton", [this] { Hide(); });
    OnTap("bg/rightButton", [this] { return Change(); });
    OnEnter("input/content", "bg/rightButton");
}

Task<> TextEditor::Refresh() {
    const bool isName = kind_ == Kind::Name;
    SetPage("viewType", isName ? "name" : "sign");
    Part<CommonDialogBg>("bg")->SetTitle(Lang(isName ? "修改昵称" : "修改签名"));
    input_->SetLongestText(isName ? Kavra::Data::Info::RoleName::MAX_LENGTH : kLongestSign);
    input_->SetText("");
    ShowCount();
    const Price price = PriceOfName();
    Part<CommonItem>("cost_item")->InitCommonItem(price.Item, price.Count);
    co_return;
}

void TextEditor::ShowCount() const {
    Part("countTxt")->SetText(LetterCount(*input_));
}

// Reads the text before the first wait: only what was checked may be sent.
Task<> TextEditor::Change() {
    auto& tips = FloatingTipsManager::Instance();
    const std::string text = input_->Text();
    const bool isName = kind_ == Kind::Name;
    const auto character = GameGlobal::CharacterModule();
    if (text.find_first_not_of(" \t\u3000") == std::string::npos) co_return tips.Fire("输入不能为空");
    if (!co_await Here(YiDunManager::Instance().CheckChangeName(text, character->RoleInfo)))
        co_return tips.FireBanText();
    constexpr std::int32_t kAskName = 101, kAskSign = 121;
    const Price price = PriceOfName();
    const std::string question(GameDataManager::Instance().GetAlertConstans(isName ? kAskName : kAskSign));
    if (!co_await Ask(Lang(question, Utilities::GetItemCountStr(price.Item, price.Count)))) co_return;
    if (isName) {
        const auto reply = co_await Here(character->ChangeNameRequest(text));
        if (reply.Code() == ClientUpdateNameResponse::CODE_ERROR_NAME_EXIST)
            tips.Fire("该昵称已存在,修改失败");
        if (!reply.IsSuccess()) co_return;
        LastPlayer::Keep(*GameGlobal::Client());
    } else if (!co_await Here(character->ChangeSignRequest(text))) {
        co_return;
    }
    tips.Fire("修改成功。");
    Hide();
}

}  // namespace Quen
