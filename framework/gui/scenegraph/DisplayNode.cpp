/*
 * Keeps a tree of nodes and carries updates, drawing and hit tests through it. Join and Leave
 * maintain the links: a child's `parent_` names the node that holds it, and its `root_` is passed
 * down to its whole subtree. Updates and drawing go from a node to its children, each drawn inside
 * the transform of its parent. Hit tests ask the children before the node itself, and convert the
 * point into the coordinates of each child on the way down.
 */
#include "framework/gui/scenegraph/DisplayNode.h"

#include <algorithm>

#include "framework/gui/scenegraph/DisplayRoot.h"

namespace Varnis::GUI::SceneGraph {

// Others may still hold a Ref to a child, so its plain pointers to this node and the root are
// cleared.
DisplayNode::~DisplayNode() {
    ForEachChildren(
        [](const Ref<DisplayNode>& child) {
            child->parent_ = nullptr;
            child->SetRoot(nullptr);
        },
        false);
}

std::string DisplayNode::ToString() const {
    return Name.IsNullOrEmpty() ? "Varnis.GUI.SceneGraph.DisplayNode" : Name.Str();
}

// The list is made on first use; InternalUpdate checks `components_` itself, so nodes without
// components never get one.
DisplayNode::ComponentList& DisplayNode::Components() {
    if (!components_) components_ = std::make_unique<ComponentList>(*this);
    return *components_;
}

// NaN while the node is not below a root, so callers must be ready for it.
Geometry::Vector2 DisplayNode::LocalMouseLocation() const {
    return root_ != nullptr ? Vector2(TransformRootToLocal(root_->RootMousePoint())) : Vector2::NaN;
}

std::vector<const DisplayNode*> DisplayNode::SceneGraphTreePath() const {
    std::vector<const DisplayNode*> path;
    for (const DisplayNode* node = this; node != nullptr; node = node->parent_) path.push_back(node);
    std::ranges::reverse(path);
    return path;
}

// A node without a parent returns the place unchanged. For a node further down, the loop applies
// every transform on the way up, including that of the top node.
Geometry::Vector3 DisplayNode::TransformLocalToRoot(Vector3 local) const {
    if (parent_ == nullptr) return local;
    for (const DisplayNode* node = this; node != nullptr; node = node->parent_)
        local = node->TransformLocalToParent(local);
    return local;
}

Geometry::Vector3 DisplayNode::TransformRootToLocal(const Vector3& root) const {
    if (parent_ == nullptr) return root;
    // TransformRootToLocal on the top node would return its argument unchanged and so leave out
    // the top's own transform. The child directly below therefore calls the top's
    // TransformParentToLocal. This makes the function the reverse of TransformLocalToRoot.
    const bool isBelowTop = parent_->parent_ == nullptr;
    return TransformParentToLocal(isBelowTop ? parent_->TransformParentToLocal(root)
                                             : parent_->TransformRootToLocal(root));
}

// ---- Children

bool DisplayNode::ContainsChild(const DisplayNode& child) const {
    // The walk starts at `child`, so a node also contains itself. Join relies on this to refuse
    // adding a node to itself.
    const DisplayNode* node = &child;
    while (node != nullptr && node != this) node = node->parent_;
    return node != nullptr;
}

bool DisplayNode::Join(const Ref<DisplayNode>& child, int index) {
    // Checked before anything changes: on a throw the child still has its old parent. A cycle
    // would make the walks along `parent_` endless.
    if (child->ContainsChild(*this))
        throw Exception(
            "An object cannot be added as a child to itself or one of its children (or children's children, "
            "etc.)");
    child->RemoveFromParent(true);
    child->parent_ = this;
    child->SetRoot(root_);
    Insert(child, index);
    return true;
}

void DisplayNode::Leave(const Ref<DisplayNode>& child, bool dispose) {
    // The child must be free of this node even if its disposal fails.
    struct Leaving {
        // A copy, not a reference: it keeps the node alive after Take, even if `child` refers to
        // the entry that is taken out.
        const Ref<DisplayNode> Node;
        ~Leaving() {
            Node->parent_ = nullptr;
            Node->SetRoot(nullptr);
        }
    } const leaving{child};
    Take(*leaving.Node);
    if (!dispose) return;
    // The children go before their parent is disposed. During both steps `parent_` and `root_` of
    // the node are still set, because Leaving clears them only at the end.
    leaving.Node->RemoveAllChildren(true);
    leaving.Node->Dispose();
}

void DisplayNode::RemoveChildByName(const Text& name, bool dispose) {
    ForEachChildren(
        [&](const Ref<DisplayNode>& child) { return child->Name == name && RemoveChild(*child, dispose); },
        false);
}

void DisplayNode::RemoveFromParent(bool dispose) {
    if (parent_ != nullptr) parent_->RemoveChild(*this, dispose);
}

// Stopping at an equal root leaves out the whole subtree. This is right only as long as children
// have the same root as their parent.
void DisplayNode::SetRoot(DisplayRoot* root) {
    if (root_ == root) return;
    root_ = root;
    ForEachChildren([root](const Ref<DisplayNode>& child) { child->SetRoot(root); }, false);
}

// ---- The frame

void DisplayNode::InternalUpdate(const UpdateArgs& args) {
    if (components_)
        components_->ForEach(
            [](const Ref<DisplayNodeComponents>& component) { component->InternalUpdate(); });
    // The node's components and its own update come first, so the children see its state of this
    // frame.
    OnUpdate(args);
    Update(*this, args);
    ForEachChildren([&args](const Ref<DisplayNode>& child) { child->InternalUpdate(args); }, false);
}

template <class Draw>
void DisplayNode::DrawInPlace(Display::Graphics& graphics, const Draw& draw) {
    // Outside the try block: if the push itself fails, there is nothing to pop. After it, the pop
    // happens on both ways out, so an exception in a drawing handler does not shift the nodes
    // drawn later.
    graphics.PushTransform();
    try {
        transform_.Apply(graphics);
        draw();
    } catch (...) {
        graphics.PopTransform();
        throw;
    }
    graphics.PopTransform();
}

void DisplayNode::InternalVisit(const GraphicsArgs& args) {
    DrawInPlace(args.Graphics, [&] {
        OnDrawBegin(args);
        DrawBegin(*this, args);
        // The children are drawn between the two pairs of calls, so what OnDrawAfter and DrawAfter
        // draw comes after the whole subtree.
        ForEachChildren([&args](const Ref<DisplayNode>& child) { child->InternalVisit(args); }, false);
        OnDrawAfter(args);
        DrawAfter(*this, args);
    });
}

void DisplayNode::InternalVisitHUD(const GraphicsArgs& args) {
    DrawInPlace(args.Graphics, [&] {
        OnDrawHUD(args);
        DrawHUD(*this, args);
        ForEachChildren([&args](const Ref<DisplayNode>& child) { child->InternalVisitHUD(args); }, false);
    });
}

DisplayNode* DisplayNode::InternalHitTest(const Vector2& point,
                                          const VisitorRef<const DisplayNode&>& select) {
    // The children are tried from last to first, so where several are hit the last one wins. They
    // are asked even if `point` misses this node or `select` refuses it, so a child outside its
    // parent's area can be hit.
    if (const Snapshot children = Children())
        for (auto child = children->rbegin(); child != children->rend(); ++child) {
            const Vector3 below = (*child)->TransformParentToLocal({point.X, point.Y, 0});
            if (DisplayNode* const hit = (*child)->InternalHitTest(Vector2(below), select)) return hit;
        }
    if (!select(*this)) return nullptr;
    bool isHit = OnHitTest(point);
    // HitTest is asked only if OnHitTest has found no hit.
    if (!isHit) HitTest(*this, point, isHit);
    return isHit ? this : nullptr;
}

}  // namespace Varnis::GUI::SceneGraph
