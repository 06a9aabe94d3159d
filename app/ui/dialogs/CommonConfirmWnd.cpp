#include "app/ui/dialogs/CommonConfirmWnd.h"

#include "framework/core/util/TextUtils.h"

namespace Quen {

Varnis::Task<> CommonConfirmWnd::OnAwake() {
    commonDialogBg_ = View()->Child<CommonDialogBg>("bg");
    title_ = commonDialogBg_->Title();
    confirm_ = commonDialogBg_->RightButton()->Text();
    cancel_ = commonDialogBg_->LeftButton()->Text();
    for (const auto& button : {commonDialogBg_->RightButton(), commonDialogBg_->MiddleButton()})
        button->OnClick().Add([this] { Answer(&CommonConfirmArgs::ConfirmAction); });
    commonDialogBg_->LeftButton()->OnClick().Add([this] { Answer(&CommonConfirmArgs::CancelAction); });
    InitView();
    co_return;
}

void CommonConfirmWnd::InitView() {
    const auto question = args.As<CommonConfirmArgs>();
    if (!question) return;
    const auto orElse = [](const std::string& text, const std::string& own) {
        return Varnis::CUtils::Trim(text).empty() ? own : text;
    };
    commonDialogBg_->SetTitle(orElse(question->Title, title_));
    commonDialogBg_->ButtonCount()->Select(question->type);
    commonDialogBg_->RightButton()->SetText(orElse(question->ConfirmBtnTxt, confirm_));
    commonDialogBg_->MiddleButton()->SetText(orElse(question->ConfirmBtnTxt, confirm_));
    commonDialogBg_->LeftButton()->SetText(orElse(question->CancelBtnTxt, cancel_));
    View()->Child("desTxt")->SetText(question->Des);
}

// Closing also closes all that was opened after this window, so the answer comes behind it.
void CommonConfirmWnd::Answer(Action action) {
    const auto question = args.As<CommonConfirmArgs>();
    if (!question) return;
    Close();
    if (const auto& call = (*question).*action) call();
}

void CommonConfirmWnd::Close() {
    UIBaseWnd::Close();
    args = nullptr;
}

Varnis::Ref<UIBaseWnd> MakeCommonConfirmWnd() {
    return Varnis::MakeRef<CommonConfirmWnd>();
}

}  // namespace Quen
