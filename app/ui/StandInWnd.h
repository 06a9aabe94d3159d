#pragma once

#include "app/ui/UIBaseWnd.h"

namespace Quen {

// Takes the place of a window that nobody has written yet: the name of its tag, and a way back.
class StandInWnd : public UIBaseWnd {
public:
    UITag PackageTag() const override { return UITag::Common; }
    std::string ContentName() const override { return "StandInWnd"; }

protected:
    void OnAwake() override;
};

}  // namespace Quen
