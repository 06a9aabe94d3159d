#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "platform/engine/assets/Asset.h"
#include "platform/engine/assets/OnDevice.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

class Texture;

// How a surface is drawn: the name of a shader, and values for it by name. Values that the shader does not
// know are kept and have no effect.
class Material final : public Asset {
public:
    explicit Material(std::string shader = "World") : shader_(std::move(shader)) {}

    const std::string& Shader() const noexcept { return shader_; }

    // Values that every shader for pictures knows: the picture, its scale and offset in texture coordinates,
    // and a colour by which it is multiplied.
    static constexpr std::string_view MainTexture = "_MainTex";
    static constexpr std::string_view MainScale = "_MainTex_ST";
    static constexpr std::string_view MainColour = "_Color";

    using Value = std::variant<std::vector<Vector4>, std::shared_ptr<Texture>>;
    struct Entry {
        std::string Name;
        Engine::Material::Value Value;
        friend bool operator==(const Entry&, const Entry&) = default;
        void Describe(Fields& fields);
    };

    void SetNumber(std::string_view name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetVector(std::string_view name, const Vector4& value);
    void SetVectors(std::string_view name, std::vector<Vector4> values) { Set(name, std::move(values)); }
    void SetTexture(std::string_view name, std::shared_ptr<Texture> texture) {
        Set(name, std::move(texture));
    }
    // Zero or null when there is no such value.
    float GetNumber(std::string_view name) const { return GetVector(name).X; }
    Vector4 GetVector(std::string_view name) const;
    std::shared_ptr<Texture> GetTexture(std::string_view name) const;

    const std::vector<Entry>& Entries() const noexcept { return entries_; }
    // Grows with each change of a value. Setting a value to itself is no change.
    std::uint32_t Version() const noexcept { return version_; }

    // Whether both have the same shader and values. The materials' names do not count.
    bool SaysTheSameAs(const Material& other) const;

    void Describe(Fields& fields) override;
    OnDevice Device;

private:
    void Set(std::string_view name, Value value);
    const Value* Find(std::string_view name) const;

    std::string shader_;
    std::vector<Entry> entries_;  // sorted by name
    std::uint32_t version_ = 0;
};

}  // namespace Engine
