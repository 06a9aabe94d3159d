#pragma once

#include <functional>
#include <string>

#include "app/core/IArgs.h"

namespace Quen {

// A question to the player. What is empty stays as the dialog has it.
//
//     const auto args = MakeRef<CommonConfirmArgs>();
//     args->Des = "真的要退出吗？";
//     args->type = 2;
//     args->ConfirmAction = [] { Leave(); };
//     UIManager::Instance().OpenUI(UITag::CommonConfirm, args);
struct CommonConfirmArgs final : IArgs {
    std::string Title;
    std::string Des;  // with markup
    int type = 0;     // how many buttons
    std::string ConfirmBtnTxt;
    std::string CancelBtnTxt;
    // They run when the dialog is closed, so that they can open what they want. The button in the corner runs
    // neither.
    std::function<void()> ConfirmAction;
    std::function<void()> CancelAction;
};

}  // namespace Quen
