#pragma once

#include <functional>
#include <memory>

#include "framework/uikit/motion/Tweens.h"
#include "framework/uikit/nodes/Node.h"

namespace Kui {

// Moves what lies in a component and is larger than that: a finger drags it, and it runs on a little; the
// wheel turns it; code puts it anywhere (Component::Scrolling).
//
//     rules->Scrolling()->ScrollToShare({0, 0});
//
// Places are counted in units from the upper left corner of what is there, and always lie inside. With
// `moves` one sees it go there, in real time.
class Scroller : public std::enable_shared_from_this<Scroller> {
public:
    Scroller(Component& component, Scrolls ways) : component_(&component), ways_(ways) {}
    ~Scroller();

    const Vector2& Place() const noexcept { return place_; }
    // Where it comes to rest, as far as one knows now.
    Vector2 Goal() const { return IsMoving() ? Inside(target_()) : place_; }
    void ScrollTo(const Vector2& place, bool moves = false);
    // The furthest place. (0, 0) when everything fits.
    Vector2 Range() const;

    // As shares of the range, from 0 to 1.
    Vector2 Share() const;
    void ScrollToShare(const Vector2& share, bool moves = false);

    // So far that one sees this area of what is there, as much of it as there is room for.
    void Show(const Rectangle& area);

    // The wheel, code or a finger that has left moves it.
    bool IsMoving() const noexcept { return motion_ && motion_->IsRunning(); }

    // ---- For the toolkit

    using Target = std::function<Vector2()>;
    // To a place that may become another one on the way, since rows get their sizes when they come into view.
    void Follow(Target target, bool moves);
    // Something above what one sees has grown: it stays where it is on the screen.
    void Shift(const Vector2& more) noexcept;
    // After the component or its content has become smaller.
    void KeepInside();

    void HearTouch(TouchPhase phase, const Touch& touch);
    // False when there is nothing more in that direction.
    bool HearWheel(const Vector2& notches);
    // The component ends.
    void Close();

private:
    static constexpr std::int64_t None = INT64_MIN;

    bool IsAcross() const noexcept { return ways_ != Scrolls::Down; }
    bool IsDown() const noexcept { return ways_ != Scrolls::Across; }
    Vector2 Inside(const Vector2& place) const;
    void Place(const Vector2& place);
    void Settle(const Target& target);
    void Move(Target target, double seconds, Ease ease);
    void MoveToGoal(const Vector2& goal, double seconds, Ease ease);
    void StopMoving();

    void Begin(const Touch& touch);
    void Drag(const Touch& touch);
    void Release();
    // Whether a finger that has gone so far wants to scroll.
    bool IsMeant(const Vector2& way) const;

    Component* component_;
    const Scrolls ways_;
    Vector2 place_;
    Ref<Tween> motion_;
    Target target_;
    Vector2 goal_;  // of the wheel, and of a finger that has left
    bool isByWheel_ = false;

    std::int64_t finger_ = None;
    bool isDragged_ = false;
    Vector2 fingerPlace_;
    Vector2 speed_;  // in units a second
    Vector2 moved_;  // since `measured_`
    double measured_ = 0;
};

}  // namespace Kui
