#pragma once

#include "framework/core/threading/Task.h"
#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Image.h"

namespace Kui {

// Shows whatever picture code names, in its own area: as a whole, or filling it. It can show a part that
// grows with its amount, as the time that a skill still needs.
//
// Addresses that do not begin with "ui://" are the business of a class that is made in its place
// (Packages::BindLoader).
class Loader : public Image {
public:
    void SetIcon(const std::string& address) override;

    Kui::Fill Fill() const noexcept { return fill_; }
    void SetFill(Kui::Fill fill);
    Kui::Sweep Sweep() const noexcept { return sweep_; }
    void SetSweep(Kui::Sweep sweep);
    // From 0 to 1. Without a sweep it changes nothing.
    float Amount() const noexcept { return amount_; }
    void SetAmount(float amount);

    void Draw(Canvas& canvas) override;

protected:
    using External = std::shared_ptr<const Kui::Picture>;

    // Gives the picture, now or later; null when there is none. It is shown when no other address has been
    // set meanwhile, and let go when nothing shows it any more.
    virtual Varnis::Task<External> LoadExternal(std::string address);

    void Build(const NodePlan& plan) override;

private:
    Varnis::Task<void> ShowExternal(std::string address);
    void Cut(Rectangle& area, Canvas::Part& part) const;

    Kui::Fill fill_ = Kui::Fill::Whole;
    Kui::Sweep sweep_ = Kui::Sweep::None;
    float amount_ = 1;
};

}  // namespace Kui
