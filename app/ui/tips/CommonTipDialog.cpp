#include "app/ui/tips/CommonTipDialog.h"

#include <utility>

#include "framework/uikit/nodes/Button.h"

namespace Quen {

void CommonTipDialog::Constructed() {
    for (const std::string_view name : {"okBtn", "onlyConfBtn"}) {
        const auto button = Child<Kui::Button>(name);
        button->OnClick().Add<&CommonTipDialog::OnOkClick>(this);
        button->SetCallsForFocus(true);
    }
    for (const auto& button : {Child("cancelBtn"), CloseButton()})
        button->OnClick().Add<&CommonTipDialog::OnCancelClick>(this);
}

void CommonTipDialog::Refresh(const std::string& title, const std::string& text, Call okCall, Call cancelCall,
                              bool isonlyConf) {
    Controller("isOnlyConf")->Select(isonlyConf ? 1 : 0);
    okCall_ = std::move(okCall);
    cancelCall_ = cancelCall || !isonlyConf ? std::move(cancelCall) : okCall_;
    Child("infoTxt")->SetText(text);
    Frame()->SetText(title);
}

void CommonTipDialog::Answer(const Call& call) {
    const Call answer = call;
    okCall_ = nullptr;
    cancelCall_ = nullptr;
    Hide();
    if (answer) answer();
}

}  // namespace Quen
