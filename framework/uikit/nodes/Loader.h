#pragma once

#include "framework/core/threading/Task.h"
#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Image.h"

namespace Kui {

// Shows any picture that code names: as a whole, or filling the loader's area. It can also show only a part
// that grows with the amount, such as the time that a skill still needs.
//
// Addresses that do not begin with "ui://" are loaded by a derived class, see Packages::BindLoader.
class Loader : public Image {
public:
    void SetIcon(const std::string& address) override;

    Kui::Fill Fill() const noexcept { return fill_; }
    void SetFill(Kui::Fill fill);
    Kui::Sweep Sweep() const noexcept { return sweep_; }
    void SetSweep(Kui::Sweep sweep);
    // How much of the picture shows, from 0 to 1. Has no effect without a sweep.
    float Amount() const noexcept { return amount_; }
    void SetAmount(float amount);

    void Draw(Canvas& canvas) override;

protected:
    using External = std::shared_ptr<const Kui::Picture>;

    // Returns the picture, at once or later; null if there is none. It is only shown if no other address was
    // set meanwhile, and released when nothing shows it any more.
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
