#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Kui {

// Shows how far a value has come in its range. The child "bar" has its full length in the source. For smaller
// values it gets shorter, but never shorter than it is high, so that its ends stay round. If it is a loader
// with a sweep, it shows a part of its picture instead. It may be missing.
class Gauge : public Component {
public:
    // Keeps what was set, even if that lies outside the range.
    double Value() const noexcept { return value_; }
    void SetValue(double value);
    double Minimum() const noexcept { return minimum_; }
    double Maximum() const noexcept { return maximum_; }
    void SetMaximum(double maximum) { SetRange(minimum_, maximum); }
    void SetRange(double minimum, double maximum);
    // The share of the range that the value has reached, from 0 to 1. A range without length counts as full.
    double Share() const noexcept;

    // ---- For the toolkit

    virtual void ShowValue();

protected:
    void Build(const NodePlan& plan) override;
    void HearResize(const Vector2& formerSize) override;

    // Where the bar begins, and how long it is when it is full, in units.
    struct Way {
        float Start = 0, Length = 0;
    };
    Way FullBar() const;

private:
    double value_ = 0;
    double minimum_ = 0;
    double maximum_ = 100;
    float barLength_ = -1;  // the full length in the source; negative until it is known
};

class ProgressBar : public Gauge {};

}  // namespace Kui
