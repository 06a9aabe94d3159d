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

// A node with children, controllers and transitions, each with its name. Windows are made of them.
//
//     const Ref<Button> buy = card->Child<Button>("btn_buy");
//     card->Controller("status")->Select("sold");
//
// Who expects a name and finds none, or another kind of node, gets null and leaves a record (MissingNames.h).
// Who can do without asks for TryChild, TryController or TryTransition and leaves none.
class Component : public Node {
public:
    ~Component() override;

    // ---- Children, from the lowest to the topmost

    std::span<const Ref<Node>> Children() const noexcept { return children_; }
    int ChildCount() const noexcept { return static_cast<int>(children_.size()); }

    // By name, or by a path such as "panel/btn_ok"; a whole number in it is an index.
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
    // -1 for what is no child of it.
    int IndexOf(const Node& child) const noexcept;

    // From wherever it was, to the top, or to an index. Those with a sorting order come after all others. A
    // node that this one stands in is refused, with an error in the log.
    void AddChild(const Ref<Node>& child) { AddChild(child, ChildCount()); }
    void AddChild(const Ref<Node>& child, int index);
    // It can be added again, unless it is disposed of.
    void RemoveChild(const Ref<Node>& child, bool dispose = false);
    void RemoveAllChildren(bool dispose = false);

    // ---- Controllers

    std::span<const Ref<Kui::Controller>> Controllers() const noexcept { return controllers_; }
    Ref<Kui::Controller> Controller(std::string_view name) const;
    Ref<Kui::Controller> TryController(std::string_view name) const;

    std::span<const Ref<Kui::Transition>> Transitions() const noexcept { return transitions_; }
    Ref<Kui::Transition> Transition(std::string_view name) const;
    Ref<Kui::Transition> TryTransition(std::string_view name) const;

    // Of a window that it is the content of, as its source says: what stands around it, and what closes it,
    // which can also be that of the frame. Null when there is none.
    Ref<Component> Frame() const;
    Ref<Node> CloseButton() const;

    // Its children show inside of its own area only.
    bool IsClipped() const noexcept { return isClipped_; }
    void SetClipped(bool isClipped);

    // Moves what is larger than the component. Null when its source does not say that it scrolls.
    const Ref<Scroller>& Scrolling() const noexcept { return scroller_; }
    void SetScrolls(Scrolls ways);

    // Whether Tab and the arrow keys can bring the focus to what is in it.
    bool LetsFocusIn() const noexcept { return letsFocusIn_; }
    void SetLetsFocusIn(bool letsFocusIn) noexcept { letsFocusIn_ = letsFocusIn; }

    // The address of its item, such as "ui://CommonPackage/coin_item"; empty for one made by code alone.
    const std::string& Address() const noexcept { return address_; }
    // What its source tells the code that uses it, such as "Notes: 20,65,110". No player reads it.
    const std::string& Notes() const noexcept { return notes_; }

    // ---- For the toolkit

    // Shows the page that a controller of it has now.
    void ShowPages(const Kui::Controller& controller);
    // Of a button among the children, or of the chosen row of a list.
    void SelectPageOf(const Node& node, int row = -1);
    // How far its children have been moved to the left and up.
    Vector2 Scrolled() const noexcept;
    // How far its children reach, from its corner.
    virtual Vector2 ContentSize() const;
    virtual void HearScroll() {}
    // One of them came, went, has another size, or began or ended to show.
    virtual void HearChild() {}
    // A finger came and went on a child, or somewhere in it.
    virtual void HearClickOn(const Ref<Node>& /*child*/) {}
    void HearTouch(TouchPhase phase, const Touch& touch) override;
    bool HearWheel(const Vector2& notches) override;
    Node* Hit(const Vector2& point) override;
    void Draw(Canvas& canvas) override;

protected:
    // For classes that are bound to an item (Packages::Bind): all children are there, and the look of the
    // first pages.
    virtual void Constructed() {}
    // In every frame in which it shows, once CallMeInFrames has been called.
    virtual void Updating(double /*seconds*/) {}
    void CallMeInFrames();
    // Buttons, lists and so on are hit everywhere in their area, others only where a child is.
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
