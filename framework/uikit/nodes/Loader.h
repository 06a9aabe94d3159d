#pragma once

#include "framework/uikit/nodes/Image.h"

namespace Kui {

// Shows whatever picture code names, in its own area: as a whole, or filling it.
class Loader : public Image {
public:
    Kui::Fill Fill() const noexcept { return fill_; }
    void SetFill(Kui::Fill fill);

    void Draw(Canvas& canvas) override;

protected:
    void Build(const NodePlan& plan) override;

private:
    Kui::Fill fill_ = Kui::Fill::Whole;
};

}  // namespace Kui
