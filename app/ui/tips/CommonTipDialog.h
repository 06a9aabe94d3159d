#pragma once

#include <functional>
#include <string>

#include "app/ui/tips/FloatingPiece.h"

namespace Quen {

// Asks something that comes before everything else, as what to do without a connection.
class CommonTipDialog : public FloatingPiece {
public:
    using Call = std::function<void()>;

    // With `isonlyConf`, there is nothing to decide: the button in the corner then confirms as well, unless
    // it has a call of its own. Each runs behind the dialog's end, so that it can ask again.
    void Refresh(const std::string& title, const std::string& text, Call okCall, Call cancelCall,
                 bool isonlyConf);

protected:
    void Constructed() override;

private:
    void OnOkClick() { Answer(okCall_); }
    void OnCancelClick() { Answer(cancelCall_); }
    void Answer(const Call& call);

    Call okCall_;
    Call cancelCall_;
};

}  // namespace Quen
