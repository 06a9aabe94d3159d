/*
 * Builds the objects of a template in two phases. MakeObject first makes one object per step with
 * its components, and notes the bytes of their fields in parts_. Only when all objects exist does
 * Fill read those fields, so that a component can refer to an object that comes later. The parts
 * are views into the bytes of the tree, and objects_ holds plain pointers, so both must stay in
 * place until Step returns false.
 */
#include "platform/engine/bundles/TreeBuilder.h"

#include <cmath>
#include <stdexcept>

#include "platform/engine/bundles/FieldReader.h"

namespace Engine {

namespace {

template <std::size_t Size>
std::array<float, Size> TakeFloats(ByteReader& reader) {
    std::array<float, Size> values;
    reader.Take(std::as_writable_bytes(std::span(values)));
    for (const float value : values)
        if (!std::isfinite(value)) throw std::invalid_argument("An object in the bundle has no place");
    return values;
}

}  // namespace

TreeBuilder::TreeBuilder(BundleContents& contents, std::size_t tree,
                         std::span<const std::optional<ComponentKind>> kinds, Scenes& scenes)
    : contents_(contents),
      template_(*contents.Trees[tree].Template),
      kinds_(kinds),
      scenes_(scenes),
      reader_(contents.Trees[tree].Bytes),
      count_(reader_.Take<std::uint32_t>()) {
    if (count_ == 0) throw std::invalid_argument("A template in the bundle has no object");
}

// Two objects with three known components take five steps that return true, and the sixth returns
// false.
bool TreeBuilder::Step() {
    if (objects_.size() < count_) {
        MakeObject();
        return true;
    }
    // The fields were skipped while the objects were made, so the reader has to be at its end
    // before the first one is filled.
    if (filled_ == 0 && !reader_.IsAtEnd())
        throw std::invalid_argument("A template in the bundle goes on behind its end");
    if (filled_ == parts_.size()) return false;
    Fill(parts_[filled_++]);
    return true;
}

void TreeBuilder::MakeObject() {
    const auto parent = reader_.Take<std::uint32_t>();  // counted from 1
    // Only the first object has no parent, and a parent must exist already: the third object can
    // name 1 or 2.
    if (parent > objects_.size() || (parent == 0) != objects_.empty())
        throw std::invalid_argument("An object in the bundle has no parent");
    const int depth = parent > 0 ? depths_[parent - 1] + 1 : 0;
    if (depth > BundleFormat::DepthLimit)
        throw std::invalid_argument("The objects in the bundle stand too deep");

    std::string name = reader_.TakeText();
    GameObject& object = parent > 0 ? *scenes_.Create(std::move(name), *objects_[parent - 1])
                                    : *scenes_.CreateTemplate(std::move(name));
    if (parent == 0) template_.SetRoot(object);
    objects_.push_back(&object);
    depths_.push_back(depth);

    const auto layer = reader_.Take<std::uint8_t>();
    if (layer >= Layers::Count) throw std::invalid_argument("An object in the bundle has no layer");
    object.SetLayer(layer);
    object.SetActive(reader_.TakeBool());
    const auto [x, y, z] = TakeFloats<3>(reader_);
    const auto [turnX, turnY, turnZ, turnW] = TakeFloats<4>(reader_);
    const auto [wide, high, deep] = TakeFloats<3>(reader_);
    object.Transform().SetLocal({x, y, z}, {turnX, turnY, turnZ, turnW}, {wide, high, deep});
    for (auto left = reader_.Take<std::uint32_t>(); left > 0; --left) MakeComponent(object);
}

void TreeBuilder::MakeComponent(GameObject& object) {
    const auto name = reader_.Take<std::uint32_t>();
    if (name >= kinds_.size()) throw std::invalid_argument("A component in the bundle has no name");
    const bool isEnabled = reader_.TakeBool();
    const auto fields = reader_.Skip(reader_.Take<std::uint32_t>());
    // This comes after the fields were skipped, so that the reader stands at the next component
    // even when this one is left out.
    if (!kinds_[name]) return;
    Component& component = object.AddComponent(*kinds_[name]);
    component.SetEnabled(isEnabled);
    parts_.push_back({component, fields});
}

// The reader sees only the bytes of this component. Too few or too many fields thus end in an
// error and cannot shift the reading of the next component.
void TreeBuilder::Fill(const Part& part) {
    ByteReader reader(part.Fields);
    FieldReader fields(reader, contents_, objects_);
    part.Component->Describe(fields);
    if (!reader.IsAtEnd()) throw std::invalid_argument("A component in the bundle has too many fields");
    if (fields.HasMissing()) contents_.Missing.push_back({nullptr, part.Component, fields.TakeMissing()});
}

}  // namespace Engine
