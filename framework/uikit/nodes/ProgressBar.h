#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Kui {

// Shows how far a value has come in its range. The child "bar" is full as its source has it. It gets shorter,
// but never shorter than high, so that its ends stay round; a loader with a sweep shows a part of its picture
// instead. Each is optional.
class Gauge : public Component {
public:
    // As it was set, also when it lies outside of the range.
    double Value() const noexcept { return value_; }
    void SetValue(double value);
    double Minimum() const noexcept { return minimum_; }
    double Maximum() const noexcept { return maximum_; }
    void SetMaximum(double maximum) { SetRange(minimum_, maximum); }
    void SetRange(double minimum, double maximum);
    // From 0 to 1. A range without length is full.
    double Share() const noexcept;

    // ---- For the toolkit

    virtual void ShowValue();

protected:
    void Build(const NodePlan& plan) override;
    void HearResize(const Vector2& formerSize) override;

    // Where the bar begins, and how long it is when it is full.
    struct Way {
        float Start = 0, Length = 0;
    };
    Way FullBar() const;

private:
    double value_ = 0;
    double minimum_ = 0;
    double maximum_ = 100;
    float barLength_ = -1;  // in its source; less than 0 until it is known
};

class ProgressBar : public Gauge {};

}  // namespace Kui
