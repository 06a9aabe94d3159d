#pragma once

#include "base/geometry/Vector3.h"
#include "base/geometry/Vector4.h"
#include "base/geometry/numbers/Numbers.h"
#include "platform/engine/assets/Colour.h"

// Converts between the values of the framework and those of the engine. Vectors are the same in both.
namespace Varnis::Engine3D::GeometryUtils {

// Red, green, blue and alpha, each from 0 to 1; what lies outside becomes 0 or 1.
inline ::Engine::Colour ToEngineColor(const Geometry::Vector4& colour) {
    const auto byte = [](float share) { return TruncateTo<std::uint8_t>(share * 255 + 0.5f); };
    return {byte(colour.X), byte(colour.Y), byte(colour.Z), byte(colour.W)};
}

// In voxels, Z points up, and Y points against the engine's Forward.
constexpr Geometry::Vector3 VoxelToEngine(const Geometry::Vector3& pos) {
    return {pos.X, pos.Z, -pos.Y};
}
constexpr Geometry::Vector3 EngineToVoxel(const Geometry::Vector3& pos) {
    return {pos.X, -pos.Z, pos.Y};
}

}  // namespace Varnis::Engine3D::GeometryUtils
