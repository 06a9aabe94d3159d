/*
 * Helpers for the rules: a draw of distinct numbers, and geometry for axes and turns. The draw
 * takes its result list from the frame's heap and advances the frame's random numbers, so its
 * calls must come in the same order on all clients. The geometry works on its arguments alone.
 */
#include "simulation/rules/utilities/CustomUtilities.h"

#include <numeric>
#include <vector>

#include "simulation/rules/utilities/CallMemory.h"

namespace Simulation {

Lockstep::ListHandle<std::int32_t> CustomUtilities::GetNoRepeatRandomInList(Frame& frame,
                                                                            std::int32_t randomCount,
                                                                            std::int32_t listCount) {
    // Comes first, because `std::clamp` needs an upper bound that is not below the lower one.
    listCount = std::max(listCount, 0);
    randomCount = std::clamp(randomCount, 0, listCount);
    const auto handle = frame.Heap().AllocateList<std::int32_t>(randomCount);
    const auto result = frame.Heap().Resolve(handle);
    // Nothing of the pool lasts, so it need not lie in the frame.
    CallMemory<1024> memory;
    // The 1024 bytes hold 256 numbers; a longer pool comes from the heap.
    std::pmr::vector<std::int32_t> pool(static_cast<std::size_t>(listCount), &memory);
    std::iota(pool.begin(), pool.end(), 0);
    for (; randomCount > 0; --randomCount) {
        const auto drawn = pool.begin() + frame.Random().Next(0, static_cast<std::int32_t>(pool.size()));
        result.Add(*drawn);
        // Keeps the rest in ascending order. Drawing position 1 twice from 0 to 4 gives 1, then 2;
        // filling the gap with the last number would give 4 and change the outcome for the same
        // random numbers.
        pool.erase(drawn);
    }
    return handle;
}

Lockstep::FixedVector3 CustomUtilities::GetItemAxis(const Lockstep::Transform3D& transform,
                                                    const ItemAxis& axis) noexcept {
    if (axis.isLocal == LocalWorldEnum::World)
        return axis.axis == FixedVector3::Zero ? FixedVector3::Up : axis.axis;
    // Here `axis.axis` holds Euler angles, not a direction. With all angles zero, the result is
    // the entity's own upward axis.
    return transform.Rotation * FixedQuaternion::Euler(axis.axis) * FixedVector3::Up;
}

void CustomUtilities::RotateAround(Lockstep::Transform3D& transform, const FixedVector3& centre,
                                   const FixedVector3& axis, Fixed angle, bool rotSelf) noexcept {
    RotateAround(transform.Position, centre, axis, angle);
    // Multiplied from the left, so the turn is about the world's `axis`, not the entity's own.
    if (rotSelf) transform.Rotation = FixedQuaternion::AngleAxis(angle, axis) * transform.Rotation;
}

Lockstep::FixedVector3 CustomUtilities::RotateAround(FixedVector3& position, const FixedVector3& centre,
                                                     const FixedVector3& axis, Fixed angle) noexcept {
    return position = FixedQuaternion::AngleAxis(angle, axis) * (position - centre) + centre;
}

Lockstep::FixedVector3 CustomUtilities::TransformUp(const FixedQuaternion& rotation) noexcept {
    const auto& [x, y, z, w] = rotation;
    // Needs a rotation of length 1. Each factor is doubled before the product is cut off, so the
    // lost part is not doubled too.
    return {x * 2 * y - z * 2 * w, Fixed::One - x * 2 * x - z * 2 * z, w * 2 * x + z * 2 * y};
}

Lockstep::FixedVector3 CustomUtilities::RemoveComponent(const FixedVector3& vector,
                                                        const FixedVector3& component) noexcept {
    return FixedVector3::ProjectOnPlane(vector, component);
}

}  // namespace Simulation
