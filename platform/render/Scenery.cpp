#include "platform/render/Scenery.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Looks.h"

namespace Render {

namespace {

using Engine::Mesh;
using Graphics::DrawCall;

constexpr float SpotRadius = 0.5f;
constexpr std::uint32_t All = 0xffffffff;

// How many instances fit into a block of Solid.vert, and how many bytes of bones.
constexpr std::size_t MostThings = 1020 / 5;
constexpr std::uint32_t BonesLimit = 1023 * sizeof(Vector4);

// The shader multiplies by the columns of our matrix, which is made for row vectors.
std::array<Vector4, 3> RowsOf(const Matrix& m) {
    return {Vector4{m.M11, m.M21, m.M31, m.M41}, Vector4{m.M12, m.M22, m.M32, m.M42},
            Vector4{m.M13, m.M23, m.M33, m.M43}};
}

// The same for the product a × b, if the last column of both is 0 0 0 1.
std::array<Vector4, 3> RowsOf(const Matrix& a, const Matrix& b) {
    const auto row = [&](float x, float y, float z, float w) -> Vector4 {
        return {a.M11 * x + a.M12 * y + a.M13 * z, a.M21 * x + a.M22 * y + a.M23 * z,
                a.M31 * x + a.M32 * y + a.M33 * z, a.M41 * x + a.M42 * y + a.M43 * z + w};
    };
    return {row(b.M11, b.M21, b.M31, b.M41), row(b.M12, b.M22, b.M32, b.M42),
            row(b.M13, b.M23, b.M33, b.M43)};
}

// The opposite of a tint, packed into a number: how much red, green and blue it takes away, a byte each.
float LossOf(const Engine::Colour& tint) {
    return static_cast<float>((255 - tint.R) << 16 | (255 - tint.G) << 8 | (255 - tint.B));
}

bool IsMirrored(const Matrix& m) {
    return Vector3::Dot(Vector3::Cross(m.Right(), m.Up()), m.Backward()) < 0;
}

}  // namespace

Scenery::Scenery(Graphics::IDevice& device, Uploads& uploads, Materials& materials)
    : device_(device), uploads_(uploads), materials_(materials) {}

// ---- What is there

bool Scenery::IsChosen(const Engine::Renderer& renderer) const {
    return renderer.IsOn() && (Engine::Layers::MaskOf(renderer.Object().Layer()) & choice_.Layers) != 0 &&
           !renderer.SharedMaterials().empty();
}

template <class T, class Add>
void Scenery::Visit(Engine::Scenes& scenes, const Add& add) {
    if (choice_.Root) {
        for (const auto& renderer : choice_.Root->FindComponents<T>())
            if (IsChosen(*renderer)) add(*renderer);
    } else {
        for (const Engine::Component* const component : scenes.FindComponents<T>())
            if (const auto& renderer = static_cast<const T&>(*component);
                renderer.Object().Studio() == choice_.Studio && IsChosen(renderer))
                add(renderer);
    }
}

void Scenery::Find(Engine::Scenes& scenes, const Choice& choice, const Sight& sight, const Matrix& light,
                   float fineUpTo) {
    fineUpTo_ = fineUpTo;
    choice_ = choice;
    sight_ = sight;
    seen_ = Frustum(sight.ToScreen);
    lit_ = Frustum(light);
    isMirrored_ = sight.ToScreen.Determinant() < 0;
    things_.clear();
    items_.clear();
    figures_.clear();
    spots_.clear();
    sheet_.Vertices.clear();
    sheet_.Triangles.clear();
    const auto add = [this](const auto& renderer) { Add(renderer); };
    Visit<Engine::MeshRenderer>(scenes, add);
    Visit<Engine::FigureRenderer>(scenes, add);
    Visit<Engine::ParticleSystem>(scenes, add);
    Visit<Engine::SheetRenderer>(scenes, add);
    SendSheet();
}

bool Scenery::Begin(const Engine::Renderer& renderer, const BoundingBox& bounds, Item& item) {
    item.IsSeen = renderer.Opacity > 0 && seen_.Sees(bounds);
    item.CastsShadow = sight_.ShadowReach > 0 && renderer.CastsShadow && lit_.Sees(bounds);
    item.Opacity = renderer.Opacity;
    item.Order = renderer.SortingOrder;
    item.Distance = Vector3::DistanceSquared((bounds.Min + bounds.Max) / 2, sight_.Eye);
    item.Thing = static_cast<std::uint32_t>(things_.size());
    // A place that contains NaN cannot be sorted.
    return (item.IsSeen || item.CastsShadow) && std::isfinite(item.Distance);
}

template <class T>
const Mesh& Scenery::MeshOf(const T& renderer, const Item& item) const {
    return renderer.FarMesh && item.Distance > fineUpTo_ * fineUpTo_ ? *renderer.FarMesh : *renderer.Mesh;
}

Scenery::Thing Scenery::ThingOf(const Engine::Renderer& renderer, const std::array<Vector4, 3>& rows) {
    return {rows, renderer.Values, {0, renderer.ReceivesShadow ? 1.0f : 0.0f, 0, 1 - renderer.Opacity}};
}

void Scenery::AddParts(const Engine::Renderer& renderer, const Mesh& mesh, const DeviceMesh& onDevice,
                       Item item, std::span<const float> opacities) {
    const auto& materials = renderer.SharedMaterials();
    const std::uint32_t whole = item.Thing;
    const bool isSeen = item.IsSeen;
    item.Geometry = onDevice.Geometry.get();
    item.Mesh = onDevice.Number;
    const std::size_t first = items_.size();
    for (std::size_t i = 0; i < mesh.Parts.size(); ++i) {
        const auto& material = materials[std::min(i, materials.size() - 1)];
        if (!material) continue;
        item.Material = &materials_.Get(*material);
        item.Looks = onDevice.PartLooks[i];
        item.Start = mesh.Parts[i].Start;
        item.Count = mesh.Parts[i].Count;
        item.Opacity = renderer.Opacity * (i < opacities.size() ? opacities[i] : 1);
        item.IsSeen = isSeen && item.Opacity > 0;
        item.Thing = whole;
        if (item.Opacity != renderer.Opacity) {
            item.Thing = static_cast<std::uint32_t>(things_.size());
            things_.push_back(things_[whole]);
            things_.back().More.W = 1 - item.Opacity;
        }
        // Neighbouring parts that look the same become one.
        if (items_.size() > first && items_.back().Material == item.Material &&
            items_.back().Opacity == item.Opacity &&
            items_.back().Start + items_.back().Count == item.Start) {
            items_.back().Count += item.Count;
            items_.back().Looks |= item.Looks;
        } else if (item.Count > 0) {
            items_.push_back(item);
        }
    }
}

void Scenery::Add(const Engine::MeshRenderer& renderer) {
    if (!renderer.Mesh) return;
    Item item{};
    if (!Begin(renderer, renderer.Bounds(), item)) return;
    const Matrix& place = renderer.Object().Transform().ToWorld();
    item.IsMirrored = IsMirrored(place);
    things_.push_back(ThingOf(renderer, RowsOf(place)));
    const Mesh& mesh = MeshOf(renderer, item);
    AddParts(renderer, mesh, uploads_.Get(mesh), item, renderer.PartOpacities);
}

void Scenery::Add(const Engine::FigureRenderer& renderer) {
    if (!renderer.Mesh) return;
    const Matrix& place = renderer.Object().Transform().ToWorld();
    if (const Vector4 spot{place.Translation(), SpotRadius * place.Up().Length()};
        std::isfinite(spot.LengthSquared()))
        spots_.push_back(spot);
    Item item{};
    if (!Begin(renderer, renderer.Bounds(), item)) return;
    const Mesh& mesh = MeshOf(renderer, item);
    const DeviceMesh& onDevice = uploads_.Get(mesh, renderer.Bones);
    item.IsMirrored = IsMirrored(place);
    things_.push_back(ThingOf(renderer, RowsOf(place)));
    const auto first = static_cast<std::uint32_t>(items_.size());
    AddParts(renderer, mesh, onDevice, item);
    if (!onDevice.Bones.empty())
        figures_.push_back(
            {&renderer, &mesh, &onDevice, item.Thing, first, static_cast<std::uint32_t>(items_.size())});
}

// Whether a particle flies past the eye, where it would cover the whole picture.
bool Scenery::IsAtEye(const Matrix& particle, const Matrix& space) const {
    constexpr float nearest = 2;
    const float size = particle.Up().Length() * space.Up().Length();
    return Vector3::Distance(Vector3::Transform(particle.Translation(), space), sight_.Eye) <
           nearest + size / 2;
}

void Scenery::Add(const Engine::ParticleSystem& system) {
    if (!system.Mesh || system.Particles().empty()) return;
    Item item{};
    if (!Begin(system, system.Bounds(), item)) return;
    const DeviceMesh& mesh = uploads_.Get(*system.Mesh);
    const Matrix space = system.Space();
    item.IsMirrored = IsMirrored(space);
    for (const auto& particle : system.Particles()) {
        if (!sight_.Studio && IsAtEye(particle.Place, space)) continue;
        item.Thing = static_cast<std::uint32_t>(things_.size());
        things_.push_back(ThingOf(system, RowsOf(particle.Place, space)));
        things_.back().More.Z = LossOf(particle.Tint);
        AddParts(system, *system.Mesh, mesh, item);
    }
}

void Scenery::Add(const Engine::SheetRenderer& renderer) {
    const auto& material = renderer.SharedMaterials().front();
    Item item{};
    if (!material || !Begin(renderer, renderer.Bounds(), item) || !item.IsSeen) return;
    item.Start = static_cast<std::uint32_t>(sheet_.Triangles.size());
    renderer.Draw(sight_.Eye, sheet_);
    item.Count = static_cast<std::uint32_t>(sheet_.Triangles.size()) - item.Start;
    if (item.Count == 0) return;
    item.CastsShadow = false;
    item.Looks = All;
    item.Material = &materials_.Get(*material);
    things_.push_back(ThingOf(renderer, RowsOf(Matrix::Identity)));
    items_.push_back(item);
}

void Scenery::SendSheet() {
    if (sheet_.Triangles.empty()) return;
    const Graphics::Geometry& geometry =
        stream_.Write(device_, VertexAttributes(), sizeof(Engine::Vertex),
                      std::as_bytes(std::span(sheet_.Vertices)), sheet_.Triangles);
    for (Item& item : items_)
        if (!item.Geometry) item.Geometry = &geometry;
}

// Spots are listed by squares of the ground, so that each pixel only computes those near it.
void Scenery::AddSpots(ViewBlock& view) const {
    constexpr int squares = ViewBlock::SpotSquares;
    const std::size_t count = std::min(spots_.size(), view.Spots.size());
    for (std::size_t i = 0; i < count; ++i) {
        const Vector4& spot = spots_[i];
        if (!(std::abs(spot.X) + std::abs(spot.Z) + spot.W < 1e6f)) continue;  // NaN, or far away
        view.Spots[i] = {spot.X, spot.Y, spot.Z, 1 / std::max(spot.W * spot.W, 1e-6f)};
        // Farther away, a spot is invisible. The limit also keeps it from covering a square twice.
        const float reach = std::min(spot.W * 2.4f, static_cast<float>(squares - 1));
        const auto square = [](float place) { return static_cast<int>(std::floor(place / 2)); };
        for (int z = square(spot.Z - reach); z <= square(spot.Z + reach); ++z)
            for (int x = square(spot.X - reach); x <= square(spot.X + reach); ++x) {
                auto& list = view.SpotLists[static_cast<std::size_t>((z & (squares - 1)) * squares +
                                                                     (x & (squares - 1)))];
                const auto free = std::ranges::find(list, 0);
                if (free != list.end()) *free = static_cast<std::uint8_t>(i + 1);
            }
    }
}

void Scenery::AddBones(Constants& constants) {
    // Figures of the same mesh lie side by side, so that one call can draw them.
    std::ranges::sort(figures_, {}, [](const Figure& figure) { return figure.OnDevice->Number; });
    std::uint32_t window = constants.Align();
    for (const Figure& figure : figures_) {
        const auto size = static_cast<std::uint32_t>(figure.OnDevice->Bones.size() * 3 * sizeof(Vector4));
        if (constants.Size() + size > window + BonesLimit) window = constants.Align();
        things_[figure.Thing].More.X = static_cast<float>((constants.Size() - window) / sizeof(Vector4));
        for (std::uint32_t i = figure.FirstItem; i < figure.LastItem; ++i)
            items_[i].Bones = {window, Graphics::BlockLimit};

        const auto& bones = figure.Renderer->Bones;
        const auto& bindPoses = figure.Mesh->BindPoses;
        for (const auto [index, isFace] : figure.OnDevice->Bones) {
            const Engine::GameObject* const bone = index < bones.size() ? bones[index].Get() : nullptr;
            const Engine::Transform& place = (bone ? *bone : figure.Renderer->Object()).Transform();
            if (isFace)
                constants.Add(std::array<Vector4, 3>{Vector4(place.LocalPosition(), 0)});
            else
                constants.Add(RowsOf(bindPoses[index], place.ToWorld()));
        }
    }
}

// ---- Passes

// A shader computes all looks that it knows for each pixel, so choose the form that knows the fewest looks
// beyond those of the part.
Shaders::Form Scenery::FormOf(const Item& item) {
    constexpr auto mask = [](auto... looks) { return ((1u << static_cast<int>(looks)) | ...); };
    using Engine::Look;
    if (!item.Material->Kind->IsSolid) return Shaders::Form::Plain;
    if (item.Bones.Size > 0) return Shaders::Form::Figure;
    const auto isOf = [&](std::uint32_t looks) { return (item.Looks & ~looks) == 0; };
    constexpr std::uint32_t plain = mask(Look::Plain, Look::Wet, Look::Cloud);
    if (isOf(plain)) return Shaders::Form::Unpainted;
    if (isOf(mask(Look::Ground))) return Shaders::Form::Ground;
    if (isOf(plain | mask(Look::Eyes, Look::Panel, Look::Target, Look::Mud))) return Shaders::Form::Sign;
    if (isOf(~mask(Look::Face, Look::Hair, Look::Ground, Look::Eyes, Look::Panel, Look::Target, Look::Mud)))
        return Shaders::Form::Painted;
    return Shaders::Form::Plain;
}

Shaders::Form Scenery::ShadowFormOf(const Item& item) {
    return item.Bones.Size > 0 ? Shaders::Form::FigureShadow : Shaders::Form::Shadow;
}

bool Scenery::HasOutline(const Item& item, float reach) {
    return item.Bones.Size > 0 && item.Distance < reach * reach;
}

// Puts parts side by side that differ in their material only, for passes that need no materials.
void Scenery::SortByShape() {
    std::ranges::sort(chosen_, {}, [](const Item* item) {
        return std::tuple(item->Mesh, item->Start, item->IsMirrored, item->Bones.Start);
    });
}

template <class Condition>
void Scenery::Choose(const Condition& condition) {
    chosen_.clear();
    for (const Item& item : items_)
        if (condition(item)) chosen_.push_back(&item);
}

// Makes one call for all neighbours in the list that differ only in the values of their instances.
template <class Finish>
void Scenery::Record(Constants& constants, const DrawCall& call, const Finish& finish, bool withMaterials,
                     std::vector<DrawCall>& calls) {
    for (std::size_t first = 0; first < chosen_.size();) {
        const Item& item = *chosen_[first];
        const auto isLike = [&](const Item& other) {
            return other.Geometry == item.Geometry && other.Start == item.Start &&
                   other.Count == item.Count && other.IsMirrored == item.IsMirrored &&
                   other.Bones.Start == item.Bones.Start &&
                   (other.Material == item.Material || !withMaterials);
        };
        DrawCall& made = calls.emplace_back(call);
        made.Geometry = item.Geometry;
        made.Start = item.Start;
        made.Count = item.Count;
        if (withMaterials) materials_.Apply(*item.Material, uploads_, constants, made);
        made.Blocks[ThingsPlace] = {constants.Align(), Graphics::BlockLimit};
        made.Blocks[BonesPlace] = item.Bones;
        std::size_t end = first;
        while (end < chosen_.size() && end - first < MostThings && isLike(*chosen_[end]))
            constants.Add(things_[chosen_[end++]->Thing]);
        made.Instances = static_cast<std::uint32_t>(end - first);
        finish(item, made);
        if (item.IsMirrored != (isMirrored_ && !made.IsSunk) && made.Hidden != Graphics::Hidden::Nothing)
            made.Hidden =
                made.Hidden == Graphics::Hidden::Backs ? Graphics::Hidden::Fronts : Graphics::Hidden::Backs;
        first = end;
    }
}

void Scenery::CastShadows(const Shaders& shaders, Constants& constants, const DrawCall& call,
                          std::vector<DrawCall>& calls) {
    Choose([](const Item& item) { return item.CastsShadow && item.IsSolid(); });
    SortByShape();
    Record(
        constants, call,
        [&](const Item& item, DrawCall& made) {
            made.Shader = shaders.Get(*item.Material->Kind, ShadowFormOf(item));
            made.IsSunk = true;
        },
        false, calls);
}

void Scenery::ShowSolids(const Shaders& shaders, Constants& constants, const DrawCall& call,
                         std::vector<DrawCall>& calls) {
    Choose([](const Item& item) { return item.IsSeen && !item.Material->IsBlended && !item.IsFaint(); });
    // The nearest first, since the pixels that they hide need not be computed. Parts at a similar distance
    // are sorted by what they share.
    std::ranges::sort(chosen_, {}, [](const Item* item) {
        return std::tuple(item->Order, std::ilogb(item->Distance), item->Material->Number, item->Mesh,
                          item->Start, item->IsMirrored, item->Bones.Start);
    });
    Record(
        constants, call,
        [&](const Item& item, DrawCall& made) {
            made.Shader = shaders.Get(*item.Material->Kind, FormOf(item));
            if (!item.Material->Kind->IsSolid) made.Hidden = Graphics::Hidden::Nothing;
        },
        true, calls);
}

void Scenery::ShowOutlines(const Shaders& shaders, Constants& constants, const DrawCall& call, float reach,
                           std::vector<DrawCall>& calls) {
    Choose([&](const Item& item) {
        return item.IsSeen && item.IsSolid() && !item.IsFaint() && HasOutline(item, reach);
    });
    SortByShape();
    Outline(shaders, constants, call, calls);
}

void Scenery::Outline(const Shaders& shaders, Constants& constants, const DrawCall& call,
                      std::vector<DrawCall>& calls) {
    Record(
        constants, call,
        [&](const Item& item, DrawCall& made) {
            made.Shader = shaders.Get(*item.Material->Kind, Shaders::Form::Outline);
            made.Hidden = Graphics::Hidden::Fronts;
            if (item.IsFaint()) {
                made.Blend = Graphics::Blend::Over;
                made.Depth = Graphics::Depth::Tested;
            }
        },
        false, calls);
}

void Scenery::ShowBlended(const Shaders& shaders, Constants& constants, const DrawCall& call,
                          std::vector<DrawCall>& calls) {
    Choose([](const Item& item) { return item.IsSeen && item.Material->IsBlended; });
    std::ranges::sort(chosen_, [](const Item* a, const Item* b) {
        return std::tuple(a->Order, -a->Distance, a->Thing) < std::tuple(b->Order, -b->Distance, b->Thing);
    });
    Record(
        constants, call,
        [&](const Item& item, DrawCall& made) {
            const bool isSolid = item.Material->Kind->IsSolid;
            made.Shader = shaders.Get(*item.Material->Kind, FormOf(item));
            if (!isSolid) made.Hidden = Graphics::Hidden::Nothing;
        },
        true, calls);
}

// Draws the depth of all parts first and then their colours, so that only the nearest surface shows, and the
// order of the parts does not matter.
void Scenery::ShowFaint(const Shaders& shaders, Constants& constants, const DrawCall& call, float reach,
                        std::vector<DrawCall>& calls) {
    Choose([](const Item& item) { return item.IsSeen && item.IsFaint(); });
    if (chosen_.empty()) return;
    SortByShape();
    Record(
        constants, call,
        [&](const Item& item, DrawCall& made) {
            made.Shader = shaders.Get(*item.Material->Kind, ShadowFormOf(item));
            made.Blend = Graphics::Blend::Nothing;
        },
        false, calls);
    Record(
        constants, call,
        [&](const Item& item, DrawCall& made) {
            made.Shader = shaders.Get(*item.Material->Kind, FormOf(item));
            made.Blend = Graphics::Blend::Over;
            made.Depth = Graphics::Depth::Tested;
        },
        true, calls);
    std::erase_if(chosen_, [&](const Item* item) { return !HasOutline(*item, reach); });
    Outline(shaders, constants, call, calls);
}

}  // namespace Render
