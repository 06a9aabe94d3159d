#include "platform/render/OverlayPass.h"

#include <algorithm>
#include <cmath>

namespace Render {

namespace {

using Engine::Overlay;
using Engine::Vector2;
using Graphics::Area;

// How far an object may reach out of the screen, to the front and to the back, in pixels.
constexpr float Reach = 4096;

constexpr std::array<Vector2, 1> Straight = {{{0, 0}}};

constexpr std::array<Graphics::Attribute, 3> Attributes = {{
    {Graphics::AttributeKind::Floats2, offsetof(Overlay::Point, Place)},
    {Graphics::AttributeKind::Floats2, offsetof(Overlay::Point, Texture)},
    {Graphics::AttributeKind::Parts4, offsetof(Overlay::Point, Colour)},
}};

// The area that lies inside both the layer's clip and `part`, in pixels from the bottom left.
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
    Write(overlay.Points, overlay.Triangles);
    DrawLayers(SpaceOf(pass), overlay.Layers);
}

OverlayPass::Space OverlayPass::SpaceOf(const Graphics::Pass& pass) {
    const auto width = static_cast<float>(pass.Part.Width), height = static_cast<float>(pass.Part.Height);
    return {pass, {{2 / width, 0, 0, 0}, {0, -2 / height, 0, 0}, {0, 0, 1 / Reach, 0}, {-1, 1, 0, 1}}};
}

void OverlayPass::DrawLayers(const Space& space, std::span<const Overlay::Layer> layers) {
    const Graphics::Pass& pass = space.Pass;
    Begin(pass, space.ToScreen);
    Graphics::Pass again = pass;
    again.Colour.reset();
    again.ClearsDepth = false;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        const Overlay::Layer& layer = layers[i];
        if (layer.Object || layer.Blurred > 0) {
            const std::size_t count = std::min<std::size_t>(layer.Blurred, layers.size() - i - 1);
            if (layer.Object)
                DrawObject({again, space.ToScreen}, layer);
            else
                DrawBlurred({again, space.ToScreen}, layer, layers.subspan(i + 1, count));
            i += count;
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
                 // The eye is 1000 metres away, so that all of the object is seen from the same direction.
                 .Sight = {.Eye = object.Transform().Position() - ahead * 1000.0f,
                           .ToScreen = toScreen,
                           .Studio = Engine::Space::LookRotation(ahead, axis(0, 1, 0)),
                           .HasFog = false,
                           .OutlineWidth = -pixel},
                 .Choice = {.Root = &object},
                 .Clip = ClipOf(layer, space.Pass.Part)});
}

// Blurs by halving the picture several times and enlarging it again, with neighbours mixed at each step. Most
// of the work is done on small pictures.
void OverlayPass::DrawBlurred(const Space& space, const Overlay::Layer& layer,
                              std::span<const Overlay::Layer> blurred) {
    const auto& part = space.Pass.Part;
    std::vector<std::shared_ptr<Engine::Texture>> pictures;
    const auto take = [&](int width, int height) {
        pictures.push_back(Engine::Texture::TakeTarget(std::max(width, 1), std::max(height, 1)));
        return PassInto(*pictures.back());
    };
    const Graphics::Pass whole = take(part.Width, part.Height);
    DrawLayers({whole, space.ToScreen}, blurred);
    device_.Finish(*whole.Target);
    const int steps = std::clamp(static_cast<int>(std::lround(std::log2(std::max(layer.Blur, 1.0f)))), 1, 6);
    for (int i = 1; i <= steps; ++i) {
        const Graphics::Pass half = take(part.Width >> i, part.Height >> i);
        Fill(half, *pictures[i - 1]);
        device_.Finish(*half.Target);
    }
    for (int i = steps; i > 1; --i) Spread(*pictures[i], PassInto(*pictures[i - 1]));
    Fill(space.Pass, *pictures[1], Graphics::Blend::Over, ClipOf(layer, part));
}

Graphics::Pass OverlayPass::PassInto(const Engine::Texture& target) {
    return {.Target = &uploads_.TargetOf(target, 0),
            .Part = {0, 0, target.Width(), target.Height()},
            .Colour = std::array<float, 4>{}};
}

void OverlayPass::Fill(const Graphics::Pass& pass, const Engine::Texture& picture, Graphics::Blend blend,
                       const std::optional<Area>& clip) {
    DrawWhole(pass, picture, ShaderFor(picture), Straight, blend, clip);
}

void OverlayPass::FillSmoothly(const Graphics::Pass& pass, const Engine::Texture& picture) {
    DrawWhole(pass, picture, stage_.Shaders().Smooth(), Straight, Graphics::Blend::None, {});
}

const Graphics::Shader& OverlayPass::ShaderFor(const Engine::Texture& picture) const {
    // Only the colours of targets are multiplied by their alpha already.
    return stage_.Shaders().Overlay(picture.IsTarget());
}

// Enlarges a picture. The mean of four copies, each moved diagonally by less than a pixel, shows no steps.
void OverlayPass::Spread(const Engine::Texture& from, const Graphics::Pass& to) {
    const float x = 0.75f / static_cast<float>(from.Width()), y = 0.75f / static_cast<float>(from.Height());
    const std::array<Vector2, 4> sides = {{{x, y}, {x, -y}, {-x, y}, {-x, -y}}};
    DrawWhole(to, from, ShaderFor(from), sides, Graphics::Blend::Add, {});
    device_.Finish(*to.Target);
}

void OverlayPass::DrawWhole(const Graphics::Pass& pass, const Engine::Texture& picture,
                            const Graphics::Shader& shader, std::span<const Vector2> shifts,
                            Graphics::Blend blend, const std::optional<Area>& clip) {
    std::array<Overlay::Point, 16> points;
    std::array<std::uint32_t, 24> triangles{};
    const auto alpha = static_cast<std::uint8_t>(256 / shifts.size() - (shifts.size() == 1 ? 1 : 0));
    for (std::uint32_t i = 0; i < shifts.size(); ++i) {
        const Engine::Colour share{255, 255, 255, alpha};
        constexpr std::array<Vector2, 4> corners = {{{0, 0}, {0, 1}, {1, 1}, {1, 0}}};
        for (std::uint32_t corner = 0; corner < 4; ++corner)
            points[4 * i + corner] = {corners[corner] * 2 - Vector2(1), corners[corner] + shifts[i], share};
        for (std::uint32_t next = 0; next < 6; ++next)
            triangles[6 * i + next] = 4 * i + std::array<std::uint32_t, 6>{0, 1, 2, 0, 2, 3}[next];
    }
    const Graphics::Geometry& geometry = whole_.Write(device_, Attributes, sizeof(Overlay::Point),
                                                      std::as_bytes(std::span(points)), triangles);
    Begin(pass, Matrix::Identity);
    Graphics::DrawCall call{.Shader = &shader,
                            .Geometry = &geometry,
                            .Count = static_cast<std::uint32_t>(6 * shifts.size()),
                            .Blend = blend,
                            .Depth = Graphics::Depth::Ignored,
                            .Hidden = Graphics::Hidden::Nothing,
                            .Clip = clip};
    call.Blocks[ViewPlace] = {0, Graphics::BlockLimit};
    call.Textures[PicturePlace] = &uploads_.Get(picture);
    device_.Draw(call);
}

}  // namespace Render
