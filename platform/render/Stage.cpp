/*
 * Turns an order into two lists of draw calls, one for the shadow map and one for the picture, and
 * plays them on the device; the second Draw does the same for a single sheet of triangles or
 * lines. Both first bring the shaders in line with the quality, then collect their constants in
 * one shared buffer. That buffer goes to the device once, before the first pass begins, so a block
 * that is added later would not reach the drawing.
 */
#include "platform/render/Stage.h"

#include <array>
#include <limits>

namespace Render {

namespace {

int TapsOf(Engine::Quality::Shadow shadows) {
    switch (shadows) {
        case Engine::Quality::Shadow::None:
            return 0;
        case Engine::Quality::Shadow::Hard:
            return 1;
        case Engine::Quality::Shadow::Soft:
            return 16;
    }
    // Reached only by a value outside the enumerators, which then counts like None.
    return 0;
}

}  // namespace

Stage::Stage(Engine::Application& application, Graphics::IDevice& device, Uploads& uploads,
             Materials& materials)
    : application_(application),
      device_(device),
      uploads_(uploads),
      materials_(materials),
      scenery_(device, uploads, materials),
      shaders_(device) {
    // The long edge from (-1, 3) to (3, -1) passes through (1, 1), so the square from -1 to 1 lies
    // wholly inside this one triangle.
    static constexpr std::array<Vector3, 3> corners = {Vector3(-1, -1, 0), Vector3(-1, 3, 0),
                                                       Vector3(3, -1, 0)};
    static constexpr std::array<std::uint32_t, 3> triangle = {0, 1, 2};
    static constexpr Graphics::Attribute place = {Graphics::AttributeKind::Floats3, 0};
    whole_ = device_.CreateGeometry({.Attributes = std::span(&place, 1),
                                     .BytesPerVertex = sizeof(Vector3),
                                     .Vertices = corners.size(),
                                     .Indices = triangle.size()});
    device_.WriteVertices(*whole_, 0, std::as_bytes(std::span(corners)));
    device_.WriteIndices(*whole_, 0, triangle);
}

void Stage::UseQuality() {
    const Engine::Quality::Shadow shadows = application_.Quality().Shadows;
    // An empty optional equals no value, so the first call gets past this line and makes the
    // shaders whatever the quality is.
    if (shadows_ == shadows) return;
    shadows_ = shadows;
    shaders_.MakeForScenes(device_, TapsOf(shadows));
    // Draw makes the map again once a sight needs it, so without shadows its memory stays free.
    shadowMap_ = nullptr;
}

void Stage::Play(const std::vector<Graphics::DrawCall>& calls) {
    for (const Graphics::DrawCall& call : calls) device_.Draw(call);
}

void Stage::Draw(const Order& order) {
    UseQuality();
    const Engine::Surroundings& surroundings = application_.Surroundings();
    Sight sight = order.Sight;
    // Changes the copy, not the order, and has to come before the light and the view block are
    // computed from it.
    if (shadows_ == Engine::Quality::Shadow::None) sight.ShadowReach = 0;
    const bool hasShadows = sight.ShadowReach > 0;
    if (hasShadows && !shadowMap_)
        shadowMap_ =
            device_.CreateTarget({.Width = ShadowMapSize, .Height = ShadowMapSize, .IsShadowMap = true});
    const Matrix light = sight.Light(surroundings);
    // Frees the meshes that were replaced since the last drawing. It must run before calls are
    // collected, as they point to geometries that have to last until they are played.
    uploads_.Begin();
    materials_.Begin(surroundings.Values);
    // Distances have no meaning in a studio: everything has outlines and is drawn in full detail.
    Engine::Quality quality = application_.Quality();
    if (sight.Studio) {
        quality.OutlineReach = std::numeric_limits<float>::infinity();
        // A value of 0 stays 0, even in a studio.
        if (quality.FineUpTo > 0) quality.FineUpTo = quality.OutlineReach;
    }
    scenery_.Find(application_.Scenes(), order.Choice, sight, light, quality.FineUpTo);

    constants_.Clear();
    calls_.clear();
    shadowCalls_.clear();
    ViewBlock view = sight.Block(surroundings, light);
    // The spots go in before the first block is added, so that the picture and the shadows both
    // get them.
    scenery_.AddSpots(view);
    Graphics::DrawCall call{.Clip = order.Clip};
    call.Blocks[ViewPlace] = constants_.AddBlock(view);
    call.Textures[ShadowPlace] = hasShadows ? &shadowMap_->Picture() : nullptr;
    scenery_.AddBones(constants_);
    if (hasShadows) {
        // The shadow pass uses the same view with only this matrix exchanged.
        view.ToScreen = light;
        Graphics::DrawCall shadow;
        shadow.Blocks[ViewPlace] = constants_.AddBlock(view);
        scenery_.CastShadows(shaders_, constants_, shadow, shadowCalls_);
    }
    scenery_.ShowSolids(shaders_, constants_, call, calls_);
    if (sight.OutlineWidth != 0)
        scenery_.ShowOutlines(shaders_, constants_, call, quality.OutlineReach, calls_);
    if (order.HasSky) {
        // After the solids, which hide most of the sky, so that fewer pixels are computed.
        Graphics::DrawCall& sky = calls_.emplace_back(call);
        // The copy of the call keeps the clip area and the view block; only what differs for the
        // sky is set.
        sky.Shader = &shaders_.Sky();
        sky.Geometry = whole_.get();
        sky.Count = 3;
        sky.Depth = Graphics::Depth::Tested;
    }
    // Blending mixes with what is already in the picture, so solids and sky have to be there
    // first.
    scenery_.ShowBlended(shaders_, constants_, call, calls_);
    scenery_.ShowFaint(shaders_, constants_, call, sight.OutlineWidth != 0 ? quality.OutlineReach : 0,
                       calls_);

    device_.SetConstants(constants_.Bytes());
    if (hasShadows) {
        // The calls of the picture read this map as a texture, so it has to be filled before their
        // pass begins.
        device_.Begin({.Target = shadowMap_.get(), .Part = {0, 0, ShadowMapSize, ShadowMapSize}});
        Play(shadowCalls_);
    }
    device_.Begin(order.Pass);
    Play(calls_);
}

void Stage::Draw(const Graphics::Pass& pass, const Matrix& view, const Engine::Material& material,
                 const Engine::Sheet& sheet, bool isLines) {
    // Without triangles the pass is not begun either.
    if (sheet.Triangles.empty()) return;
    UseQuality();
    const Engine::Surroundings& surroundings = application_.Surroundings();
    materials_.Begin(surroundings.Values);
    constants_.Clear();
    Graphics::DrawCall call{
        .Geometry = &stream_.Write(device_, VertexAttributes(), sizeof(Engine::Vertex),
                                   std::as_bytes(std::span(sheet.Vertices)), sheet.Triangles),
        .Count = static_cast<std::uint32_t>(sheet.Triangles.size()),
        .IsLines = isLines,
        .Hidden = Graphics::Hidden::Nothing};
    const Sight sight{.ToScreen = view, .HasFog = false};
    const ViewBlock block = sight.Block(surroundings, Matrix::Identity);
    call.Blocks[ViewPlace] = constants_.AddBlock(block);
    PackedValues& packed = materials_.Get(material);
    materials_.Apply(packed, uploads_, constants_, call);
    // Set after Apply, so that nothing it writes to the call can replace the depth mode or the
    // shader.
    call.Depth = Graphics::Depth::Ignored;
    call.Shader = shaders_.Get(*packed.Kind, Shaders::Form::Plain);
    // The three unit vectors are the rows of an identity matrix; the last two elements are
    // value-initialized.
    const std::array<Vector4, 5> thing = {Vector4::UnitX, Vector4::UnitY, Vector4::UnitZ};
    call.Blocks[ThingsPlace] = constants_.AddBlock(thing);
    device_.SetConstants(constants_.Bytes());
    device_.Begin(pass);
    device_.Draw(call);
}

}  // namespace Render
