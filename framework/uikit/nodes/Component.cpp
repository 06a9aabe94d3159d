/*
 * Keeps the children of a node in the order in which they are drawn, and passes drawing, touches,
 * new sizes, the stage and disposal on to them. The list stays sorted by sorting order: drawing
 * walks it forwards and Hit backwards, so that what lies on top is hit first. AddChild and Take
 * change the list and the child's parent together, and call HearChild last. Controllers come back
 * here through ShowPages, which hands the pages of all of them to the links. Listeners may change
 * the tree meanwhile, so several loops run over copies.
 */
#include "framework/uikit/nodes/Component.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

Component::~Component() {
    // Others may hold the children and controllers for longer than the component lives, and their
    // plain pointers to it would dangle.
    for (const Ref<Node>& child : children_) child->parent_ = nullptr;
    for (const auto& controller : controllers_) controller->component_ = nullptr;
    for (const auto& transition : transitions_) transition->Forget();
    if (scroller_) scroller_->Close();
}

// ---- Children

Ref<Node> Component::ChildAt(int index) const {
    return index >= 0 && index < ChildCount() ? children_[index] : nullptr;
}

int Component::IndexOf(const Node& child) const noexcept {
    const auto found = std::ranges::find(children_, &child, &Ref<Node>::Get);
    return found != children_.end() ? static_cast<int>(found - children_.begin()) : -1;
}

// Looks up one step of the path and leaves the rest to the component found there: "panel/2" is the
// third child of "panel". If several children share a name, the lowest wins.
Ref<Node> Component::Find(std::string_view path) const {
    const std::size_t end = path.find('/');
    const std::string_view name = path.substr(0, end);
    int index = 0;
    const auto [last, error] = std::from_chars(name.data(), name.data() + name.size(), index);
    Ref<Node> child;
    // Only digits throughout make an index, so "2nd" and "-1" are looked up as names. An empty
    // name already fails in from_chars, so front() is not reached for it.
    if (error == std::errc() && last == name.data() + name.size() && name.front() != '-') {
        child = ChildAt(index);
    } else {
        const auto found =
            std::ranges::find_if(children_, [&](const auto& node) { return node->Name() == name; });
        if (found != children_.end()) child = *found;
    }
    if (end == std::string_view::npos || !child) return child;
    const auto* const component = dynamic_cast<const Component*>(child.Get());
    return component ? component->Find(path.substr(end + 1)) : nullptr;
}

void Component::AddChild(const Ref<Node>& child, int index) {
    if (IsDisposed() || !child || child->IsDisposed()) return;
    for (const Node* node = this; node; node = node->parent_)
        if (node == child.Get()) {
            Log().Error("The component " + Path() + " cannot stand in itself");
            return;
        }
    // The argument may be an entry of the very list that is changed below.
    const Ref<Node> held = child;
    if (held->parent_ == this) {
        // The child stays on the stage.
        std::erase(children_, held);
        // One child fewer is in the list now, so an index that meant the top is too large by one;
        // Insert brings it back into range.
        Insert(held, index);
        MarkChanged();
        return HearChild();
    }
    held->RemoveFromParent();
    held->parent_ = this;
    Insert(held, index);
    MarkChanged();
    // By now the child has its parent and its place, so listeners to its arrival find the tree
    // complete.
    if (stage_) held->EnterStage(*stage_);
    HearChild();
}

// Inserts a child below those with a higher sorting order, and above those with a lower one.
void Component::Insert(Ref<Node> child, int index) {
    const auto order = [](const Ref<Node>& node) { return std::max(node->sortingOrder_, 0); };
    const auto range = std::ranges::equal_range(children_, order(child), {}, order);
    const int first = static_cast<int>(range.begin() - children_.begin());
    const int last = static_cast<int>(range.end() - children_.begin());
    // Children without an order take the index as far as their group reaches: with the orders 0, 0
    // and 5 in the list, index 3 becomes 2. One with an order goes on top of its equals, whatever
    // the index.
    const int place = order(child) > 0 ? last : std::clamp(index, first, last);
    children_.insert(children_.begin() + place, std::move(child));
}

void Component::Sort(Node& child) {
    const Ref<Node> held = child.shared_from_this();
    // The others are in order without the child.
    std::erase(children_, held);
    Insert(held, ChildCount());
    MarkChanged();
}

void Component::RemoveChild(const Ref<Node>& child, bool dispose) {
    if (!child || child->parent_ != this) return;
    const Ref<Node> held = child;
    Take(*held);
    if (dispose) held->Dispose();
}

void Component::RemoveAllChildren(bool dispose) {
    while (!children_.empty()) RemoveChild(children_.back(), dispose);
}

