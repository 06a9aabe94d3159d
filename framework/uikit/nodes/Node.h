#pragma once

#include <any>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/uikit/Affine.h"
#include "framework/uikit/events/EventListener.h"
#include "framework/uikit/packages/Plans.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/window/Event.h"

namespace Kui {

class Canvas;
class Component;
class Controller;
class Graph;
class Group;
class Package;
class Root;

// How a node follows another one when that is moved or resized.
enum class Relation : std::uint8_t { SameSize, CentredAcross, CentredDown };

// What a finger does, as nodes hear of it.
enum class TouchPhase : std::uint8_t { Began, Moved, Ended };

// Everything that can stand on the screen. Nodes are held by Ref, and made with MakeRef or by Packages.
//
// Disposing a node does not delete it, but empties it for good. From then on calls do nothing and look-ups
// find nothing; name, number and data can still be read. A node that is only taken out of its parent
// (Component::RemoveChild) keeps everything, and can be added again.
//
// Main thread only.
class Node : public Varnis::Disposable,
             public Varnis::ListenerOwner,
             public std::enable_shared_from_this<Node> {
public:
    Node();
    ~Node() override;

    const std::string& Name() const noexcept { return name_; }
    void SetName(std::string name);
    // No two nodes have the same number.
    std::uint64_t Number() const noexcept { return number_; }
    // For the code that uses the node.
    std::any Data;

    // ---- Place. A value that is infinite or not a number is refused, with an error in the log.

    // Where the upper left corner is in the parent, in units, or the pivot if the node is anchored there.
    const Vector2& Position() const noexcept { return position_; }
    void SetPosition(const Vector2& position);
    // A new size leaves the pivot where it is.
    const Vector2& Size() const noexcept { return size_; }
    void SetSize(const Vector2& size);
    const Vector2& Scale() const noexcept { return scale_; }
    void SetScale(const Vector2& scale);
    // The point about which the node turns and scales, as a share of its size.
    const Vector2& Pivot() const noexcept { return pivot_; }
    bool IsAnchored() const noexcept { return isAnchored_; }
    void SetPivot(const Vector2& pivot, bool isAnchored = false);
    // In degrees, clockwise. Keeps the value that was set, also beyond a whole turn.
    float Rotation() const noexcept { return rotation_; }
    void SetRotation(float degrees);

    // Gives the node the size of the root, also when that changes, until SetSize is called. The place stays.
    void MakeFullScreen();
    // Puts the node into the middle of its parent, or of the root if it has no parent.
    void Centre();
    // A node may follow several others, but not in a circle.
    void Follow(const Ref<Node>& other, Relation relation);

    // Leads to pixels of the screen, from the node's present place.
    Affine ToScreen() const;
    Vector2 ToScreen(const Vector2& point) const { return ToScreen()(point); }
    Vector2 FromScreen(const Vector2& pixel) const { return ToScreen().Inverse()(pixel); }
    // Leads from this node to another one.
    Affine To(const Node& other) const { return other.ToScreen().Inverse() * ToScreen(); }

    // ---- Looks

    float Alpha() const noexcept { return alpha_; }
    void SetAlpha(float alpha);
    // Multiplies the colours of the node and its children.
    const Colour& Tint() const noexcept { return tint_; }
    void SetTint(const Colour& tint);
    bool IsGrey() const noexcept { return isGrey_; }
    void SetGrey(bool isGrey);
    // Blurs the node with all its children: from 0, which is sharp, to 1.
    void SetBlur(float blur);

    // What SetVisible has set. See also Shows.
    bool IsVisible() const noexcept { return isVisible_; }
    void SetVisible(bool isVisible);
    // Whether the node itself shows: by SetVisible, its group, and the pages of controllers.
    bool Shows() const noexcept;
    // Whether the node and all its parents show, up to the root. A Graph that shows the node counts as its
    // parent.
    bool IsOnScreen() const noexcept;

    // A node that is not touchable, with all its children, lets fingers through to what lies below.
    bool IsTouchable() const noexcept { return isTouchable_; }
    void SetTouchable(bool isTouchable) noexcept { isTouchable_ = isTouchable; }

    // The text and the picture that the node is about. Empty for nodes without any.
    virtual std::string Text() const { return {}; }
    virtual void SetText(std::string) {}
    virtual std::string Icon() const { return {}; }
    virtual void SetIcon(const std::string& /*address*/) {}
    virtual std::string Style() const { return {}; }
    virtual void SetStyle(const std::string&) {}

    // ---- Where it belongs

    Ref<Component> Parent() const;
    void RemoveFromParent();
    Ref<Kui::Group> Group() const { return group_.lock(); }
    // Null if the node is on no stage. Hidden nodes may be on it, too.
    Kui::Root* Stage() const noexcept { return stage_; }
    // Children with an order above 0 lie over all others, the highest on top.
    void SetSortingOrder(int order);
    // Such as "HudWnd/btn_battle", from the outermost parent.
    std::string Path() const;

    // An object of the scene with the node's name, which is made when it is first asked for. Everything below
    // that object is shown above the node's children, in units from the node's upper left corner, with y up.
    // The object is destroyed with the node.
    const Engine::Handle<Engine::GameObject>& SceneObject();

    // ---- Events (Events::Click and so on, or any name). The listener is valid as long as the node.

    EventListener& On(std::string_view event);
    EventListener& OnClick() { return On(Events::Click); }
    // Whether anybody listens to the event at this node.
    bool IsHeard(std::string_view event) const noexcept;
    // Calls the listeners of this node, then those of its parents: all that listened when the event began,
    // even if they have been removed meanwhile. An error ends the event and is logged.
    void Raise(std::string_view event, std::any value = {}, const Touch& touch = {});
    // Calls only the listeners of this node.
    void Tell(std::string_view event, std::any value = {});

    // ---- For the toolkit

    // As Tell, for a listener that is no part of a node, such as that of a controller.
    void TellTo(const EventListener& listener, std::any value);
    // Returns the node that a finger would touch at a point of this one: a node in it, or this node itself.
    // Null if the finger would touch none.
    virtual Node* Hit(const Vector2& point);
    // Called for a finger that came down on this node or on a child, before the listeners hear of it.
    virtual void HearTouch(TouchPhase, const Touch&) {}
    // Called when the wheel turns above this node or a child, in notches to the right and away from the
    // player. False if the node does not use it; then its parent is called.
    virtual bool HearWheel(const Vector2&) { return false; }
    // Whether Tab and the arrow keys can bring the focus here.
    virtual bool TakesFocus() const { return false; }
    // Called for the left (-1) or the right (1) arrow key while the node has the focus. False if the node
    // does not use it; then the focus moves on.
    virtual bool HearArrow(int /*step*/) { return false; }
    // Called for typed text and keys while the node has the focus, see Root::SetFocus.
    virtual void HearKeys(const ::Window::Event&) {}
    virtual void HearFocus(bool /*hasFocus*/) {}
    // Where the next typed character will stand. Empty for nodes that take no text.
    virtual std::optional<Rectangle> Caret() { return std::nullopt; }
    // As Raise, along these nodes, whose parents may have changed since.
    static void RaiseAlong(const std::vector<Ref<Node>>& nodes, std::string_view event, std::any value,
                           const Touch& touch);
    // Called when a finger has clicked this node or a child.
    virtual void HearClick() {}
    // Tells each parent that its child was clicked. Call this after HearClick.
    void TellParentsOfClick();
    // Draws the node itself. The canvas already stands at its upper left corner.
    virtual void Draw(Canvas&) {}
    void DrawAll(Canvas& canvas);
    // Call this when something of the node looks different.
    void MarkChanged() const noexcept;

    // Leads from this node to its parent.
    Affine ToParent() const;
    Vector2 Corner() const noexcept { return isAnchored_ ? position_ - pivot_ * size_ : position_; }
    // How far the node has moved, and how much it has grown, because its parent has another size than in the
    // source. Places and sizes in pages and transitions do not include this.
    const Vector2& Shift() const noexcept { return shift_; }
    const Vector2& Growth() const noexcept { return growth_; }

protected:
    void Disposing() override;

    // Applies what the source says. Called once, before the node has a parent.
    virtual void Build(const NodePlan& plan);
    // Called when the size has changed, before listeners hear of it.
    virtual void HearResize(const Vector2& /*formerSize*/) {}
    virtual void HearMove(const Vector2& /*formerPosition*/) {}
    virtual void EnterStage(Kui::Root& root);
    virtual void LeaveStage();
    // Called when the node may have begun or ended to show.
    void HearShowing();

    // False for a value that is infinite or not a number, with an error in the log. Also false for a disposed
    // node, silently.
    bool Accepts(const Vector2& value, const char* what) const;

private:
    friend class Component;
    friend class Graph;
    friend class Package;
    friend class PageLinks;
    friend class Packages;
    friend class Root;

    struct Followed {
        std::weak_ptr<Kui::Node> Node;
        Relation How;
    };

    // A node with its listeners to an event, as they were when the event began.
    struct Hearer {
        Ref<Kui::Node> Node;
        EventListener Listener;
    };

    EventListener* Find(std::string_view event) const noexcept;
    void AddHearer(std::string_view event, std::vector<Hearer>& hearers);
    static void CallAll(const Ref<Node>& origin, const std::vector<Hearer>& hearers, std::any value,
                        const Touch& touch);
    void Resize(const Vector2& size);
    void TellFollowers();
    void FollowNow(const Node& other, Relation relation);
    void SetShownByPages(bool isShown);

    std::string name_;
    const std::uint64_t number_;
    Component* parent_ = nullptr;
    Kui::Root* stage_ = nullptr;
    std::weak_ptr<const Graph> shownBy_;  // the graph that shows this node in place of a parent
    std::weak_ptr<Kui::Group> group_;
    std::vector<std::unique_ptr<EventListener>> listeners_;
    std::vector<Followed> followed_;
    std::vector<std::weak_ptr<Node>> followers_;
    // Shared by all nodes of the same package, which are counted by it.
    std::shared_ptr<const void> origin_;

    Vector2 position_;
    Vector2 size_;
    Vector2 scale_{1, 1};
    Vector2 pivot_;
    Vector2 shift_;
    Vector2 growth_;
    float rotation_ = 0;
    float alpha_ = 1;
    float blur_ = 0;
    Colour tint_;
    Engine::Handle<Engine::GameObject> sceneObject_;
    int sortingOrder_ = 0;
    Keep keepAcross_ = Keep::First;
    Keep keepDown_ = Keep::First;
    bool isAnchored_ = false;
    bool isGrey_ = false;
    bool isVisible_ = true;
    bool isShownByPages_ = true;
    bool isTouchable_ = true;
    bool isFullScreen_ = false;
};

}  // namespace Kui
