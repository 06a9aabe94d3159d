#pragma once

#include <array>
#include <memory>
#include <vector>

#include "platform/engine/assets/Material.h"
#include "platform/render/Constants.h"
#include "platform/render/Shaders.h"
#include "platform/render/Uploads.h"

namespace Render {

// The values of a material, packed for its shader. Materials with equal values share one object.
struct PackedValues {
    Engine::Material What;
    std::uint32_t Number = 0;
    const ShaderKind* Kind = nullptr;
    bool IsBlended = false;
    std::vector<Engine::Vector4> Constants;

    std::uint64_t Drawing = 0;  // the last drawing that used it; Block is its place there
    Graphics::Block Block;
};

class Materials {
public:
    explicit Materials(Uploads::Warn warn) : warn_(std::move(warn)) {}

    // Call it before each drawing. `values` has the values that materials can leave out, and must exist until
    // the next call.
    void Begin(const Engine::Material& values);

    PackedValues& Get(const Engine::Material& material);

    // Sets the material's part of `call`: constants (added once for each drawing), textures, blending and
    // depth.
    void Apply(PackedValues& packed, Uploads& uploads, Constants& constants, Graphics::DrawCall& call) const;

private:
    struct Kept {
        std::uint32_t Version;
        std::uint64_t Era;
        std::shared_ptr<PackedValues> Values;
    };
    std::shared_ptr<PackedValues> Find(const Engine::Material& material);
    void Pack(PackedValues& packed);

    const Uploads::Warn warn_;
    const Engine::Material* values_ = nullptr;
    std::uint32_t valuesVersion_ = 0;
    std::uint64_t era_ = 0;  // changes when all materials have to be packed again
    std::uint64_t drawing_ = 0;
    std::uint32_t numbers_ = 0;
    std::vector<std::weak_ptr<PackedValues>> packed_;
    std::vector<std::string> unknown_;
};

}  // namespace Render
