#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/uikit/MissingNames.h"
#include "framework/uikit/motion/Transition.h"
#include "framework/uikit/nodes/Controller.h"
#include "framework/uikit/nodes/Node.h"
#include "framework/uikit/nodes/PageLinks.h"

namespace Kui {

class Scroller;

// A node with children, controllers and transitions, each with a name. Windows are made of components.
//
//     const Ref<Button> buy = card->Child<Button>("btn_buy");
//     card->Controller("status")->Select("sold");
//
// If there is no such name, or a node of another kind has it, the look-up returns null and records the name,
// see MissingNames.h. TryChild, TryController and TryTransition record nothing, for what may be missing.
class Component : public Node {
public:
    ~Component() override;

    // ---- Children, from the lowest to the topmost

    std::span<const Ref<Node>> Children() const noexcept { return children_; }
    int ChildCount() const noexcept { return static_cast<int>(children_.size()); }

    // `path` is a name, or a path such as "panel/btn_ok". A whole number in it is an index.
    template <class T = Node>
    Ref<T> Child(std::string_view path) const {
        return Expect<T>(TryChild(path), path);
    }
    template <class T = Node>
    Ref<T> TryChild(std::string_view path) const {
        return Find(path).template As<T>();
    }
    // Null for an index outside.
    Ref<Node> ChildAt(int index) const;
    // -1 if the node is no child of this component.
    int IndexOf(const Node& child) const noexcept;

    // Takes the child from its former parent, and puts it on top, or at an index. Children with a sorting
    // order come after all others. If the node contains this component, it is refused, with an error in the
    // log.
    void AddChild(const Ref<Node>& child) { AddChild(child, ChildCount()); }
    void AddChild(const Ref<Node>& child, int index);
    // The child can be added again, unless it was disposed.
    void RemoveChild(const Ref<Node>& child, bool dispose = false);
    void RemoveAllChildren(bool dispose = false);

    // ---- Controllers

    std::span<const Ref<Kui::Controller>> Controllers() const noexcept { return controllers_; }
    Ref<Kui::Controller> Controller(std::string_view name) const;
    Ref<Kui::Controller> TryController(std::string_view name) const;

    std::span<const Ref<Kui::Transition>> Transitions() const noexcept { return transitions_; }
    Ref<Kui::Transition> Transition(std::string_view name) const;
    Ref<Kui::Transition> TryTransition(std::string_view name) const;

    // For the content of a window, as its source says: what stands around it, and the button that closes it,
    // which may belong to the frame. Null if there is none.
    Ref<Component> Frame() const;
    Ref<Node> CloseButton() const;

    // Whether children only show inside the area of this component.
    bool IsClipped() const noexcept { return isClipped_; }
    void SetClipped(bool isClipped);

    // Scrolls content that is larger than the component. Null unless the source or SetScrolls says that it
    // scrolls.
    const Ref<Scroller>& Scrolling() const noexcept { return scroller_; }
    void SetScrolls(Scrolls ways);

    // Whether Tab and the arrow keys can bring the focus to nodes in this component.
    bool LetsFocusIn() const noexcept { return letsFocusIn_; }
    void SetLetsFocusIn(bool letsFocusIn) noexcept { letsFocusIn_ = letsFocusIn; }

    // The address of the component's item, such as "ui://CommonPackage/coin_item". Empty if code alone has
    // made it.
    const std::string& Address() const noexcept { return address_; }
    // What the source tells the code that uses the component, such as "Notes: 20,65,110". Players do not see
    // it.
    const std::string& Notes() const noexcept { return notes_; }

    // ---- For the toolkit

    // Shows the current page of one of this component's controllers.
    void ShowPages(const Kui::Controller& controller);
    // Selects the page that the source ties to a button among the children, or to the chosen row of a list.
    void SelectPageOf(const Node& node, int row = -1);
    // How far the children have been moved to the left and up, in units.
    Vector2 Scrolled() const noexcept;
    // How far the children reach, from the upper left corner of this component.
    virtual Vector2 ContentSize() const;
    virtual void HearScroll() {}
    // Called when a child was added, removed or resized, or when it may have begun or ended to show.
    virtual void HearChild() {}
    // Called when a finger has clicked a child, or something in it.
    virtual void HearClickOn(const Ref<Node>& /*child*/) {}
    void HearTouch(TouchPhase phase, const Touch& touch) override;
    bool HearWheel(const Vector2& notches) override;
    Node* Hit(const Vector2& point) override;
    void Draw(Canvas& canvas) override;

protected:
    // For classes that are bound to an item (Packages::Bind). Called when all children are there, and the
    // first pages show.
    virtual void Constructed() {}
    // Called in every frame in which the component shows, after CallMeInFrames.
    virtual void Updating(double /*seconds*/) {}
    void CallMeInFrames();
    // Whether a finger hits the component anywhere in its area, as buttons and lists do. Others are only hit
    // where a child is.
    virtual bool CatchesTouches() const;

    void Disposing() override;
    void Build(const NodePlan& plan) override;
    void HearResize(const Vector2& formerSize) override;
    void EnterStage(Kui::Root& root) override;
    void LeaveStage() override;

private:
    friend class Node;
    friend class Packages;
    friend class Kui::Root;

    template <class T>
    Ref<T> Expect(Ref<Node> found, std::string_view path) const {
        Ref<T> child = found.template As<T>();
        if (!child && !IsDisposed())
            MissingNames::Add(*this, path, NameOfKind<T>(), static_cast<bool>(found));
        return child;
    }

    Ref<Node> Find(std::string_view path) const;
    void Take(Node& child);
    void DrawScrolled(Canvas& canvas);
    void Sort(Node& child);
    void Insert(Ref<Node> child, int index);

    std::vector<Ref<Node>> children_;
    std::vector<Ref<Kui::Controller>> controllers_;
    std::vector<Ref<Kui::Transition>> transitions_;
    PageLinks links_;
    std::shared_ptr<const PackagePlan> plan_;  // the links refer to it
    std::string address_;
    std::string frame_;
    std::string closeButton_;
    std::string notes_;
    bool isClipped_ = false;
    bool letsFocusIn_ = true;
    Ref<Scroller> scroller_;
};

}  // namespace Kui
