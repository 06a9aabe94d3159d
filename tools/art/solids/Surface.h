#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "tools/art/solids/Shape.h"
#include "tools/art/solids/Weld.h"

namespace Art {

inline std::uint8_t Byte(float share) {
    return static_cast<std::uint8_t>(std::lround(std::clamp(share, 0.0f, 1.0f) * 255));
}

// The solids that shape a skin near a place. All others have no effect there.
class Surface {
public:
    Surface(const Skin& skin, std::vector<const Solid*> solids) : skin_(&skin), solids_(std::move(solids)) {}

    bool IsEmpty() const {
        return std::all_of(solids_.begin(), solids_.end(), [](const Solid* solid) { return solid->IsCut; });
    }

    float Distance(const Vector3& point) const {
        Weld weld(skin_->Weld);
        for (const Solid* solid : solids_) weld.Add(*solid, point);
        return weld.Distance();
    }

    // How the distance grows: on the surface, this is the normal.
    Vector3 Slope(const Vector3& point) const {
        constexpr float step = 0.002f;
        const auto along = [&](const Vector3& axis) {
            return Distance(point + axis * step) - Distance(point - axis * step);
        };
        return Vector3(along(Vector3::UnitX), along(Vector3::UnitY), along(Vector3::UnitZ)) / (2 * step);
    }

    // Moves a point onto the surface. Coarse cells look smooth because each vertex lies truly on it.
    Vector3 Pull(const Vector3& point) const {
        Vector3 pulled = point;
        for (int step = 0; step < 4; ++step) {
            const float distance = Distance(pulled);
            if (std::abs(distance) < 1e-5f) break;
            const Vector3 slope = Slope(pulled);
            const float square = slope.LengthSquared();
            if (square < 0.05f) break;  // as far from one surface as from another
            pulled = pulled - slope * (distance / square);
        }
        // In a sharp crease, the point may run away.
        return Vector3::Distance(point, pulled) < skin_->Cell ? pulled : point;
    }

    Vector3 Normal(const Vector3& point) const {
        const Vector3 slope = Slope(point);
        return slope.Length() > 1e-4f ? Vector3::Normalize(slope) : Engine::Space::Up;
    }

    // Binds a vertex to the two bones whose solids are nearest.
    void Bind(Engine::Vertex& vertex) const {
        struct Pull {
            std::uint8_t Bone = 0;
            float Distance = 1e3f;
        };
        Pull first, second;
        for (const Solid* solid : solids_) {
            if (solid->IsCut) continue;
            const Pull next{solid->Bone, solid->Distance(vertex.Place)};
            if (next.Distance < first.Distance) {
                if (first.Bone != next.Bone) second = first;
                first = next;
            } else if (next.Distance < second.Distance && next.Bone != first.Bone) {
                second = next;
            }
        }
        const float pull = std::exp((first.Distance - second.Distance) / 0.012f);
        const std::uint8_t weight = Byte(pull / (1 + pull));
        vertex.Bones = {first.Bone, second.Bone, 0, 0};
        vertex.Weights = {static_cast<std::uint8_t>(255 - weight), weight, 0, 0};
    }

    std::uint8_t BoneAt(const Vector3& point) const {
        const Solid* nearest = nullptr;
        for (const Solid* solid : solids_)
            if (!solid->IsCut && (!nearest || solid->Distance(point) < nearest->Distance(point)))
                nearest = solid;
        return nearest ? nearest->Bone : 0;
    }

private:
    const Skin* skin_;
    std::vector<const Solid*> solids_;
};

}  // namespace Art
