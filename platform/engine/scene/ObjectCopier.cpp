/*
 * Copies a tree of objects in three passes. Make first builds the objects with their components
 * and notes each original with its copy. CopyFields then lets an original component describe
 * itself to a Writer and its copy to a Reader, with the Keeper between them, so Describe must
 * visit the same fields in the same order both times. Begin and UpdateActivity come last, when the
 * fields are in place. Nested copies share the Keeper, which is why the pairs are swapped out
 * before any component begins.
 */
#include "platform/engine/scene/ObjectCopier.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "platform/engine/Log.h"
#include "platform/engine/assets/Asset.h"
#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/scene/Scene.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

namespace {

// Null for a component that cannot be copied.
const ComponentKind* KindOf(Scenes& home, const Component& component) {
    return component.Exists() ? home.Kinds().KindOf(component) : nullptr;
}

}  // namespace

// Stores the fields of one component between writing and reading, and which object is the copy of which.
class ObjectCopier::Keeper {
public:
    std::vector<Pair> pairs;
    std::unordered_map<const GameObject*, GameObject*> copies;

    // Values lie one after another, with no sizes or types between them, so Take must ask for the
    // same sizes in the same order.
    void Put(const void* start, std::size_t size) {
        const auto* const bytes = static_cast<const std::byte*>(start);
        values_.insert(values_.end(), bytes, bytes + size);
    }
    void Take(void* start, std::size_t size) {
        std::copy_n(values_.data() + next_, size, static_cast<std::byte*>(start));
        next_ += size;
    }
    void Put(const Handle<GameObject>& object) { objects_.push_back(object); }
    // A handle to an object of the copied tree is turned to its copy. One to an object outside
    // stays as it is, and so does a null one, since null is never a key of copies.
    Handle<GameObject> TakeObject() {
        const Handle<GameObject> object = objects_[nextObject_++];
        const auto copy = copies.find(object.Get());
        return copy != copies.end() ? Handle<GameObject>(*copy->second) : object;
    }
    void Put(std::shared_ptr<Asset> asset) { assets_.push_back(std::move(asset)); }
    std::shared_ptr<Asset> TakeAsset() { return std::move(assets_[nextAsset_++]); }

    void ForgetFields() noexcept {
        values_.clear();
        objects_.clear();
        assets_.clear();
        next_ = nextObject_ = nextAsset_ = 0;
    }

private:
    std::vector<std::byte> values_;
    std::vector<Handle<GameObject>> objects_;
    std::vector<std::shared_ptr<Asset>> assets_;
    std::size_t next_ = 0, nextObject_ = 0, nextAsset_ = 0;
};

class ObjectCopier::Writer final : public Fields {
public:
    explicit Writer(Keeper& kept) : kept_(kept) {}

private:
    void Value(bool& value) override { kept_.Put(&value, sizeof value); }
    void Value(std::int32_t& value) override { kept_.Put(&value, sizeof value); }
    void Value(std::uint32_t& value) override { kept_.Put(&value, sizeof value); }
    void Value(float& value) override { kept_.Put(&value, sizeof value); }
    void Value(std::string& value) override {
        Count(value.size());
        kept_.Put(value.data(), value.size());
    }
    // No count is stored: both components must offer a span of the same size.
    void Value(std::span<float> values) override { kept_.Put(values.data(), values.size_bytes()); }
    void Choice(std::int32_t& value, std::span<const std::string_view>) override { Value(value); }
    void Bytes(Row& row) override {
        const std::span<const std::byte> bytes = row.Bytes();
        // Counts items, not bytes, as the Reader passes this number to Resize: 12 bytes in items
        // of 4 are stored as 3.
        Count(bytes.size() / row.ItemSize);
        kept_.Put(bytes.data(), bytes.size());
    }
    void Reference(Handle<GameObject>& object) override { kept_.Put(object); }
    void Reference(std::shared_ptr<Asset>& asset) override { kept_.Put(asset); }
    std::size_t Count(std::size_t count) override {
        kept_.Put(&count, sizeof count);
        return count;
    }
    void Fail(const std::string& what) override { throw std::logic_error(what); }

    Keeper& kept_;
};

