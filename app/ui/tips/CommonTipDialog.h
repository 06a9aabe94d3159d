#pragma once

#include <functional>
#include <string>

#include "app/ui/tips/FloatingPiece.h"

namespace Quen {

// A question that comes before everything else, such as what to do without a connection.
class CommonTipDialog : public FloatingPiece {
public:
    using Call = std::function<void()>;

    // With `isonlyConf` there is only one button to confirm. The closing button then calls `okCall` as well,
    // unless there is a `cancelCall`. Each runs after the dialog has closed, so that it can open the dialog
    // again.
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
