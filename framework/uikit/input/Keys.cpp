/*
 * Turns key changes into moves of the focus, scrolling and presses at the middle of a node. Hear
 * sorts the keys: Tab goes to MoveOn, arrows to MoveTowards, and keys that tap look for a button
 * and hand it to Press, which begins a touch that the release of the same key ends. Moves by keys
 * end in Take, which turns the ring on and notes a former focus that cannot be touched now.
 * WatchFocus, run in each frame, goes back to the latest of those that can be touched again. The
 * tree is searched anew for each key, so no list of nodes can become stale.
 */
#include "framework/uikit/input/Keys.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

using ::Window::Key;

namespace {

// Finds all nodes that can take the focus, from the lowest to the topmost. That is the order of the sources,
// in which one reads them, too.
void AddReachable(Root& root, const Component& component, std::vector<Ref<Node>>& found) {
    for (const Ref<Node>& child : component.Children()) {
        // A hidden or untouchable child cuts off all that is below it. One that merely fails
        // CanTouch is still searched, since its children are tested for themselves.
        if (!child->Shows() || !child->IsTouchable()) continue;
        if (child->TakesFocus() && root.CanTouch(*child)) found.push_back(child);
        if (const auto* const inner = dynamic_cast<const Component*>(child.Get()))
            if (inner->LetsFocusIn()) AddReachable(root, *inner, found);
    }
}

std::vector<Ref<Node>> Reachable(Root& root) {
    std::vector<Ref<Node>> found;
    AddReachable(root, root, found);
    // Buttons that lead back come last, since a player who has just opened a window does not want to leave it
    // first.
    std::ranges::stable_partition(found, [](const Ref<Node>& node) {
        const auto button = node.As<Button>();
        return !button || !button->AnswersBack();
    });
    return found;
}

Vector2 MiddleOf(const Node& node) {
    return node.ToScreen(node.Size() * 0.5f);
}

// Scrolls the lists and pages around the focus, so that what comes next in that direction can take it.
void ScrollOn(const Node& focus, const Vector2& way) {
    constexpr float Distance = 24;
    // For a focus of 100 x 40 and the way right, this is (124, 0), so the area becomes 224 wide.
    // To the left it is (-124, 0), and the area also starts 124 earlier. The focus itself stays
    // inside the area in both cases.
    const Vector2 more = way * (focus.Size() + Vector2(Distance));
    for (Ref<Component> outer = focus.Parent(); outer; outer = outer->Parent()) {
        if (!outer->Scrolling()) continue;
        Rectangle area = focus.To(*outer)(Rectangle(0, 0, focus.Size().X, focus.Size().Y));
        area.X += outer->Scrolled().X + std::min(more.X, 0.0f);
        area.Y += outer->Scrolled().Y + std::min(more.Y, 0.0f);
        area.Width += std::abs(more.X);
        area.Height += std::abs(more.Y);
        outer->Scrolling()->Show(area);
    }
}

// Scrolls the topmost list or page that a finger could scroll in that direction.
bool ScrollTopmost(Root& root, const Component& component, const Vector2& way) {
    for (int i = component.ChildCount() - 1; i >= 0; --i) {
        const auto child = component.ChildAt(i).As<Component>();
        if (!child || !child->Shows() || !child->IsTouchable() || !child->LetsFocusIn()) continue;
        // Inner lists come before the ones around them. An outer one gets its turn only if nothing
        // inside it took the scrolling.
        if (ScrollTopmost(root, *child, way)) return true;
        const auto scroller = child->Scrolling();
        const bool canScroll = scroller && (way.X != 0 ? scroller->Range().X : scroller->Range().Y) > 0;
        // Down is 1 in `way` but -1 for the wheel, so Y changes its sign.
        if (canScroll && root.CanTouch(*child) && scroller->HearWheel({way.X, -way.Y})) return true;
    }
    return false;
}

// Returns the topmost button for which the condition is true, if a finger could tap it.
template <class Condition>
Ref<Node> FindButton(Root& root, const Component& component, const Condition& isMeant) {
    for (int i = component.ChildCount() - 1; i >= 0; --i) {
        const Ref<Node> child = component.ChildAt(i);
        if (!child->Shows() || !child->IsTouchable()) continue;
        if (const auto button = child.As<Button>(); button && isMeant(*button) && root.CanTouch(*button))
            return child;
        // LetsFocusIn is not asked here, so this also finds buttons that Tab and the arrows do not
        // reach.
        if (const auto* const inner = dynamic_cast<const Component*>(child.Get()))
            if (Ref<Node> found = FindButton(root, *inner, isMeant)) return found;
    }
    return nullptr;
}

bool CallsForFocus(const Button& button) {
    return button.CallsForFocus();
}

// Prefers a button that leads back without calling for the focus. So players who are guided can still go back
// where there is a way.
Ref<Node> FindWayBack(Root& root) {
    const auto leadsBack = [](const Button& button) {
        return button.AnswersBack() && !button.CallsForFocus();
    };
    const Ref<Node> button = FindButton(root, root, leadsBack);
    return button ? button : FindButton(root, root, [](const Button& other) { return other.AnswersBack(); });
}

// Y grows downwards. A zero vector tells Hear that the key is no arrow.
Vector2 WayOf(Key key) {
    switch (key) {
        case Key::Left:
            return {-1, 0};
        case Key::Right:
            return {1, 0};
        case Key::Up:
            return {0, -1};
        case Key::Down:
            return {0, 1};
        default:
            return {};
    }
}

}  // namespace

