#include "framework/uikit/nodes/ProgressBar.h"

#include <algorithm>
#include <cmath>

#include "framework/uikit/nodes/Loader.h"

namespace Kui {

void Gauge::SetValue(double value) {
    if (value == value_ || !Accepts(Vector2(static_cast<float>(value)), "value")) return;
    value_ = value;
    ShowValue();
}

void Gauge::SetRange(double minimum, double maximum) {
    if (!Accepts({static_cast<float>(minimum), static_cast<float>(maximum)}, "range")) return;
    minimum_ = minimum;
    maximum_ = maximum;
    ShowValue();
}

double Gauge::Share() const noexcept {
    if (maximum_ <= minimum_) return 1;
    return std::clamp((value_ - minimum_) / (maximum_ - minimum_), 0.0, 1.0);
}

Gauge::Way Gauge::FullBar() const {
    const auto bar = TryChild("bar");
    if (!bar || barLength_ < 0) return {0, Size().X};
    return {bar->Corner().X, barLength_ + bar->Growth().X};
}

void Gauge::ShowValue() {
    const auto bar = TryChild("bar");
    if (!bar) return;
    if (barLength_ < 0) barLength_ = bar->Size().X - bar->Growth().X;
    const auto share = static_cast<float>(Share());
    if (const auto loader = bar.As<Loader>(); loader && loader->Sweep() != Sweep::None)
        return loader->SetAmount(share);
    const float full = FullBar().Length;
    bar->SetVisible(share > 0);
    bar->SetSize({std::max(full * share, std::min(full, bar->Size().Y)), bar->Size().Y});
}

void Gauge::Build(const NodePlan& plan) {
    Component::Build(plan);
    value_ = plan.Value;
    SetRange(plan.Range.X, plan.Range.Y);
}

void Gauge::HearResize(const Vector2& formerSize) {
    Component::HearResize(formerSize);
    ShowValue();
}

}  // namespace Kui
