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

// How a node follows another one, whoever moves or resizes that.
enum class Relation : std::uint8_t { SameSize, CentredAcross, CentredDown };

// What a finger does, as nodes hear of it.
enum class TouchPhase : std::uint8_t { Began, Moved, Ended };

// Whatever stands on the screen, or could. Nodes are held by Ref and made with MakeRef or by Packages.
//
// To dispose of a node is not to delete it: it empties it, for good. From then on calls do nothing and
// look-ups find nothing; name, number and data can still be read. Taken out of its parent instead
// (Component::RemoveChild), it keeps all it has and can be added again.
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
    // Never given twice.
    std::uint64_t Number() const noexcept { return number_; }
    // For whoever uses the node.
    std::any Data;

    // ---- Place. Whatever is infinite or no number is refused, with an error in the log.

    // Of the upper left corner in the parent, or of the pivot when the node is anchored there.
    const Vector2& Position() const noexcept { return position_; }
    void SetPosition(const Vector2& position);
    // It grows about its pivot.
    const Vector2& Size() const noexcept { return size_; }
    void SetSize(const Vector2& size);
    const Vector2& Scale() const noexcept { return scale_; }
    void SetScale(const Vector2& scale);
    // The point about which it turns and scales, as a share of its size.
    const Vector2& Pivot() const noexcept { return pivot_; }
    bool IsAnchored() const noexcept { return isAnchored_; }
    void SetPivot(const Vector2& pivot, bool isAnchored = false);
    // In degrees, clockwise. Reads as it was set.
    float Rotation() const noexcept { return rotation_; }
    void SetRotation(float degrees);
    // About the upright axis, as a card that is turned over.
    float UprightRotation() const noexcept { return uprightRotation_; }
    void SetUprightRotation(float degrees);

    // Takes the size of the root, and follows it until somebody sets the size. The place stays.
    void MakeFullScreen();
    // Into the middle of its parent, or of the root when it has none.
    void Centre();
    // A node may follow several others, but not in a circle.
    void Follow(const Ref<Node>& other, Relation relation);
    void StopFollowing() noexcept { followed_.clear(); }

    // To pixels of the screen, as it stands now.
    Affine ToScreen() const;
    Vector2 ToScreen(const Vector2& point) const { return ToScreen()(point); }
    Vector2 FromScreen(const Vector2& pixel) const { return ToScreen().Inverse()(pixel); }
    // From this node to another.
    Affine To(const Node& other) const { return other.ToScreen().Inverse() * ToScreen(); }

    // ---- Looks

    float Alpha() const noexcept { return alpha_; }
    void SetAlpha(float alpha);
    // Multiplies its colours, and those of its children.
    const Colour& Tint() const noexcept { return tint_; }
    void SetTint(const Colour& tint);
    bool IsGrey() const noexcept { return isGrey_; }
    void SetGrey(bool isGrey);
    // With all children. From 0, which is sharp, to 1.
    float Blur() const noexcept { return blur_; }
    void SetBlur(float blur);

    // What code has set.
    bool IsVisible() const noexcept { return isVisible_; }
    void SetVisible(bool isVisible);
    // Whether the node itself shows: by its flag, its group and the pages of its controllers.
    bool Shows() const noexcept;
    // The same for all parents as well, and the Graph that shows it, up to the root.
    bool IsOnScreen() const noexcept;

    // What cannot be touched lets fingers through to what lies below, with all its children.
    bool IsTouchable() const noexcept { return isTouchable_; }
    void SetTouchable(bool isTouchable) noexcept { isTouchable_ = isTouchable; }

    // The text and the picture that it is about. Nodes without any have empty ones.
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
    void SetGroup(const Ref<Kui::Group>& group);
    // Null when the node is on no stage. Hidden ones may be on it, too.
    Kui::Root* Stage() const noexcept { return stage_; }
    // Those above 0 lie over all others, in their order.
    int SortingOrder() const noexcept { return sortingOrder_; }
    void SetSortingOrder(int order);
    // "HudWnd/btn_battle", from the outermost parent.
    std::string Path() const;

    // An object of the scene with its name, which is made when somebody first asks for it. Whatever is put
    // below that is shown above the node's children, in units from its upper left corner, with y up; it goes
    // with the node.
    const Engine::Handle<Engine::GameObject>& SceneObject();

    // ---- Events (Events::Click and so on, or any name). The listener stays good as long as the node.

    EventListener& On(std::string_view event);
    EventListener& OnClick() { return On(Events::Click); }
    // Tells the listeners of this node, then those of its parents: all that listened when it began, even when
    // they have been removed meanwhile. An error ends the event and is logged.
    void Raise(std::string_view event, std::any value = {}, const Touch& touch = {});
    // Tells those of this node only.
    void Tell(std::string_view event, std::any value = {});

    // ---- For the toolkit

    // The same for a listener that is no part of a node, such as that of a controller.
    void TellTo(const EventListener& listener, std::any value);
    // The node below a point of this one that a finger would touch, this one included; null when it would
    // touch none.
    virtual Node* Hit(const Vector2& point);
    // A finger that came down on this node or on a child. Comes before the listeners hear of it.
    virtual void HearTouch(TouchPhase, const Touch&) {}
    // A turn of the wheel above this node or a child, in notches to the right and away from the player. False
    // when it is none of its business: then its parent hears it.
    virtual bool HearWheel(const Vector2&) { return false; }
    // Whether Tab and the arrow keys bring the focus here.
    virtual bool TakesFocus() const { return false; }
    // The left or the right arrow key, as -1 or 1, while it has the focus. False when it is none of its
    // business: then the focus moves on.
    virtual bool HearArrow(int /*step*/) { return false; }
    // Typed text and keys, while it has the focus (Root::SetFocus).
    virtual void HearKeys(const ::Window::Event&) {}
    virtual void HearFocus(bool /*hasFocus*/) {}
    // Where the next typed character will stand. Nodes that take no text have none.
    virtual std::optional<Rectangle> Caret() { return std::nullopt; }
    // The same as Raise along these nodes, whose parents may be others by now.
    static void RaiseAlong(const std::vector<Ref<Node>>& nodes, std::string_view event, std::any value,
                           const Touch& touch);
    // A finger came and went on this node or on a child.
    virtual void HearClick() {}
    // Once it has heard that, its parents do, each of its own child.
    void TellParentsOfClick();
    // Its own look, without its place: the canvas stands at its upper left corner.
    virtual void Draw(Canvas&) {}
    void DrawAll(Canvas& canvas);
    // Something of it looks different now.
    void MarkChanged() const noexcept;

    // From its own upper left corner to the parent's.
    Affine ToParent() const;
    Vector2 Corner() const noexcept { return isAnchored_ ? position_ - pivot_ * size_ : position_; }
    bool HasSizeOfItsOwn() const noexcept { return !isFullScreen_; }
    // How far it has gone, and how much it has grown, because its parent has another size than in its source.
    // Pages and transitions say places and sizes without that.
    const Vector2& Shift() const noexcept { return shift_; }
    const Vector2& Growth() const noexcept { return growth_; }

protected:
    void Disposing() override;

    // What its source says. Called once, before it has a parent.
    virtual void Build(const NodePlan& plan);
    // After the size is another one, before anybody hears of it.
    virtual void HearResize(const Vector2& /*formerSize*/) {}
    virtual void HearMove(const Vector2& /*formerPosition*/) {}
    virtual void EnterStage(Kui::Root& root);
    virtual void LeaveStage();
    // Called when it may show or not show any more.
    void HearShowing();

    // False, with an error in the log, for what is no number. Also false for a disposed node, silently.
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

    // A node with its listeners to an event, as they were when it began.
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
    std::weak_ptr<const Graph> shownBy_;  // in the place of a parent
    std::weak_ptr<Kui::Group> group_;
    std::vector<std::unique_ptr<EventListener>> listeners_;
    std::vector<Followed> followed_;
    std::vector<std::weak_ptr<Node>> followers_;
    // Counts the nodes that are left of its package.
    std::shared_ptr<const void> origin_;

    Vector2 position_;
    Vector2 size_;
    Vector2 scale_{1, 1};
    Vector2 pivot_;
    Vector2 shift_;
    Vector2 growth_;
    float rotation_ = 0;
    float uprightRotation_ = 0;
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