bool Keys::Hear(const ::Window::KeyChange& change) {
    const Key key = change.key;
    if (key == Key::LeftShift || key == Key::RightShift) isShift_ = change.isDown;
    if (!change.isDown) {
        // Noted for each release, whether or not Space had pressed something, because the wait of
        // a second in Hear counts from here.
        if (key == Key::Space) spaceUpAt_ = root_.RealSeconds();
        if (key != pressing_) return false;
        pressing_ = Key::None;
        // The touch ends where it began, even if the node has moved since.
        root_.Touches().End({Touch::Key, pressed_});
        return true;
    }
    // While a text is edited, it needs all other keys.
    if (key != Key::Tab && root_.CaretOnScreen()) return false;
    if (key == Key::Tab) return MoveOn(isShift_), true;
    if (const Vector2 way = WayOf(key); way != Vector2()) {
        // Left and right are first offered to the node with the ring, as -1 or 1. The focus moves
        // only if that node declines.
        const Ref<Node> focus = way.X != 0 ? Ringed() : nullptr;
        if (!focus || !focus->HearArrow(way.X < 0 ? -1 : 1)) MoveTowards(way);
        return true;
    }
    Ref<Node> button;
    if (key == Key::Escape)
        button = FindWayBack(root_);
    else if (key == Key::Return || key == Key::KeypadEnter || key == Key::Space)
        button = Ringed() ? Ringed() : FindButton(root_, root_, CallsForFocus);
    else
        return false;
    if (key == Key::Space) {
        // A first press that finds no button gives Space to the game. If a window then opens, a
        // press 0.4 seconds after the last release still goes to the game, while one after 1.2
        // seconds taps. Repeats keep what the first press decided.
        if (!change.isRepeat) isBelow_ = !button || (isBelow_ && root_.RealSeconds() - spaceUpAt_ < 1);
        if (isBelow_) return false;
    }
    if (!button) root_.Touches().HearMiss();
    // A repeat counts as handled but presses nothing, so holding a key makes one long touch.
    if (button && !change.isRepeat) Press(button, key);
    return static_cast<bool>(button);
}

void Keys::HearOpening() {
    constexpr double stillPlays = 10;
    const double now = root_.RealSeconds();
    // Starts the second in Hear anew if the last release was less than ten seconds ago. This has
    // an effect only while isBelow_ is set, which Hear tests first.
    if (now - spaceUpAt_ < stillPlays) spaceUpAt_ = now;
}

bool Keys::CanHaveFocus(const Ref<Node>& node) const {
    return node && node->IsOnScreen() && root_.CanTouch(*node);
}

// Also null while something covers the focus. Then no ring is drawn, and Enter looks for a button
// that calls for the focus.
Ref<Node> Keys::Ringed() const {
    return showsRing_ && CanHaveFocus(root_.Focus()) ? root_.Focus() : nullptr;
}

void Keys::Press(const Ref<Node>& node, Key key) {
    pressing_ = key;
    pressed_ = MiddleOf(*node);
    root_.Touches().Begin({Touch::Key, pressed_});
}

