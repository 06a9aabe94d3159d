#include "platform/render/OverlayPass.h"

#include <algorithm>
#include <cmath>

namespace Render {

namespace {

using Engine::Overlay;
using Graphics::Area;

// How far in front of and behind the screen an object may reach, in pixels.
constexpr float Reach = 4096;

constexpr std::array<Graphics::Attribute, 3> Attributes = {{
    {Graphics::AttributeKind::Floats2, offsetof(Overlay::Point, Place)},
    {Graphics::AttributeKind::Floats2, offsetof(Overlay::Point, Texture)},
    {Graphics::AttributeKind::Parts4, offsetof(Overlay::Point, Colour)},
}};

// What lies inside of both, in pixels from the bottom left.
Area ClipOf(const Overlay::Layer& layer, const Area& part) {
    if (!layer.IsClipped) return part;
    const auto pixel = [](float value) {
        return static_cast<int>(std::lround(std::clamp(value, -1e6f, 1e6f)));
    };
    const auto& [left, top, width, height] = layer.Clip;
    const int first = std::clamp(pixel(left), 0, part.Width),
              last = std::clamp(pixel(left + width), first, part.Width);
    const int upper = std::clamp(pixel(top), 0, part.Height),
              lower = std::clamp(pixel(top + height), upper, part.Height);
    return {part.Left + first, part.Bottom + part.Height - lower, last - first, lower - upper};
}

}  // namespace

struct OverlayPass::Space {
    Graphics::Pass Pass;
    Matrix ToScreen;  // from pixels, whose Y leads down
};

void OverlayPass::Begin(const Graphics::Pass& pass, const Matrix& toScreen) {
    ViewBlock view;
    view.ToScreen = toScreen;
    Constants& constants = stage_.Constants();
    constants.Clear();
    constants.AddBlock(view);
    device_.SetConstants(constants.Bytes());
    device_.Begin(pass);
}

void OverlayPass::Write(std::span<const Overlay::Point> points, std::span<const std::uint32_t> triangles) {
    geometry_ = triangles.empty() ? nullptr
                                  : &stream_.Write(device_, Attributes, sizeof(Overlay::Point),
                                                   std::as_bytes(points), triangles);
}

void OverlayPass::Draw(const Graphics::Pass& pass, const Overlay& overlay) {
    const auto width = static_cast<float>(pass.Part.Width), height = static_cast<float>(pass.Part.Height);
    const Space space{pass,
                      {{2 / width, 0, 0, 0}, {0, -2 / height, 0, 0}, {0, 0, 1 / Reach, 0}, {-1, 1, 0, 1}}};
    Write(overlay.Points, overlay.Triangles);
    Begin(pass, space.ToScreen);
    Graphics::Pass again = pass;
    again.Colour.reset();
    again.ClearsDepth = false;
    for (const Overlay::Layer& layer : overlay.Layers) {
        if (layer.Object) {
            DrawObject({again, space.ToScreen}, layer);
            Begin(again, space.ToScreen);
            continue;
        }
        if (layer.Count == 0) continue;
        Graphics::DrawCall call{.Geometry = geometry_,
                                .Start = layer.Start,
                                .Count = layer.Count,
                                .Blend = layer.Mix == Overlay::Mix::Copy  ? Graphics::Blend::None
                                         : layer.Mix == Overlay::Mix::Add ? Graphics::Blend::Add
                                                                          : Graphics::Blend::Over,
                                .Depth = Graphics::Depth::Ignored,
                                .Hidden = Graphics::Hidden::Nothing,
                                .Clip = ClipOf(layer, pass.Part)};
        call.Shader = &stage_.Shaders().Overlay(
            layer.Mix == Overlay::Mix::Premultiplied || layer.Mix == Overlay::Mix::Copy, layer.IsGrey);
        call.Blocks[ViewPlace] = {0, Graphics::BlockLimit};
        call.Textures[PicturePlace] = layer.Picture ? &uploads_.Get(*layer.Picture) : &uploads_.White();
        device_.Draw(call);
    }
}

void OverlayPass::DrawObject(const Space& space, const Overlay::Layer& layer) {
    const Engine::GameObject& object = *layer.Object;
    const Matrix toScreen = object.Transform().ToLocal() * layer.Place * space.ToScreen;
    const Matrix back = Matrix::Invert(toScreen);
    const auto axis = [&](float x, float y, float z) {
        return Vector3::Normalize(Vector3::TransformNormal(Vector3(x, y, z), back));
    };
    const Vector3 ahead = axis(0, 0, 1);
    const float pixel = 1 / std::max(layer.Place.Right().Length(), 1e-6f);
    Graphics::Pass pass = space.Pass;
    pass.ClearsDepth = true;
    stage_.Draw({.Pass = pass,
                 // From so far away that its depth changes nothing.
                 .Sight = {.Eye = object.Transform().Position() - ahead * 1000.0f,
                           .ToScreen = toScreen,
                           .Studio = Engine::Space::LookRotation(ahead, axis(0, 1, 0)),
                           .HasFog = false,
                           .OutlineWidth = -pixel},
                 .Choice = {.Root = &object},
                 .Clip = ClipOf(layer, space.Pass.Part)});
}

void OverlayPass::Fill(const Graphics::Pass& pass, const Graphics::Texture& picture) {
    constexpr std::array<Overlay::Point, 4> points = {
        {{{-1, -1}, {0, 0}, {}}, {{-1, 1}, {0, 1}, {}}, {{1, 1}, {1, 1}, {}}, {{1, -1}, {1, 0}, {}}}};
    constexpr std::array<std::uint32_t, 6> triangles = {0, 1, 2, 0, 2, 3};
    Write(points, triangles);
    Begin(pass, Matrix::Identity);
    Graphics::DrawCall call{.Shader = &stage_.Shaders().Overlay(true),
                            .Geometry = geometry_,
                            .Count = 6,
                            .Depth = Graphics::Depth::Ignored,
                            .Hidden = Graphics::Hidden::Nothing};
    call.Blocks[ViewPlace] = {0, Graphics::BlockLimit};
    call.Textures[PicturePlace] = &picture;
    device_.Draw(call);
}

}  // namespace Render
