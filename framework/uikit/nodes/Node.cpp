/*
 * Holds the place, looks and listeners of a node and carries each change to whoever depends on it.
 * Setters refuse unusable values, store the rest and ask the stage to draw again; moves and
 * resizes also reach followers and then listeners. Transforms and visibility are worked out on
 * demand by walking up the parents, and from the outermost one on to a graph that shows it. Events
 * first collect copies of the listeners and then call them, so listeners may change the tree
 * meanwhile. Disposing cuts these ties, and the node stays readable.
 */
#include "framework/uikit/nodes/Node.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>

#include "framework/core/util/Format.h"
#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/events/RunningCall.h"
#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Group.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Application.h"

namespace Kui {

namespace {

// The counter has no lock, which relies on nodes being made on the main thread. The first node
// gets 1.
std::uint64_t NextNumber() {
    static std::uint64_t last = 0;
    return ++last;
}

// How far a blur of 1 reaches, in units.
constexpr float WidestBlur = 48;

}  // namespace

Node::Node() : number_(NextNumber()) {}

Node::~Node() {
    // Disposing clears the handle, so this concerns nodes that are released without having been
    // disposed.
    if (sceneObject_) sceneObject_->Destroy();
}

void Node::SetName(std::string name) {
    name_ = std::move(name);
    if (sceneObject_) sceneObject_->SetName(name_);
}

bool Node::Accepts(const Vector2& value, const char* what) const {
    if (IsDisposed()) return false;
    if (std::isfinite(value.X) && std::isfinite(value.Y)) return true;
    Log().Error("The " + std::string(what) + " of " + Path() + " would be no number, so it stays");
    return false;
}

// ---- Place

void Node::SetPosition(const Vector2& position) {
    if (position == position_ || !Accepts(position, "place")) return;
    // The new place is stored before anyone is told, so a group can work out the offset from
    // Position() and the former place.
    const Vector2 former = std::exchange(position_, position);
    MarkChanged();
    HearMove(former);
    TellFollowers();
    Tell(Events::Moved);
}

void Node::SetSize(const Vector2& size) {
    if (!Accepts(size, "size")) return;
    // Resize leaves this flag alone, which is why MakeFullScreen uses Resize and not SetSize.
    isFullScreen_ = false;
    Resize(size);
}

void Node::Resize(const Vector2& size) {
    if (size == size_) return;
    const Vector2 former = std::exchange(size_, size);
    MarkChanged();
    HearResize(former);
    // Keeps the pivot still: with a pivot of 0.5, growing from 100 to 140 moves the corner by -20.
    // An anchored node's position is the pivot already.
    if (!isAnchored_) SetPosition(position_ - pivot_ * (size - former));
    // Centring depends on this node's own size, so it is done again. SameSize is left out, as it
    // would undo the new size. The loop counts by index because listeners called on the way may
    // add to the list.
    for (std::size_t i = 0; i < followed_.size(); ++i)
        if (const auto other = followed_[i].Node.lock(); other && followed_[i].How != Relation::SameSize)
            FollowNow(*other, followed_[i].How);
    TellFollowers();
    if (parent_) parent_->HearChild();
    Tell(Events::Resized);
}

void Node::SetScale(const Vector2& scale) {
    if (!Accepts(scale, "scale")) return;
    scale_ = scale;
    MarkChanged();
}

void Node::SetPivot(const Vector2& pivot, bool isAnchored) {
    if (!Accepts(pivot, "pivot")) return;
    // The position keeps its numbers, so anchoring shifts the corner: at 100, with a width of 40
    // and a pivot of 0.5, it goes to 80.
    pivot_ = pivot;
    isAnchored_ = isAnchored;
    MarkChanged();
}

void Node::SetRotation(float degrees) {
    if (!Accepts(Vector2(degrees), "rotation")) return;
    rotation_ = degrees;
    MarkChanged();
}

void Node::MakeFullScreen() {
    if (IsDisposed()) return;
    Kui::Root& root = Kui::Root::Current();
    isFullScreen_ = true;
    root.KeepFullScreen(weak_from_this());
    Resize(root.Size());
}

void Node::Centre() {
    const Vector2 room = parent_ ? parent_->Size() : Kui::Root::Current().Size();
    // In a room of 800, a node of 200 gets 300, or 400 if it is anchored at a pivot of 0.5.
    SetPosition((room - size_) * 0.5f + (isAnchored_ ? pivot_ * size_ : Vector2()));
}

void Node::Follow(const Ref<Node>& other, Relation relation) {
    if (IsDisposed() || !other || other.Get() == this) return;
    // Both sides hold each other weakly, so following keeps no node alive. The same node can be
    // followed in several ways, one entry for each.
    followed_.push_back({other.Shared(), relation});
    other->followers_.push_back(weak_from_this());
    FollowNow(*other, relation);
}

void Node::FollowNow(const Node& other, Relation relation) {
    if (IsDisposed()) return;
    if (relation == Relation::SameSize) return Resize(other.size_);
    // Places count from the corner of the parent, so the middle of the parent itself is measured from 0.
    const Vector2 start = &other == parent_ ? Vector2() : other.Corner();
    // The last term is the way from the corner to the position, which is 0 unless the node is
    // anchored. A node 20 wide beside one at 100 that is 60 wide gets 120.
    const Vector2 middle = start + (other.size_ - size_) * 0.5f + (position_ - Corner());
    SetPosition(relation == Relation::CentredAcross ? Vector2(middle.X, position_.Y)
                                                    : Vector2(position_.X, middle.Y));
}

void Node::TellFollowers() {
    if (followers_.empty()) return;
    std::erase_if(followers_, [](const auto& follower) { return follower.expired(); });
    // Works on copies, here and below, because moving a follower calls listeners that may change
    // either list.
    for (const auto& weak : std::vector(followers_)) {
        const auto follower = weak.lock();
        if (!follower) continue;
        for (const Followed& followed : std::vector(follower->followed_))
            if (followed.Node.lock().get() == this) follower->FollowNow(*this, followed.How);
    }
}

Affine Node::ToParent() const {
    const Vector2 corner = Corner();
    if (rotation_ == 0 && scale_ == Vector2(1)) return {{1, 0}, {0, 1}, corner};
    constexpr float Degree = std::numbers::pi_v<float> / 180;
    // After whole half turns, the sine is exactly 0.
    const float angle = std::remainder(rotation_, 360.0f) * Degree;
    const float sine = std::remainder(rotation_, 180.0f) == 0 ? 0 : std::sin(angle), cosine = std::cos(angle);
    Affine place{{cosine * scale_.X, sine * scale_.X}, {-sine * scale_.Y, cosine * scale_.Y}, {}};
    const Vector2 pivot = pivot_ * size_;
    // The origin is still 0 here, so place(pivot) is the turned and scaled pivot alone. The pivot
    // thus stays where it was: at corner 10, size 100, pivot 0.5 and scale 2, the origin is -40
    // and the pivot lands on 60.
    place.Origin = corner + pivot - place(pivot);
    return place;
}

Affine Node::ToScreen() const {
    Affine place = ToParent();
    const Node* top = this;
    for (const Component* parent = parent_; parent; parent = parent->parent_) {
        // Scrolling counts in the parent's own units, so it is taken off before the parent's scale
        // and rotation apply.
        place.Origin = place.Origin - parent->Scrolled();
        place = parent->ToParent() * place;
        top = parent;
    }
    // A node shown by a graph has no parent, so the way goes on through the graph.
    if (const auto graph = top->shownBy_.lock()) {
        place.Origin = place.Origin + graph->PlaceOfNode();
        place = graph->ToScreen() * place;
    }
    return place;
}

// ---- Looks

void Node::SetAlpha(float alpha) {
    if (!Accepts(Vector2(alpha), "alpha")) return;
    alpha_ = std::clamp(alpha, 0.0f, 1.0f);
    MarkChanged();
}

void Node::SetTint(const Colour& tint) {
    tint_ = tint;
    MarkChanged();
}

void Node::SetGrey(bool isGrey) {
    isGrey_ = isGrey;
    MarkChanged();
}

void Node::SetVisible(bool isVisible) {
    if (isVisible == isVisible_ || IsDisposed()) return;
    isVisible_ = isVisible;
    HearShowing();
}

// Kept apart from SetVisible, so that a change of page does not overwrite what code has set. Shows
// needs both.
void Node::SetShownByPages(bool isShown) {
    if (isShown == isShownByPages_) return;
    isShownByPages_ = isShown;
    HearShowing();
}

void Node::HearShowing() {
    MarkChanged();
    if (stage_) stage_->EndHiddenTouches();
    if (parent_) parent_->HearChild();
}

bool Node::Shows() const noexcept {
    if (!isVisible_ || !isShownByPages_) return false;
    const auto group = group_.lock();
    // A group may belong to another group, so this goes on until one is hidden or has no group.
    return !group || group->Shows();
}

bool Node::IsOnScreen() const noexcept {
    if (!stage_) return false;
    const Node* top = this;
    for (const Node* node = this; node; node = node->parent_) {
        if (!node->Shows()) return false;
        top = node;
    }
    const auto graph = top->shownBy_.lock();
    return !graph || graph->IsOnScreen();
}

void Node::MarkChanged() const noexcept {
    if (stage_) stage_->DrawAgain();
}

void Node::DrawAll(Canvas& canvas) {
    if (!Shows() || alpha_ == 0) return;
    canvas.Enter(ToParent(), alpha_, tint_, isGrey_);
    if (blur_ > 0) canvas.EnterBlur(blur_ * WidestBlur);
    Draw(canvas);
    // Comes after Draw to lie above it, and before the blur and the node's place are left, so that
    // both apply to it too.
    if (sceneObject_) canvas.Show(sceneObject_, Vector2());
    if (blur_ > 0) canvas.LeaveBlur();
    canvas.Leave();
}

void Node::SetBlur(float blur) {
    if (!Accepts(Vector2(blur), "blur")) return;
    blur_ = std::clamp(blur, 0.0f, 1.0f);
    MarkChanged();
}

const Engine::Handle<Engine::GameObject>& Node::SceneObject() {
    if (!sceneObject_ && !IsDisposed()) {
        sceneObject_ = Engine::Application::Current().Scenes().Create(name_);
        // Otherwise the object would go with the scene that was active when it was made.
        sceneObject_->KeepAcrossScenes();
        MarkChanged();
    }
    return sceneObject_;
}

// ---- Where it belongs

Ref<Component> Node::Parent() const {
    // Also null while the parent is being destroyed.
    return parent_ ? Ref<Component>(std::static_pointer_cast<Component>(parent_->weak_from_this().lock()))
                   : nullptr;
}

void Node::RemoveFromParent() {
    if (parent_) parent_->Take(*this);
}

void Node::SetSortingOrder(int order) {
    if (IsDisposed() || order == sortingOrder_) return;
    sortingOrder_ = order;
    if (parent_) parent_->Sort(*this);
}

std::string Node::Path() const {
    const std::string own = name_.empty() ? "#" + std::to_string(number_) : name_;
    // The outermost parent is left out: for a root holding HudWnd with btn_battle in it, the path
    // is "HudWnd/btn_battle".
    return parent_ && parent_->parent_ ? parent_->Path() + "/" + own : own;
}

void Node::EnterStage(Kui::Root& root) {
    stage_ = &root;
    Tell(Events::StageEntered);
}

void Node::LeaveStage() {
    RunningCall::Keep(shared_from_this());
    // Needs stage_, so it comes before the reset. Listeners to StageLeft already find no stage.
    stage_->EndTouchesOn(*this);
    stage_ = nullptr;
    Tell(Events::StageLeft);
}

// ---- Events

bool Node::IsHeard(std::string_view event) const noexcept {
    const EventListener* const listener = Find(event);
    return listener && !listener->IsEmpty();
}

void Node::TellParentsOfClick() {
    Ref<Node> child = shared_from_this();
    // The parent is read again after each call, so the walk ends if a handler has taken the child
    // out.
    while (const Ref<Component> parent = child->Parent()) {
        parent->HearClickOn(child);
        child = parent;
    }
}

EventListener* Node::Find(std::string_view event) const noexcept {
    const auto found =
        std::ranges::find_if(listeners_, [&](const auto& listener) { return listener->Name() == event; });
    return found != listeners_.end() ? found->get() : nullptr;
}

EventListener& Node::On(std::string_view event) {
    if (EventListener* const found = Find(event)) return *found;
    // Each listener has its own allocation, so references handed out earlier stay valid when the
    // list grows.
    listeners_.push_back(std::make_unique<EventListener>(event));
    if (IsDisposed()) listeners_.back()->Close();
    return *listeners_.back();
}

void Node::Raise(std::string_view event, std::any value, const Touch& touch) {
    std::vector<Hearer> hearers;
    for (Node* node = this; node; node = node->parent_) node->AddHearer(event, hearers);
    if (!hearers.empty()) CallAll(shared_from_this(), hearers, std::move(value), touch);
}

void Node::Tell(std::string_view event, std::any value) {
    std::vector<Hearer> hearers;
    AddHearer(event, hearers);
    if (!hearers.empty()) CallAll(shared_from_this(), hearers, std::move(value), {});
}

void Node::AddHearer(std::string_view event, std::vector<Hearer>& hearers) {
    if (const EventListener* const listener = Find(event); listener && !listener->IsEmpty())
        hearers.push_back({shared_from_this(), *listener});
}

void Node::TellTo(const EventListener& listener, std::any value) {
    if (!listener.IsEmpty())
        CallAll(shared_from_this(), {{shared_from_this(), listener}}, std::move(value), {});
}

void Node::RaiseAlong(const std::vector<Ref<Node>>& nodes, std::string_view event, std::any value,
                      const Touch& touch) {
    std::vector<Hearer> hearers;
    for (const Ref<Node>& node : nodes) node->AddHearer(event, hearers);
    // An empty list of nodes gives no hearers, so front() is not reached.
    if (!hearers.empty()) CallAll(nodes.front(), hearers, std::move(value), touch);
}

void Node::CallAll(const Ref<Node>& origin, const std::vector<Hearer>& hearers, std::any value,
                   const Touch& touch) {
    const RunningCall call;
    const auto context = MakeRef<EventContext>(origin, std::move(value), touch);
    try {
        for (const Hearer& hearer : hearers) {
            // Checked between nodes only: once a node's turn has begun, all four kinds of its
            // listeners are called, even if one of them stops the event.
            if (context->isStopped_) break;
            context->sender_ = hearer.Node;
            const EventListener::Kinds& kinds = hearer.Listener.kinds_;
            kinds.WithContext(context);
            kinds.Plain();
            kinds.PlainTasks();
            kinds.TasksWithContext(context);
        }
    } catch (...) {
        Log().Error("A listener to " + hearers.front().Listener.Name() + " of " + origin->Path() + " failed",
                    std::current_exception());
    }
}

// ---- Life

void Node::Disposing() {
    // Comes before the listeners are closed, so events told while the node leaves its parent still
    // find them open.
    RemoveFromParent();
    for (const auto& listener : listeners_) listener->Close();
    followed_.clear();
    followers_.clear();
    group_.reset();
    if (sceneObject_) sceneObject_->Destroy();
    sceneObject_ = nullptr;
}

void Node::Build(const NodePlan& plan) {
    // Writes the fields directly, so nothing is checked or clamped, and no listener, follower or
    // parent hears of it.
    name_ = plan.Name;
    position_ = plan.Position;
    size_ = plan.Size;
    scale_ = plan.Scale;
    pivot_ = plan.Pivot;
    isAnchored_ = plan.IsAnchored;
    rotation_ = plan.Rotation;
    alpha_ = plan.Alpha;
    blur_ = plan.Blur;
    tint_ = plan.Tint;
    isGrey_ = plan.IsGrey;
    isVisible_ = !plan.IsHidden;
    isTouchable_ = plan.IsTouchable;
    keepAcross_ = plan.Across;
    keepDown_ = plan.Down;
}

Node* Node::Hit(const Vector2& point) {
    // The left and upper edges belong to the node, the others do not: at a width of 100, 0 hits
    // and 100 misses. Neighbours that touch therefore never share a point.
    return point.X >= 0 && point.Y >= 0 && point.X < size_.X && point.Y < size_.Y ? this : nullptr;
}

}  // namespace Kui