void Keys::MoveOn(bool isBackwards) {
    // Without a usable focus, a button that calls for it comes before the order of the tree, in
    // both directions.
    if (!CanHaveFocus(root_.Focus()))
        if (const Ref<Node> button = FindButton(root_, root_, CallsForFocus)) return Take(button);
    const std::vector<Ref<Node>> all = Reachable(root_);
    if (all.empty()) return;
    const int count = static_cast<int>(all.size());
    const auto found = std::ranges::find(all, root_.Focus());
    const int index = found != all.end() ? static_cast<int>(found - all.begin()) : isBackwards ? 0 : -1;
    // With 5 nodes, going on from 4 gives 5 % 5 = 0, and going back from 0 gives 4 % 5 = 4. Adding
    // count - 1 instead of subtracting 1 avoids a negative remainder. If the focus is not in the
    // list, -1 leads to the first node and 0 backwards to the last.
    Take(all[(index + (isBackwards ? count - 1 : 1)) % count]);
}

// Moves the focus to the nearest node on that side. Distance to the side of the way counts twice.
void Keys::MoveTowards(const Vector2& way) {
    const Ref<Node> focus = root_.Focus();
    if (!focus || !focus->IsOnScreen()) return MoveOn(false);
    // Scrolling comes before the measuring, since it can change where nodes lie and which of them
    // can be touched.
    ScrollOn(*focus, way);
    const Vector2 from = MiddleOf(*focus);
    Ref<Node> nearest;
    float least = std::numeric_limits<float>::max();
    for (const Ref<Node>& node : Reachable(root_)) {
        const Vector2 distance = MiddleOf(*node) - from;
        const float ahead = distance.X * way.X + distance.Y * way.Y;
        const float beside = std::abs(distance.X * way.Y - distance.Y * way.X);
        // Going right, a node 100 ahead and 30 beside costs 160, so one straight ahead at 130
        // wins. One 20 ahead and 50 beside is too far off the way. The focus itself drops out
        // because it is 0 ahead, and of equal nodes the first stays.
        if (ahead < 1 || beside > 2 * ahead || ahead + 2 * beside >= least) continue;
        least = ahead + 2 * beside;
        nearest = node;
    }
    if (nearest)
        Take(nearest);
    else
        ScrollTopmost(root_, root_, way);
}

void Keys::Take(const Ref<Node>& node) {
    showsRing_ = true;
    // A former focus that can still be touched was left on purpose and is not noted. The notes are
    // weak, so they keep no node in memory.
    if (const Ref<Node> former = root_.Focus(); former && !CanHaveFocus(former))
        covered_.push_back(former.Shared());
    root_.SetFocus(node);
    root_.DrawAgain();
}

void Keys::WatchFocus() {
    if (covered_.empty() || CanHaveFocus(root_.Focus())) return;
    // Searches from the latest note back. Nodes that no longer exist lock to null and are passed
    // over.
    const auto last = std::find_if(covered_.rbegin(), covered_.rend(),
                                   [&](const auto& node) { return CanHaveFocus(node.lock()); });
    if (last == covered_.rend()) return;
    root_.SetFocus(last->lock());
    root_.DrawAgain();
    // The base of a reverse iterator lies one past its element, hence the - 1. With A, B and C
    // noted and only B touchable, B and C are erased, and A stays for later.
    covered_.erase(last.base() - 1, covered_.end());
}

void Keys::ForgetIn(const Component& part) {
    std::erase_if(covered_, [&](const auto& weak) {
        // Climbs until it meets the part or runs out of parents. A node that is left over means
        // the note lies in the part, or is the part itself.
        Ref<Node> node = weak.lock();
        while (node && node.Get() != &part) node = node->Parent();
        return node || weak.expired();
    });
}

void Keys::HideRing() {
    // Only the ring goes; the focus stays where it is. Nothing is drawn again if there was no
    // ring.
    if (!std::exchange(showsRing_, false)) return;
    root_.DrawAgain();
}

void Keys::DrawRing(Canvas& canvas) const {
    const Ref<Node> focus = Ringed();
    // A caret shows the focus, too.
    if (!focus || root_.CaretOnScreen()) return;
    constexpr float Distance = 10;
    // The ring is laid out in the root's units, so its distance stays 10 even if the node is
    // scaled. A node of 100 x 40 gets a ring of 120 x 60.
    Rectangle area = focus->To(root_)(Rectangle(0, 0, focus->Size().X, focus->Size().Y));
    area = {area.X - Distance, area.Y - Distance, area.Width + 2 * Distance, area.Height + 2 * Distance};
    if (const auto ring = root_.Packages().TryPicture(root_.Settings.FocusRing)) canvas.Draw(*ring, area);
}

}  // namespace Kui
