#pragma once

#include <array>
#include <memory>
#include <span>
#include <string_view>

#include "platform/engine/scene/Space.h"
#include "platform/graphics/IDevice.h"

namespace Render {

// A value that a shader takes from the material.
struct ShaderValue {
    std::string_view Name;
    Engine::Vector4 Default;
    bool IsLinear = false;  // a colour that the shader needs in linear light
    int Room = 0;           // the most entries of a list, which follow their count; 0 for a single value
};

// The value that tells a shader, by its X, that the colours of the picture are multiplied by their alpha.
// Materials need not set it.
inline constexpr std::string_view IsPremultiplied = "_IsPremultiplied";

// A picture that a shader takes from the material. When the material has none it is white, or transparent if
// MayBeMissing.
struct ShaderPicture {
    std::string_view Name;
    bool MayBeMissing = false;
};

// A shader as materials name it.
struct ShaderKind {
    std::string_view Name;
    std::string_view Vertex;
    std::string_view Fragment;
    std::string_view Switches;  // "#define" lines
    std::span<const ShaderValue> Values;
    std::span<const ShaderPicture> Pictures;
    bool IsSolid = false;  // casts shadows, has an outline, hides what is behind it
};

// Null for an unknown name.
const ShaderKind* FindShader(std::string_view name);
std::span<const ShaderKind> ShaderKinds();

// The programs on the device. Those for solids come in several forms. Get and Sky work after MakeForScenes
// only.
class Shaders {
public:
    enum class Form {
        Plain,
        Unpainted,  // without patterns
        Painted,    // with the patterns that depend only on the place
        Sign,       // with eyes, panels, targets and mud
        Ground,     // with the ground only
        Figure,
        Shadow,
        FigureShadow,
        Outline,
    };
    static constexpr std::size_t Forms = 9;

    explicit Shaders(Graphics::IDevice& device);
    // Makes all programs for scenes, so that no later frame has to wait for one. `taps` is how often each
    // pixel reads the shadow map; 0 for no shadows.
    void MakeForScenes(Graphics::IDevice& device, int taps);

    // Null when a shader has no such form.
    const Graphics::Shader* Get(const ShaderKind& kind, Form form) const;
    const Graphics::Shader& Sky() const { return *sky_; }
    // Fills an area with a picture and smooths the edges in it.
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

// The indices of the blocks and textures in each Graphics::DrawCall.
enum BlockPlace { ViewPlace, MaterialPlace, ThingsPlace, BonesPlace };
enum TexturePlace { ShadowPlace, PicturePlace, SecondPlace };

}  // namespace Render