void Component::Take(Node& child) {
    const Ref<Node> held = child.shared_from_this();
    // A child that hears that it leaves the stage still has its parents.
    if (child.stage_) child.LeaveStage();
    // A listener may have removed the child or given it to another component when it left the
    // stage, and then nothing is left to do here.
    if (child.parent_ != this) return;
    MarkChanged();
    std::erase(children_, held);
    child.parent_ = nullptr;
    HearChild();
}

// ---- Controllers and transitions

namespace {

template <class T>
Ref<T> FindByName(const std::vector<Ref<T>>& items, std::string_view name) {
    const auto found =
        std::ranges::find(items, name, [](const auto& one) -> std::string_view { return one->Name(); });
    return found != items.end() ? *found : nullptr;
}

}  // namespace

Ref<Transition> Component::TryTransition(std::string_view name) const {
    return FindByName(transitions_, name);
}

Ref<Transition> Component::Transition(std::string_view name) const {
    auto found = TryTransition(name);
    if (!found && !IsDisposed()) MissingNames::Add(*this, name, "Transition");
    return found;
}

Ref<Controller> Component::TryController(std::string_view name) const {
    return FindByName(controllers_, name);
}

Ref<Controller> Component::Controller(std::string_view name) const {
    auto found = TryController(name);
    if (!found && !IsDisposed()) MissingNames::Add(*this, name, "Controller");
    return found;
}

void Component::ShowPages(const Kui::Controller& controller) {
    std::vector<int> pages;
    for (const auto& each : controllers_) pages.push_back(each->Selected());
    const auto place = std::ranges::find(controllers_, &controller, &Ref<Kui::Controller>::Get);
    links_.Show(place - controllers_.begin(), pages);
}

void Component::SelectPageOf(const Node& node, int row) {
    const PageLinks::Page page = links_.SelectedBy(node);
    if (page.Controller < 0) return;
    // Held in a copy, since a listener to the new page may dispose the component, which empties
    // controllers_.
    const Ref<Kui::Controller> controller = controllers_[page.Controller];
    // A tie without a page of its own takes the row, so row 2 of a list selects page 2.
    controller->Select(page.Index >= 0 ? page.Index : row);
}

// ---- The rest

Ref<Component> Component::Frame() const {
    return !frame_.empty() ? Child<Component>(frame_) : nullptr;
}

Ref<Node> Component::CloseButton() const {
    if (!closeButton_.empty()) return Child(closeButton_);
    const auto frame = Frame();
    return frame ? frame->CloseButton() : nullptr;
}

void Component::SetClipped(bool isClipped) {
    isClipped_ = isClipped;
    MarkChanged();
}

Node* Component::Hit(const Vector2& point) {
    Node* const self = Node::Hit(point);
    // Where nothing is cut off, children that reach beyond the area can still be hit.
    if ((isClipped_ || scroller_) && !self) return nullptr;
    // Finds the point among the moved children: scrolled down by 30, a finger at 10 touches what
    // stands at 40.
    const Vector2 inside = point + Scrolled();
    for (auto child = children_.rbegin(); child != children_.rend(); ++child) {
        Node& node = **child;
        if (!node.isTouchable_ || !node.Shows()) continue;
        if (Node* const hit = node.Hit(node.ToParent().Inverse()(inside))) return hit;
    }
    return self && CatchesTouches() ? self : nullptr;
}

// ---- Scrolling

void Component::SetScrolls(Scrolls ways) {
    if (scroller_) scroller_->Close();
    scroller_ = ways == Scrolls::No || IsDisposed() ? nullptr : MakeRef<Scroller>(*this, ways);
    MarkChanged();
}

Vector2 Component::Scrolled() const noexcept {
    return scroller_ ? scroller_->Place() : Vector2();
}

// Measured from 0, so what reaches out at the left or the top does not count, and neither do
// children that do not show.
Vector2 Component::ContentSize() const {
    Vector2 end;
    for (const Ref<Node>& child : children_) {
        if (!child->Shows()) continue;
        const Rectangle area = child->ToParent()(Rectangle(0, 0, child->Size().X, child->Size().Y));
        end = {std::max(end.X, area.Right()), std::max(end.Y, area.Bottom())};
    }
    return end;
}

bool Component::CatchesTouches() const {
    // Without anything to scroll, touches between the children go through to what lies below.
    return scroller_ && scroller_->Range() != Vector2();
}

void Component::HearTouch(TouchPhase phase, const Touch& touch) {
    // Held here, since a listener to the end of the touch may remove the scroller.
    if (const Ref<Scroller> scroller = scroller_) scroller->HearTouch(phase, touch);
}

bool Component::HearWheel(const Vector2& notches) {
    const Ref<Scroller> scroller = scroller_;
    return scroller && scroller->HearWheel(notches);
}

// ---- Looks

