#include "platform/engine/assets/Material.h"

#include <algorithm>

#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

void Material::SetVector(std::string_view name, const Vector4& value) {
    const Value* const known = Find(name);
    const auto* const vectors = known ? std::get_if<std::vector<Vector4>>(known) : nullptr;
    if (!vectors || vectors->size() != 1 || vectors->front() != value) Set(name, std::vector{value});
}

void Material::Set(std::string_view name, Value value) {
    auto place = std::ranges::lower_bound(entries_, name, {}, &Entry::Name);
    if (place == entries_.end() || place->Name != name)
        place = entries_.insert(place, {std::string(name), {}});
    else if (place->Value == value)
        return;
    place->Value = std::move(value);
    ++version_;
}

const Material::Value* Material::Find(std::string_view name) const {
    const auto place = std::ranges::lower_bound(entries_, name, {}, &Entry::Name);
    return place != entries_.end() && place->Name == name ? &place->Value : nullptr;
}

Vector4 Material::GetVector(std::string_view name) const {
    const Value* const value = Find(name);
    const auto* const vectors = value ? std::get_if<std::vector<Vector4>>(value) : nullptr;
    return vectors && !vectors->empty() ? vectors->front() : Vector4();
}

std::shared_ptr<Texture> Material::GetTexture(std::string_view name) const {
    const Value* const value = Find(name);
    const auto* const texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
    return texture ? *texture : nullptr;
}

bool Material::SaysTheSameAs(const Material& other) const {
    return this == &other || (shader_ == other.shader_ && entries_ == other.entries_);
}

void Material::Entry::Describe(Fields& fields) {
    bool isTexture = std::holds_alternative<std::shared_ptr<Texture>>(Value);
    fields("name", Name);
    fields("isTexture", isTexture);
    if (isTexture != std::holds_alternative<std::shared_ptr<Texture>>(Value))
        Value = isTexture ? Engine::Material::Value(std::shared_ptr<Texture>()) : std::vector<Vector4>();
    if (isTexture)
        fields("texture", std::get<std::shared_ptr<Texture>>(Value));
    else
        fields("vectors", std::get<std::vector<Vector4>>(Value));
}

void Material::Describe(Fields& fields) {
    fields("shader", shader_);
    fields("values", entries_);
    std::ranges::sort(entries_, {}, &Entry::Name);
    ++version_;
}

}  // namespace Engine