class ObjectCopier::Reader final : public Fields {
public:
    explicit Reader(Keeper& kept) : kept_(kept) {}

private:
    void Value(bool& value) override { kept_.Take(&value, sizeof value); }
    void Value(std::int32_t& value) override { kept_.Take(&value, sizeof value); }
    void Value(std::uint32_t& value) override { kept_.Take(&value, sizeof value); }
    void Value(float& value) override { kept_.Take(&value, sizeof value); }
    void Value(std::string& value) override {
        value.resize(Count(0));
        kept_.Take(value.data(), value.size());
    }
    void Value(std::span<float> values) override { kept_.Take(values.data(), values.size_bytes()); }
    void Choice(std::int32_t& value, std::span<const std::string_view>) override { Value(value); }
    void Bytes(Row& row) override {
        row.Resize(Count(0));
        kept_.Take(row.Bytes().data(), row.Bytes().size());
    }
    void Reference(Handle<GameObject>& object) override { object = kept_.TakeObject(); }
    void Reference(std::shared_ptr<Asset>& asset) override { asset = kept_.TakeAsset(); }
    // The argument is ignored. A Describe that goes through a list gets the stored count here and
    // can size the list of the copy by it.
    std::size_t Count(std::size_t) override {
        std::size_t count = 0;
        kept_.Take(&count, sizeof count);
        return count;
    }
    void Fail(const std::string& what) override { throw std::logic_error(what); }

    Keeper& kept_;
};

ObjectCopier::ObjectCopier() : kept_(std::make_unique<Keeper>()) {}
ObjectCopier::~ObjectCopier() = default;

GameObject& ObjectCopier::Copy(const GameObject& original, Scene& scene, GameObject* parent, Stays stays) {
    // A copied component may itself make a copy in OnCreated, so the list of the outer copy is kept aside.
    std::vector<Pair> outer = std::exchange(kept_->pairs, {});
    // An outer copy no longer needs this map: its CopyFields has ended before its Begin can lead
    // here.
    kept_->copies.clear();
    GameObject& root = Make(original, scene, parent);
    root.SetName(root.Name() + "(Clone)");
    // Make has copied the local place, which already gives the same place in the world if both
    // have the same parent.
    if (stays == Stays::PlaceInWorld && original.transform_.Parent() != parent)
        root.transform_.SetPlaceOf(original.transform_);
    CopyFields();
    // Puts the outer list back first and gives Begin a list of its own, so a copy made by a
    // component that begins cannot change the list being walked.
    Begin(std::exchange(kept_->pairs, std::move(outer)));
    root.UpdateActivity();
    return root;
}

void ObjectCopier::CopyChildren(const GameObject& original, Scene& scene) {
    std::vector<Pair> outer = std::exchange(kept_->pairs, {});
    kept_->copies.clear();
    std::vector<GameObject*> roots;
    for (const GameObject* const child : original.transform_.Children())
        roots.push_back(&Make(*child, scene, nullptr));
    CopyFields();
    Begin(std::exchange(kept_->pairs, std::move(outer)));
    for (GameObject* const root : roots) root->UpdateActivity();
}

// Notes its own pair before it calls itself for the children, so parents come before children in
// pairs, and the first pair is that of the first object made.
GameObject& ObjectCopier::Make(const GameObject& original, Scene& scene, GameObject* parent) {
    Scenes& home = original.Home();
    GameObject& copy = home.Make(scene, original.Name(), parent);
    copy.transform_.SetLocal(original.transform_.LocalPosition(), original.transform_.LocalRotation(),
                             original.transform_.LocalScale());
    copy.layer_ = original.layer_;
    copy.isActive_ = original.isActive_;
    copy.isActiveInScene_ = false;
    for (const auto& component : original.components_) {
        const ComponentKind* const kind = KindOf(home, *component);
        if (kind) copy.components_.push_back(kind->Make(copy));
    }
    kept_->pairs.push_back({&original, &copy});
    kept_->copies.emplace(&original, &copy);
    // The copy can stand below the original. Left out here, since it would be copied again and again.
    const GameObject* const root = kept_->pairs.front().Copy;
    // If A is copied below its child B, the copy is already among B's children here and is passed
    // over.
    for (const GameObject* const child : original.transform_.Children())
        if (child != root) Make(*child, scene, &copy);
    return copy;
}

void ObjectCopier::CopyFields() {
    Writer writer(*kept_);
    Reader reader(*kept_);
    for (const auto [from, copy] : kept_->pairs) {
        std::size_t next = 0;
        for (const auto& component : from->components_) {
            if (!KindOf(from->Home(), *component)) continue;
            // Make left out the same components, so next counts only those with a kind: of A, B
            // and C, where B has none, C is at 1 in the copy.
            Component& made = *copy->components_[next++];
            made.isEnabled_ = component->isEnabled_;
            // Starts each component at position 0, so one that reads less than was written does
            // not shift the next.
            kept_->ForgetFields();
            component->Describe(writer);
            made.Describe(reader);
        }
    }
    kept_->ForgetFields();
}

void ObjectCopier::Begin(const std::vector<Pair>& pairs) {
    // Goes by index and asks for the size each time, since a component that begins may add others
    // to the same object. Those that have begun by then are passed over.
    for (const auto [from, copy] : pairs)
        for (std::size_t i = 0; i < copy->components_.size(); ++i)
            if (!copy->components_[i]->hasBegun_) copy->Begin(*copy->components_[i]);
}

}  // namespace Engine
