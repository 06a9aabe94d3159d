#pragma once

#include <functional>
#include <map>
#include <memory>

#include "framework/uikit/motion/Tweens.h"
#include "framework/uikit/nodes/Node.h"

namespace Kui {

// Scrolls content that is larger than its component. A finger drags it, and it runs on a little; the wheel
// turns it; code puts it anywhere (Component::Scrolling).
//
//     rules->Scrolling()->ScrollToShare({0, 0});
//
// Places are in units from the upper left corner of the content. Those that code sets are kept within the
// content. With `moves` one sees the content move, in real time.
class Scroller : public std::enable_shared_from_this<Scroller> {
public:
    Scroller(Component& component, Scrolls ways) : component_(&component), ways_(ways) {}
    ~Scroller();

    const Vector2& Place() const noexcept { return place_; }
    // Where the content will come to rest, as far as that is known now.
    Vector2 Goal() const { return IsMoving() ? Inside(target_()) : place_; }
    void ScrollTo(const Vector2& place, bool moves = false);
    // The furthest place. (0, 0) if everything fits.
    Vector2 Range() const;

    // The place as shares of the range, from 0 to 1.
    Vector2 Share() const;
    void ScrollToShare(const Vector2& share, bool moves = false);

    // Scrolls until this area of the content is visible, or as much of it as fits.
    void Show(const Rectangle& area);

    // True while the content moves by the wheel, by code, or after a finger was lifted.
    bool IsMoving() const noexcept { return motion_ && motion_->IsRunning(); }

    // ---- For the toolkit

    using Target = std::function<Vector2()>;
    // Scrolls to a place that may change on the way, since rows get their sizes when they come into view.
    void Follow(Target target, bool moves);
    // Something before the visible part has grown by `more`. The visible part stays where it is on the
    // screen.
    void Shift(const Vector2& more) noexcept;
    // Call this after the component or its content has become smaller.
    void KeepInside();

    void HearTouch(TouchPhase phase, const Touch& touch);
    // False if the content cannot go further in that direction.
    bool HearWheel(const Vector2& notches);
    // Called when the component is disposed, or gets another scroller or none.
    void Close();

private:
    bool IsAcross() const noexcept { return ways_ != Scrolls::Down; }
    bool IsDown() const noexcept { return ways_ != Scrolls::Across; }
    Vector2 Inside(const Vector2& place) const;
    void Place(const Vector2& place);
    void Settle(const Target& target);
    void Move(Target target, double seconds, Ease ease);
    void MoveToGoal(const Vector2& goal, double seconds, Ease ease);
    void StopMoving();

    void Begin(const Touch& touch);
    void Take(const Touch& touch);
    void Drag(const Touch& touch);
    void Release();
    // Whether a finger that has moved this far wants to scroll.
    bool IsMeant(const Vector2& way) const;

    Component* component_;
    const Scrolls ways_;
    Vector2 place_;
    Ref<Tween> motion_;
    Target target_;
    Vector2 goal_;  // where the wheel, or a finger that was lifted, leads
    bool isByWheel_ = false;

    // Where the fingers are that can drag. While one of them does, it is the only one.
    std::map<std::int64_t, Vector2> fingers_;
    bool isDragged_ = false;
    Vector2 speed_;  // in units a second
    Vector2 moved_;  // since `measured_`
    double measured_ = 0;
};

}  // namespace Kui
