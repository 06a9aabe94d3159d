#pragma once

#include <array>
#include <memory>
#include <vector>

#include "platform/engine/assets/Material.h"
#include "platform/render/Constants.h"
#include "platform/render/Shaders.h"
#include "platform/render/Uploads.h"

namespace Render {

// What a material says, ready for its shader. Materials that say the same share one.
struct Saying {
    Engine::Material What;
    std::uint32_t Number = 0;
    const ShaderKind* Kind = nullptr;
    bool IsBlended = false;
    std::vector<Engine::Vector4> Constants;

    std::uint64_t Drawing = 0;  // the last one that it was part of, and where its constants lie there
    Graphics::Block Block;
};

class Materials {
public:
    explicit Materials(Uploads::Warn warn) : warn_(std::move(warn)) {}

    // Materials may find some of their values in `values`. Call it before each drawing.
    void Begin(const Engine::Material& values);

    Saying& Get(const Engine::Material& material);

    // Adds its constants, once for each drawing, and tells `call` all of it.
    void Apply(Saying& saying, Uploads& uploads, Constants& constants, Graphics::DrawCall& call) const;

private:
    struct Kept {
        std::uint32_t Version;
        std::uint64_t Era;
        std::shared_ptr<Saying> Said;
    };
    std::shared_ptr<Saying> Find(const Engine::Material& material);
    void Pack(Saying& saying);

    const Uploads::Warn warn_;
    const Engine::Material* values_ = nullptr;
    std::uint32_t valuesVersion_ = 0;
    std::uint64_t era_ = 0;  // changes when all have to be read again
    std::uint64_t drawing_ = 0;
    std::uint32_t numbers_ = 0;
    std::vector<std::weak_ptr<Saying>> sayings_;
    std::vector<std::string> unknown_;
};

}  // namespace Render
