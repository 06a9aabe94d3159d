#pragma once

#include "app/ui/UIBaseWnd.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "app/ui/widgets/CommonDialogBg.h"

namespace Quen {

// Asks the question in its CommonConfirmArgs.
class CommonConfirmWnd : public UIBaseWnd {
protected:
    void OnAwake() override;
    void OnHide() override { Answer(&CommonConfirmArgs::CancelAction); }
    Varnis::Task<> Refresh() override;

private:
    using Action = std::function<void()> CommonConfirmArgs::*;

    void Answer(Action action);

    Kui::Ref<CommonDialogBg> commonDialogBg_;
    // The dialog's own texts, for questions that leave them empty.
    std::string title_;
    std::string confirm_;
    std::string cancel_;
};

}  // namespace Quen
