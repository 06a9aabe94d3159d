/*
 * Numbers assets and writes them so that each one stands behind the assets it uses. Add calls
 * NumberOf, which calls Write for an asset it meets for the first time; Write in turn hands
 * NumberOf to a FieldWriter, so references lead to further assets. The finished items gather in
 * items_, while the tables of foreign assets, component names and listed numbers grow beside it.
 * Finish joins all of them and packs the result.
 */
#include "platform/engine/bundles/BundleWriter.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <unordered_map>

#include "platform/engine/assets/Template.h"
#include "platform/engine/bundles/Inflater.h"
#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

// Keeps a reference to `kinds`, which must outlive the writer.
BundleWriter::BundleWriter(std::string name, const AssetKinds& kinds)
    : name_(std::move(name)), kinds_(kinds) {}

const AssetKind& BundleWriter::KindOf(const Asset& asset) const {
    const AssetKind* const kind = kinds_.KindOf(asset);
    if (!kind) throw std::invalid_argument("The asset " + asset.Name() + " is of no known kind");
    return *kind;
}

void BundleWriter::Add(std::shared_ptr<const Asset> asset) {
    const AssetKind& kind = KindOf(*asset);
    const std::string& name = asset->Name();
    if (name.empty()) throw std::invalid_argument("An asset in " + name_ + " has no name");
    // Names need to differ only within one kind, since references between bundles are found by
    // kind and name together. The check comes before NumberOf, so a refused name writes nothing.
    for (const Listed& other : listed_)
        if (other.Kind == &kind && other.Name == name)
            throw std::invalid_argument("There are two of the kind " + std::string(kind.Name) + " in " +
                                        name_ + " with the name " + name);
    listed_.push_back({&kind, name, NumberOf(asset)});
}

void BundleWriter::LeaveIn(std::string bundle, std::shared_ptr<const Asset> asset) {
    // A second call for the same asset replaces the bundle. It has no effect on an asset that
    // already has a number, because NumberOf looks into numbers_ first.
    elsewhere_[std::move(asset)] = std::move(bundle);
}

std::vector<std::string> BundleWriter::Dependencies() const {
    std::vector<std::string> bundles;
    for (const auto& other : others_) bundles.push_back(other.Bundle);
    // unique drops only equal neighbours, so without sorting, a bundle that supplies several
    // assets could be named more than once.
    std::ranges::sort(bundles);
    bundles.erase(std::ranges::unique(bundles).begin(), bundles.end());
    return bundles;
}

std::uint32_t BundleWriter::NumberOf(const std::shared_ptr<const Asset>& asset) {
    if (const auto known = numbers_.find(asset); known != numbers_.end()) {
        // Write sets 0 before it follows the references of an asset, so a circle such as A uses B
        // uses A ends here instead of recursing forever.
        if (known->second == 0) throw std::invalid_argument("The asset uses itself: " + asset->Name());
        return known->second;
    }
    if (const auto place = elsewhere_.find(asset); place != elsewhere_.end()) {
        others_.push_back({place->second, std::string(KindOf(*asset).Name), asset->Name()});
        // The place in others_, shifted by FirstOther: the third foreign asset gets FirstOther +
        // 2. Entries must keep their order, as items already written may hold these numbers.
        return numbers_[asset] = BundleFormat::FirstOther + static_cast<std::uint32_t>(others_.size() - 1);
    }
    Write(asset);
    return numbers_[asset];
}

std::uint32_t BundleWriter::NumberOfComponent(std::string_view name) {
    const auto place = std::ranges::find(components_, name);
    // Taken before emplace_back, which can move the names and make `place` invalid. For a new name
    // the difference is the old size, which is the index that the name is about to get.
    const auto number = static_cast<std::uint32_t>(place - components_.begin());
    if (place == components_.end()) components_.emplace_back(name);
    return number;
}

