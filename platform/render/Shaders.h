#pragma once

#include <array>
#include <memory>
#include <span>
#include <string_view>

#include "platform/engine/scene/Space.h"
#include "platform/graphics/IDevice.h"

namespace Render {

// A value of a material, as its shader finds it.
struct ShaderValue {
    std::string_view Name;
    Engine::Vector4 Default;
    bool IsLinear = false;  // a colour of the screen, which the shader wants linear
    int Room = 0;           // of a list, whose length stands before it
};

// A picture of a material. Without one it is white, or nothing at all.
struct ShaderPicture {
    std::string_view Name;
    bool MayBeMissing = false;
};

// A shader that materials name.
struct ShaderKind {
    std::string_view Name;
    std::string_view Vertex;
    std::string_view Fragment;
    std::string_view Switches;  // one "#define" a line
    std::span<const ShaderValue> Values;
    std::span<const ShaderPicture> Pictures;
    bool IsSolid = false;  // casts shadows, has an outline, hides what is behind it
};

// Null for an unknown one.
const ShaderKind* FindShader(std::string_view name);
std::span<const ShaderKind> ShaderKinds();

// The programs on the device. Those for solids come in several forms; they and the sky are there once
// somebody has made them.
class Shaders {
public:
    enum class Form {
        Plain,
        Unpainted,  // knows no patterns
        Painted,    // knows those that need only a place
        Sign,       // knows eyes, panels, targets and mud
        Ground,     // knows no other one
        Figure,
        Shadow,
        FigureShadow,
        Outline,
    };
    static constexpr std::size_t Forms = 9;

    explicit Shaders(Graphics::IDevice& device);
    // All that scenes need, so that no later frame has to wait for one. `taps`: how often each pixel looks
    // into the shadow map.
    void MakeForScenes(Graphics::IDevice& device, int taps);

    // Null when a shader has no such form.
    const Graphics::Shader* Get(const ShaderKind& kind, Form form) const;
    const Graphics::Shader& Sky() const { return *sky_; }
    // Fills a part with a picture whose edges it softens.
    const Graphics::Shader& Smooth() const { return *smooth_; }
    const Graphics::Shader& Overlay(bool isPremultiplied, bool isGrey = false) const {
        return *overlay_[isPremultiplied][isGrey];
    }

private:
    std::vector<std::array<std::unique_ptr<Graphics::Shader>, Forms>> kinds_;
    std::unique_ptr<Graphics::Shader> sky_;
    std::unique_ptr<Graphics::Shader> smooth_;
    std::array<std::array<std::unique_ptr<Graphics::Shader>, 2>, 2> overlay_;
};

// The places of the blocks and textures in each Graphics::DrawCall.
enum BlockPlace { ViewPlace, MaterialPlace, ThingsPlace, BonesPlace };
enum TexturePlace { ShadowPlace, PicturePlace, SecondPlace };

}  // namespace Render
