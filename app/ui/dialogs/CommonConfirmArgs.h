#pragma once

#include <functional>
#include <string>

#include "app/core/IArgs.h"

namespace Quen {

// A question to the player. Empty texts leave those of the dialog.
//
//     const auto args = MakeRef<CommonConfirmArgs>();
//     args->Des = "真的要退出吗？";
//     args->type = 2;
//     args->ConfirmAction = [] { Leave(); };
//     UIManager::Instance().OpenUI(UITag::CommonConfirm, args);
struct CommonConfirmArgs final : IArgs {
    std::string Title;
    // Can have markup. Text that players have typed must go through Kui::AsWritten.
    std::string Des;
    int type = 0;  // number of buttons
    std::string ConfirmBtnTxt;
    std::string CancelBtnTxt;
    // One of the two runs, after the dialog has closed, so that it can open other windows. If the dialog
    // closes without an answer, that is CancelAction.
    std::function<void()> ConfirmAction;
    std::function<void()> CancelAction;
};

}  // namespace Quen
