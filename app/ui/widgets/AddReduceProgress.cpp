/*
 * Two buttons and outside callers share SetNum, which ignores anything outside 0 to MaxNum and
 * raises the event only for a real change.
 */
#include "app/ui/widgets/AddReduceProgress.h"

namespace Quen {

void AddReduceProgress::Constructed() {
    Child("addBtn")->OnClick().Add([this] { SetNum(num_ + 1); });
    Child("reduceBtn")->OnClick().Add([this] { SetNum(num_ - 1); });
}

void AddReduceProgress::SetNum(std::int64_t num) {
    // The number starts at -1, so a first SetNum(0) counts as a change and fills the text.
    if (num == num_ || num < 0 || num > MaxNum) return;
    num_ = num;
    Child("numTxt")->SetText(std::to_string(num));
    Raise(OnNumChange, num);
}

}  // namespace Quen
