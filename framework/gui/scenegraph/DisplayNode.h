#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/collections/Visitors.h"
#include "framework/core/components/ChildList.h"
#include "framework/core/components/OwnedComponents.h"
#include "framework/core/types/Value.h"
#include "framework/gui/scenegraph/Transform.h"

namespace Varnis::GUI::SceneGraph {

class DisplayNode;
class DisplayRoot;

// IntervalSEC is the time since the last frame, in seconds.
struct UpdateArgs {
    float IntervalSEC = 0;
};
struct GraphicsArgs {
    Display::Graphics& Graphics;
    float IntervalSEC = 0;
};

// Base of components, which give a node additional behaviour.
class DisplayNodeComponents : public Components::OwnedComponent<DisplayNode> {
public:
    void InternalUpdate() { OnUpdate(); }

protected:
    void Disposing() override {}

    // Called once a frame, before the node itself is updated.
    virtual void OnUpdate() {}
};

// A node that can be drawn, with its children. All coordinates are those of the parent: children move along
// with their node, and are drawn over it, the last one on top. A derived class overrides the hooks (On…);
// other code listens to the events, which are raised after the hooks.
//
//     auto square = MakeRef<DisplayNode>();
//     square->SetPosition({100, 50, 0});
//     square->DrawBegin.Add([](DisplayNode&, const GraphicsArgs& args) {
//         args.Graphics.FillRect(0, 0, 9, 9);
//     });
//     root.AddChild(square);
//
// A walk over children visits those that were there when it began, even if the children change meanwhile.
class DisplayNode : public Disposable, public Components::ChildList<DisplayNode> {
public:
    using Vector2 = Geometry::Vector2;
    using Vector3 = Geometry::Vector3;

    DisplayNode() = default;
    ~DisplayNode() override;

    Text Name;
    Value Tag;

    // The name or, without one, that of the class.
    std::string ToString() const;

    // Null if there is none.
    DisplayNode* Parent() const noexcept { return parent_; }
    DisplayRoot* Root() const noexcept { return root_; }

    // ---- Events. A listener of HitTest sets its last argument to whether the point hits the node. The last
    // listener decides.

    Event<DisplayNode&, const UpdateArgs&> Update;
    Event<DisplayNode&, const GraphicsArgs&> DrawBegin;  // below its children
    Event<DisplayNode&, const GraphicsArgs&> DrawAfter;  // over them
    Event<DisplayNode&, const GraphicsArgs&> DrawHUD;    // over the whole scene
    Event<DisplayNode&, const Vector2&, bool&> HitTest;

    // ---- Components. At most one of each class.

    using ComponentList = Components::OwnedComponents<DisplayNode, DisplayNodeComponents>;
    ComponentList& Components();
    // The component of this class or of a derived one. Null if there is none.
    template <class C>
    Ref<C> GetComponentAs() const {
        return components_ ? components_->GetComponentAs<C>(true) : Ref<C>();
    }

    // ---- The place in the parent. The rotation is in radians.

    const Vector3& Position() const noexcept { return transform_.Translation(); }
    void SetPosition(const Vector3& value) noexcept { transform_.SetTranslation(value); }
    float Rotation() const noexcept { return transform_.Rotation(); }
    void SetRotation(float value) noexcept { transform_.SetRotation(value); }
    const Vector2& Scale() const noexcept { return transform_.Scale(); }
    void SetScale(const Vector2& value) noexcept { transform_.SetScale(value); }

    // The pointer in the node's own coordinates. NaN without a root.
    virtual Vector2 LocalMouseLocation() const;

    // The nodes from the topmost one down to this one.
    std::vector<const DisplayNode*> SceneGraphTreePath() const;

    // Convert between the node's own coordinates and those of its parent, or those around the topmost node.
    // For a node without a parent, the last two change nothing.
    Vector3 TransformLocalToParent(const Vector3& local) const { return transform_.LocalToParent(local); }
    Vector3 TransformParentToLocal(const Vector3& parent) const { return transform_.ParentToLocal(parent); }
    Vector3 TransformLocalToRoot(Vector3 local) const;
    Vector3 TransformRootToLocal(const Vector3& root) const;

    // ---- Children; ChildList has more functions. A child that has another parent is removed from it and
    // disposed first, and so arrives without children. A node cannot be added to itself, or to a node below
    // it.

    // Whether `child` is this node, or anywhere below it.
    bool ContainsChild(const DisplayNode& child) const;
    void RemoveChildByName(const Text& name, bool dispose);
    void RemoveAllChildren(bool dispose) { RemoveChildren(0, -1, dispose); }
    void RemoveFromParent(bool dispose);

    // With `recursion` also visits everything below: all children first, then those of the first child, and
    // so on. If a visitor returns true, the walk ends and returns true as well.
    template <class Visitor>
    bool ForEachChildren(Visitor&& visitor, bool recursion) const {
        const Snapshot children = Children();
        if (!children) return false;
        for (const Ref<DisplayNode>& child : *children)
            if (StopsAt(visitor, child)) return true;
        if (recursion)
            for (const Ref<DisplayNode>& child : *children)
                if (child->ForEachChildren(visitor, true)) return true;
        return false;
    }

protected:
    void Disposing() override {}

    virtual void OnUpdate(const UpdateArgs&) {}
    virtual void OnDrawHUD(const GraphicsArgs&) {}
    virtual void OnDrawBegin(const GraphicsArgs&) {}
    virtual void OnDrawAfter(const GraphicsArgs&) {}
    virtual bool OnHitTest(const Vector2& /*localPoint*/) { return false; }

    // ---- The frame, which the root begins

    void InternalUpdate(const UpdateArgs& args);
    void InternalVisit(const GraphicsArgs& args);
    void InternalVisitHUD(const GraphicsArgs& args);
    // The topmost node at this point for which `select` returns true. Null if there is none. Children are
    // asked even if `select` refuses their parent.
    DisplayNode* InternalHitTest(const Vector2& point, const VisitorRef<const DisplayNode&>& select);

private:
    friend ChildList;
    friend DisplayRoot;

    bool Join(const Ref<DisplayNode>& child, int index);
    void Leave(const Ref<DisplayNode>& child, bool dispose);
    void SetRoot(DisplayRoot* root);
    // Calls draw() with the transform of the node, which is removed again even after an error.
    template <class Draw>
    void DrawInPlace(Display::Graphics& graphics, const Draw& draw);

    DisplayNode* parent_ = nullptr;
    DisplayRoot* root_ = nullptr;
    Transform transform_;
    std::unique_ptr<ComponentList> components_;  // made with the first one
};

}  // namespace Varnis::GUI::SceneGraph
