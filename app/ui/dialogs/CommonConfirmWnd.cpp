#include "app/ui/dialogs/CommonConfirmWnd.h"

#include <utility>

#include "framework/core/util/TextUtils.h"

namespace Quen {

void CommonConfirmWnd::OnAwake() {
    commonDialogBg_ = Part<CommonDialogBg>("bg");
    title_ = commonDialogBg_->Title();
    confirm_ = commonDialogBg_->RightButton()->Text();
    cancel_ = commonDialogBg_->LeftButton()->Text();
    for (const auto& button : {commonDialogBg_->RightButton(), commonDialogBg_->MiddleButton()})
        OnTap(button, [this] { Answer(&CommonConfirmArgs::ConfirmAction); });
    OnTap(commonDialogBg_->LeftButton(), [this] { Answer(&CommonConfirmArgs::CancelAction); });
}

Varnis::Task<> CommonConfirmWnd::Refresh() {
    const auto question = args.As<CommonConfirmArgs>();
    if (!question) co_return;
    const auto orElse = [](const std::string& text, const std::string& own) {
        return Varnis::CUtils::Trim(text).empty() ? own : text;
    };
    commonDialogBg_->SetTitle(orElse(question->Title, title_));
    commonDialogBg_->ButtonCount()->Select(question->type);
    commonDialogBg_->RightButton()->SetText(orElse(question->ConfirmBtnTxt, confirm_));
    commonDialogBg_->MiddleButton()->SetText(orElse(question->ConfirmBtnTxt, confirm_));
    commonDialogBg_->LeftButton()->SetText(orElse(question->CancelBtnTxt, cancel_));
    Part("desTxt")->SetText(question->Des);
}

// Only the first answer counts, since `args` is null afterwards. The action runs after Close, which would
// otherwise close what the action opens.
void CommonConfirmWnd::Answer(Action action) {
    const auto question = std::exchange(args, nullptr).As<CommonConfirmArgs>();
    if (!question) return;
    Close();
    if (const auto& call = (*question).*action) call();
}

Varnis::Ref<UIBaseWnd> MakeCommonConfirmWnd() {
    return Varnis::MakeRef<CommonConfirmWnd>();
}

}  // namespace Quen
