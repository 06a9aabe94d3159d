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
    // With markup. What players typed stands in it by Kui::AsWritten.
    std::string Des;
    int type = 0;  // how many buttons
    std::string ConfirmBtnTxt;
    std::string CancelBtnTxt;
    // One of them runs, once the dialog is closed, so that it can open what it wants. Whatever closes the
    // dialog without a yes is a no.
    std::function<void()> ConfirmAction;
    std::function<void()> CancelAction;
};

}  // namespace Quen
