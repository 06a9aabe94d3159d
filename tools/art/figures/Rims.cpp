#include "tools/art/figures/Rims.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace Art {

namespace {

// A rim, seen from the part that ends there.
struct End {
    std::string_view Slot;
    std::string_view Name;
    std::string_view Bone;    // of the part
    std::string_view Beyond;  // of the part that joins it
    float Height;
    float HalfWidth;
    float HalfDepth;
    float Inwards;  // metres up from the rim to the ring that is fixed to the part
};
constexpr float Neck = 0.97f, Waist = 0.56f;
constexpr std::array Ends = {
    End{"Head", "neck", "head", "chest", Neck, 0.13f, 0.13f, 0.045f},
    End{"Body", "neck", "chest", "head", Neck, 0.13f, 0.13f, -0.045f},
    End{"Skeleton", "neck", "chest", "head", Neck, 0.13f, 0.13f, -0.045f},
    End{"Body", "waist", "chest", "hips", Waist, 0.235f, 0.205f, 0.045f},
    End{"Lower", "waist", "hips", "chest", Waist, 0.235f, 0.205f, -0.03f},
};
constexpr int Points = 12;
constexpr float Slack = 0.02f;  // metres by which a part may miss a rim that its neighbour covers

Vector3 WayTo(int point) {
    const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(point) / Points;
    return {std::cos(angle), 0, std::sin(angle)};
}

// `inwards` is 0 on the rim, and 1 on the ring that is fixed to the part.
Vector3 PlaceOf(const End& end, int point, float inwards) {
    const float size = 1 - 0.04f * inwards;
    return WayTo(point) * Vector3(end.HalfWidth * size, 0, end.HalfDepth * size) +
           Vector3(0, end.Height + end.Inwards * inwards, 0);
}

const Skin& NearestSkin(const Shape& shape, const Vector3& place) {
    return *std::ranges::min_element(shape.Skins, {}, [&](const Skin& skin) { return skin.Distance(place); });
}

}  // namespace

std::optional<std::string> Rims::FindMistake(const Shape& shape, std::string_view slot) const {
    for (const End& end : Ends) {
        if (end.Slot != slot || !skeleton_.Find(end.Bone)) continue;
        for (int i = 0; i < Points; ++i) {
            const Vector3 held = PlaceOf(end, i, 1), rim = PlaceOf(end, i, 0);
            if (NearestSkin(shape, held).Distance(held) > 0 || NearestSkin(shape, rim).Distance(rim) > Slack)
                return "there is nothing at the rim of the " + std::string(end.Name);
        }
    }
    return {};
}

std::size_t Rims::TrianglesFor(std::string_view slot) {
    return 2 * Points * static_cast<std::size_t>(std::ranges::count(Ends, slot, &End::Slot));
}

void Rims::Add(Engine::Mesh& mesh, const Shape& shape, std::string_view slot) const {
    for (const End& end : Ends) {
        const auto bone = skeleton_.Find(end.Bone), beyond = skeleton_.Find(end.Beyond);
        if (end.Slot != slot || !bone || !beyond) continue;
        const auto start = static_cast<std::uint32_t>(mesh.Vertices.size());
        for (int i = 0; i < Points; ++i) {
            const Paint& coat = NearestSkin(shape, PlaceOf(end, i, 1)).Coat;
            for (const bool isHeld : {false, true}) {
                Engine::Vertex& vertex = mesh.Vertices.emplace_back();
                vertex.Place = PlaceOf(end, i, isHeld);
                vertex.Normal = WayTo(i);
                vertex.Colour = coat.First;
                vertex.Colour.A = 140;
                vertex.Accent = coat.Second;
                // A face is painted on the front of the head alone.
                vertex.Accent.A = static_cast<std::uint8_t>(
                    coat.Look == Engine::Look::Face ? Engine::Look::Plain : coat.Look);
                // Both parts list the bones in the same order, so that their points move exactly alike.
                vertex.Bones = {std::min(*bone, *beyond), std::max(*bone, *beyond), 0, 0};
                vertex.Weights = {128, 127, 0, 0};
                if (!isHeld) continue;
                vertex.Bones = {*bone, 0, 0, 0};
                vertex.Weights = {255, 0, 0, 0};
            }
        }
        for (std::uint32_t i = 0; i < Points; ++i) {
            const std::uint32_t rim = start + 2 * i, next = start + 2 * ((i + 1) % Points);
            std::array<std::uint32_t, 6> square = {rim, rim + 1, next, next, rim + 1, next + 1};
            // Triangles go round clockwise, seen from outside.
            if (end.Inwards < 0) std::ranges::reverse(square);
            mesh.Triangles.insert(mesh.Triangles.end(), square.begin(), square.end());
        }
    }
    mesh.Parts = {{0, static_cast<std::uint32_t>(mesh.Triangles.size())}};
    mesh.CalculateBounds();
}

}  // namespace Art
