#pragma once

#include <epoxy/gl.h>
#include <memory>
#include <utility>

#include "platform/graphics/IDevice.h"

namespace OpenGl {

// Whether the device still exists. Its OpenGL names are gone with it, and must not be freed later.
using Alive = std::shared_ptr<const bool>;

// Owns a name (number) of an OpenGL object, and frees it by the given function.
class Name {
public:
    using Free = void (*)(GLuint name);

    Name() = default;
    Name(GLuint name, Free free, Alive alive) : name_(name), free_(free), alive_(std::move(alive)) {}
    Name(Name&& other) noexcept { *this = std::move(other); }
    Name& operator=(Name&& other) noexcept {
        std::swap(name_, other.name_);
        std::swap(free_, other.free_);
        std::swap(alive_, other.alive_);
        return *this;
    }
    ~Name() {
        if (name_ != 0 && *alive_) free_(name_);
    }

    operator GLuint() const noexcept { return name_; }

private:
    GLuint name_ = 0;
    Free free_ = nullptr;
    Alive alive_;
};

struct GlTexture final : Graphics::Texture {
    Name Texture;
    Graphics::PixelFormat Format{};
    int Width = 0;
    int Height = 0;
};

struct GlGeometry final : Graphics::Geometry {
    Name List;  // the vertex array: where the attributes lie
    Name Vertices;
    Name Indices;
    std::size_t VertexBytes = 0;
    std::size_t IndexBytes = 0;
    bool Changes = false;
};

struct GlShader final : Graphics::Shader {
    Name Program;
};

struct GlTarget final : Graphics::Target {
    const Graphics::Texture& Picture() const noexcept override { return Copy; }

    Graphics::TargetSettings Settings;
    GlTexture Copy;      // the finished picture
    Name CopyFrame;      // the framebuffer that draws into Copy
    Name Colour, Depth;  // Colour is used with several samples a pixel only
    Name SampledFrame;
    GLuint Frame() const noexcept { return SampledFrame != 0 ? SampledFrame : CopyFrame; }
};

}  // namespace OpenGl