void Component::Draw(Canvas& canvas) {
    if (scroller_) return DrawScrolled(canvas);
    if (isClipped_) canvas.EnterClip({0, 0, Size().X, Size().Y});
    for (const Ref<Node>& child : children_) child->DrawAll(canvas);
    if (isClipped_) canvas.LeaveClip();
}

void Component::DrawScrolled(Canvas& canvas) {
    scroller_->KeepInside();
    const Vector2 range = scroller_->Range(), place = scroller_->Place();
    // In units. At the sides where nothing is scrolled, shadows and rings around the children may reach out.
    constexpr float Outside = 48;
    // A component of 200 by 300 that scrolls only down gets 48 units more at the left and right
    // and none above and below, so its clip goes from -48 to 248 across and from 0 to 300 down.
    const Vector2 more{range.X > 0 || place.X != 0 ? 0 : Outside, range.Y > 0 || place.Y != 0 ? 0 : Outside};
    canvas.EnterClip({-more.X, -more.Y, Size().X + 2 * more.X, Size().Y + 2 * more.Y});
    // The content moves by whole pixels, as letters do.
    const float scale = Stage() ? Stage()->ContentScale() : 1;
    // At 2 pixels a unit, a place of 10.3 is 20.6 pixels, which rounds to 21 and gives 10.5 units.
    const Vector2 moved{std::round(place.X * scale) / scale, std::round(place.Y * scale) / scale};
    canvas.Enter({{1, 0}, {0, 1}, Vector2() - moved}, 1, {}, false);
    for (const Ref<Node>& child : children_) child->DrawAll(canvas);
    canvas.Leave();
    canvas.LeaveClip();
}

void Component::Build(const NodePlan& plan) {
    const Vector2 own = Size();
    Node::Build(plan);
    // If the parent's source gives no size, the component keeps its own.
    if (plan.Size == Vector2())
        size_ = own;
    else if (Size() != own)
        HearResize(own);
    if (!plan.Text.empty()) SetText(plan.Text);
    if (!plan.Icon.empty()) SetIcon(plan.Icon);
    if (!plan.Style.empty()) SetStyle(plan.Style);
    for (const FirstPage& page : plan.FirstPages)
        if (const auto controller = Controller(page.Controller)) controller->Select(page.Page);
}

void Component::CallMeInFrames() {
    Kui::Root::Current().CallInFrames(std::static_pointer_cast<Component>(shared_from_this()));
}

void Component::HearResize(const Vector2& formerSize) {
    const Vector2 more = Size() - formerSize;
    // If the parent grows by 40, Last moves the child by 40, Both makes it 40 longer, and Middle
    // moves it by 20. First leaves it alone.
    const auto keep = [](Keep side, float more, float& place, float& length) {
        if (side == Keep::Last) place += more;
        if (side == Keep::Both) length += more;
        if (side == Keep::Middle) place += more / 2;
    };
    for (const Ref<Node>& child : std::vector(children_)) {
        if (child->keepAcross_ == Keep::First && child->keepDown_ == Keep::First) continue;
        Vector2 place = child->Position(), size = child->Size();
        keep(child->keepAcross_, more.X, place.X, size.X);
        keep(child->keepDown_, more.Y, place.Y, size.Y);
        child->shift_ = child->shift_ + place - child->Position();
        child->growth_ = child->growth_ + size - child->Size();
        const bool isFullScreen = child->isFullScreen_;
        if (!isFullScreen) child->Resize(size);
        child->SetPosition(place);
    }
}

void Component::EnterStage(Kui::Root& root) {
    // The component enters before its children. A listener to this may move a child or take the
    // component off again, so the conditions below are checked anew for each child.
    Node::EnterStage(root);
    // Copies, since listeners may add and remove children meanwhile.
    for (const Ref<Node>& child : std::vector(children_))
        if (child->parent_ == this && !child->stage_ && stage_) child->EnterStage(root);
    for (const auto& transition : std::vector(transitions_))
        if (stage_) transition->HearStageEntered();
}

void Component::LeaveStage() {
    for (const Ref<Node>& child : std::vector(children_))
        if (child->parent_ == this && child->stage_) child->LeaveStage();
    for (const auto& transition : transitions_) transition->Stop();
    // Children leave first; a listener among them may already have taken this component off the
    // stage.
    if (stage_) Node::LeaveStage();
}

void Component::Disposing() {
    Node::Disposing();
    links_.Clear();
    if (scroller_) scroller_->Close();
    for (const auto& controller : controllers_) {
        // Others may still hold the controller; without its component, Select does nothing from
        // now on.
        controller->component_ = nullptr;
        controller->OnChange().Close();
    }
    controllers_.clear();
    for (const auto& transition : transitions_) transition->Forget();
    transitions_.clear();
    RemoveAllChildren(true);
}

}  // namespace Kui
