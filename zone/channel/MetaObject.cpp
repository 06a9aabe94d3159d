/*
 * Implements the nodes of a tree: how they join and leave a parent, are updated from the top down,
 * and are disposed of. Joining is MayJoin, then Enter; leaving is Forget, then Part. Both sides
 * are kept in step, the child list of the parent and the raw pointer parent_ of the child.
 */
#include "zone/channel/MetaObject.h"

#include "framework/core/log/LoggerFactory.h"
#include "zone/channel/MetaStage.h"

namespace Varnis::Meta::Layout {

MetaStage* MetaObject::Root() const noexcept {
    auto* node = const_cast<MetaObject*>(this);
    while (node->parent_ != nullptr) node = node->parent_;
    return dynamic_cast<MetaStage*>(node);
}

AbstractCollectionPool* MetaObject::ObjectPool() const noexcept {
    MetaStage* const root = Root();
    return root != nullptr ? &root->objectPool_ : nullptr;
}

void MetaObject::RemoveFromParent(bool dispose) {
    if (parent_ != nullptr) parent_->RemoveChild(*this, dispose);
}

MetaObject::ComponentList& MetaObject::Components() {
    if (!components_) components_ = std::make_unique<ComponentList>(*this);
    return *components_;
}

std::string MetaObject::ToString() const {
    return Name.IsNullOrEmpty() ? FullNameOf(typeid(*this)) : Name.Str();
}

void MetaObject::OnDisposingEvents() {
    Update.Clear();
    EndUpdate.Clear();
    Error.Clear();
}

// Messages that an actor queues in OnUpdate or an Update listener go out in the same tick, since
// OnEndUpdate runs later. Those queued by an EndUpdate listener wait for the next tick.
void MetaObject::InternalUpdate(std::int32_t intervalMS) {
    if (components_)
        components_->ForEach([](const Ref<MetaObjectComponent>& component) { component->InternalUpdate(); });
    OnUpdate(intervalMS);
    Update(*this, intervalMS);
    OnUpdateChilds(intervalMS);
    OnEndUpdate(intervalMS);
    EndUpdate(*this, intervalMS);
}

void MetaObject::InvokeError(const std::exception_ptr& error) {
    if (!Error.IsEmpty()) {
        Error(*this, error);
        return;
    }
    const MetaStage* const root = Root();
    (root != nullptr ? root->Log() : Log::LoggerFactory::GetLogger(ClassNameOf(typeid(*this))))->Error(error);
}

// ---- Containers

MetaObjectContainer::~MetaObjectContainer() {
    // Others may hold a child longer than this node lives, and its parent_ would then point to
    // freed memory.
    if (const Snapshot children = Children())
        for (const Ref<MetaObject>& child : *children) child->parent_ = nullptr;
}

bool MetaObjectContainer::ContainsChild(const MetaObject& child) const {
    const MetaObject* node = &child;
    while (node != nullptr && node != this) node = node->parent_;
    return node != nullptr;
}

bool MetaObjectContainer::MayJoin(const MetaObject& child) const {
    // This test comes first, so a node above this one that has a parent itself gives false. The
    // exception is left for one without a parent.
    if (child.parent_ != nullptr) return false;
    const auto* const container = dynamic_cast<const MetaObjectContainer*>(&child);
    if (container != nullptr && container->ContainsChild(*this))
        throw Exception(
            "An object cannot be added as a child to itself or one of its children (or children's children, "
            "etc.)");
    return true;
}

void MetaObjectContainer::Enter(const Ref<MetaObject>& child, int index) {
    Insert(child, index);
    child->parent_ = this;
    child->OnAdded(*this);
    OnChildAdded(child);
    OnAddChild(*this, child);
}

void MetaObjectContainer::Part(const Ref<MetaObject>& child, bool dispose) {
    // `child` may refer to an entry of the list that Take removes, so this copy keeps the object
    // alive until the end.
    const Ref<MetaObject> leaving = child;
    Take(*leaving);
    // The child is free in any case: with an error, too, it may outlive this node.
    const struct Freed {
        MetaObject& Child;
        ~Freed() { Child.parent_ = nullptr; }
    } freed{*leaving};
    leaving->OnRemoved(*this);
    OnChildRemoved(leaving);
    OnRemoveChild(*this, leaving);
    if (dispose) leaving->Dispose();
}

bool MetaObjectContainer::Join(const Ref<MetaObject>& child, int index) {
    if (!MayJoin(*child)) return false;
    Enter(child, index);
    return true;
}

void MetaObjectContainer::Leave(const Ref<MetaObject>& child, bool dispose) {
    // Without this, a MetaObjectMap would still find the child by its key after it has left.
    Forget(*child);
    Part(child, dispose);
}

void MetaObjectContainer::OnUpdateChilds(std::int32_t intervalMS) {
    // A child that leaves during the walk is still updated, then without a parent. One that joins
    // waits for the next tick.
    if (const Snapshot children = Children())
        for (const Ref<MetaObject>& child : *children) child->InternalUpdate(intervalMS);
}

void MetaObjectContainer::OnDisposingEvents() {
    OnAddChild.Clear();
    OnRemoveChild.Clear();
    MetaObject::OnDisposingEvents();
}

void MetaObjectContainer::Disposing() {
    OnDisposingEvents();
    const Snapshot children = Children();
    if (!children) return;
    // The children still have their parent here and can reach the stage. One of them may move to
    // another node meanwhile, hence the test of parent_ below.
    for (const Ref<MetaObject>& child : *children) child->Dispose();
    // OnRemoved is not called for these children.
    for (const Ref<MetaObject>& child : *children)
        if (child->parent_ == this) child->parent_ = nullptr;
    TakeAll();
}

}  // namespace Varnis::Meta::Layout