void BundleWriter::Write(const std::shared_ptr<const Asset>& asset) {
    numbers_[asset] = 0;
    asset->Check();
    // A buffer of its own, because describing the asset can lead to nested calls of Write, which
    // append to items_ in the meantime.
    ByteWriter item;
    item.PutText(KindOf(*asset).Name);
    item.PutText(asset->Name());
    if (const auto* const tree = dynamic_cast<const Template*>(asset.get())) {
        item.PutBytes(WriteTree(*tree));
    } else {
        // Objects have numbers only while WriteTree runs, so there is no function for them here.
        const FieldWriter::Numbers numbers{[this](const auto& used) { return NumberOf(used); }, nullptr};
        FieldWriter fields(item, numbers);
        // Describe is not const, but a FieldWriter changes no field.
        std::const_pointer_cast<Asset>(asset)->Describe(fields);
    }
    // Appended only now, behind the assets that it uses.
    items_.Put(item.Bytes());
    // Numbers begin at 1 and follow the order in items_. If A is added first and uses B, B is
    // finished first and gets 1, then A gets 2.
    numbers_[asset] = ++count_;
}

std::vector<std::byte> BundleWriter::WriteTree(const Template& tree) {
    if (!tree.Root()) throw std::invalid_argument("The template has no object: " + tree.Name());
    GameObject& root = *tree.Root();
    // All objects get their numbers, from 1 on, before the first one is written, since a component
    // may refer to an object that is visited later.
    std::unordered_map<const GameObject*, std::uint32_t> objects;
    root.Visit(Search::Everything, [&](const GameObject& object) {
        objects.emplace(&object, static_cast<std::uint32_t>(objects.size() + 1));
    });
    const FieldWriter::Numbers numbers{
        [this](const auto& used) { return NumberOf(used); },
        [&](const GameObject& object) {
            const auto found = objects.find(&object);
            if (found == objects.end())
                throw std::invalid_argument(tree.Name() +
                                            " uses an object that is not in it: " + object.Name());
            return found->second;
        }};

    ByteWriter writer;
    writer.PutCount(objects.size());
    root.Visit(Search::Everything, [&](const GameObject& object) {
        const Transform& place = object.Transform();
        const Vector3& position = place.LocalPosition();
        const Quaternion& rotation = place.LocalRotation();
        const Vector3& scale = place.LocalScale();
        // The root is written with 0, which is no object's number, even if it has a parent outside
        // the template. Others carry the number of their parent.
        writer.Put<std::uint32_t>(&object == &root ? 0 : objects.at(place.Parent()));
        writer.PutText(object.Name());
        writer.Put(static_cast<std::uint8_t>(object.Layer()));
        writer.Put<std::uint8_t>(object.IsActive());
        for (const float value : {position.X, position.Y, position.Z, rotation.X, rotation.Y, rotation.Z,
                                  rotation.W, scale.X, scale.Y, scale.Z}) {
            // A single NaN or infinite value refuses the whole template.
            if (!std::isfinite(value)) throw std::invalid_argument(object.Name() + " has no place");
            writer.Put(value);
        }
        writer.PutCount(object.Components().size());
        for (const auto& component : object.Components()) {
            // Kinds of components come from the scenes that the object belongs to; kinds_ knows
            // only assets.
            const ComponentKind* const kind = object.Home().Kinds().KindOf(*component);
            if (!kind) throw std::invalid_argument(object.Name() + " has a component that no kind lists");
            writer.Put(NumberOfComponent(kind->Name));
            writer.Put<std::uint8_t>(component->IsEnabled());
            ByteWriter part;
            FieldWriter fields(part, numbers);
            component->Describe(fields);
            writer.PutBytes(part.Bytes());
        }
    });
    return writer.Bytes();
}

std::vector<std::byte> BundleWriter::Finish() const {
    ByteWriter contents;
    contents.PutText(name_);
    contents.PutCount(others_.size());
    for (const auto& other : others_) {
        contents.PutText(other.Bundle);
        contents.PutText(other.Kind);
        contents.PutText(other.Name);
    }
    contents.PutCount(components_.size());
    for (const std::string& name : components_) contents.PutText(name);
    contents.PutCount(count_);
    contents.Put(items_.Bytes());
    contents.PutCount(listed_.size());
    // Numbers are enough here, because Write has put the name and kind into the item.
    for (const Listed& listed : listed_) contents.Put(listed.Number);

    // The mark stays in front of the packed part, so it can be read without inflating anything.
    // Finish changes no member, so more assets can be added and Finish called again.
    std::vector<std::byte> bytes(BundleFormat::Mark.begin(), BundleFormat::Mark.end());
    const std::vector<std::byte> packed = Deflate(contents.Bytes());
    bytes.insert(bytes.end(), packed.begin(), packed.end());
    return bytes;
}

}  // namespace Engine
