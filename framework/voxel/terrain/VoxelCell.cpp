/*
 * Answers questions of height and neighbourhood for the layers of a column, and supplies the
 * memory in which columns lie. A link is one bit per direction, kept on both layers, and the
 * terrain resolves it to a layer when it is followed. TryTouchMoveTo changes a position only where
 * a layer accepts it, so a cell can offer the same position to its layers in turn.
 */
#include "framework/voxel/terrain/VoxelCell.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <new>
#include <utility>

#if defined(__linux__)
#include <sys/mman.h>
#endif

#include "framework/core/base/Throw.h"
#include "framework/core/util/Format.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data {

using Geometry::BoundingBox;
using Geometry::Vector2;
using Geometry::Vector3;

// ---- Layers

Vector3 VoxelLayer::UpwardCenterPos() const {
    return {OwnerCell().GetCenterPos(), upward_};
}

BoundingBox VoxelLayer::GetBlockBoundingBox() const {
    const VoxelCell& cell = OwnerCell();
    const float size = cell.Terrain().GridCellSize();
    const auto x = static_cast<float>(cell.X());
    const auto y = static_cast<float>(cell.Y());
    return {size * x, size * y, downward_, size * (x + 1), size * (y + 1), upward_};
}

BoundingBox VoxelLayer::GetFullBoundingBox() const {
    BoundingBox box = GetBlockBoundingBox();
    // The topmost layer has the largest float as its top, so its box is practically open upwards.
    box.Max.Z = Top();
    return box;
}

// With a surface at 2, a top at 5, a height of 1.8 and a step of 0.5, a Z of 1.6 is lifted to 2
// and 1.4 is refused; 3.6 is lowered to 3.2 and 3.8 is refused. A gap exactly as high as the body
// is too small.
bool VoxelLayer::TryTouchMoveTo(Vector3& pos, float height, float step) const noexcept {
    const float top = Top();
    if (top - upward_ <= height) return false;
    if (pos.Z < upward_) {
        if (pos.Z + step < upward_) return false;
        pos.Z = upward_;
        return true;
    }
    if (pos.Z - step >= top - height) return false;
    pos.Z = std::min(pos.Z, top - height);
    return true;
}

bool VoxelLayer::TryTouchMoveTo(Vector3& pos, float step) const noexcept {
    if (pos.Z < upward_) {
        if (pos.Z + step < upward_) return false;
        pos.Z = upward_;
        return true;
    }
    const float top = Top();
    if (!(top > pos.Z - step)) return false;
    pos.Z = std::min(pos.Z, top);
    return true;
}

VoxelLayer* VoxelLayer::GetNextNode(int ox, int oy) const noexcept {
    // The offset (0, 0) has the flag 0 and so gives null. Offsets beyond one cell would read
    // outside the table in FlagOf.
    if ((nextFlags_ & FlagOf(ox, oy)) == 0) return nullptr;
    return OwnerCell().Terrain().GetNextStep(*this, ox, oy);
}

bool VoxelLayer::IsNear(const VoxelLayer& next) const noexcept {
    return GetMaxDistance(next) <= 1;
}

int VoxelLayer::GetMaxDistance(const VoxelLayer& next) const noexcept {
    return std::max(std::abs(next.X() - X()), std::abs(next.Y() - Y()));
}

bool VoxelLayer::ContainsNextNode(const VoxelLayer& next) const noexcept {
    // IsNear has to come first, as it keeps the offsets within the range of GetNextNode. The
    // pointers are compared because the direction may lead to another layer of the same cell.
    return IsNear(next) && GetNextNode(next.X() - X(), next.Y() - Y()) == &next;
}

bool VoxelLayer::TestLinkNextNode(const VoxelLayer& next) const noexcept {
    if (&next == this || !IsNear(next)) return false;
    const int ox = next.X() - X();
    const int oy = next.Y() - Y();
    // A direction that already leads to some layer of the other cell, even a different one, rules
    // out a new link.
    return GetNextNode(ox, oy) == nullptr && next.GetNextNode(-ox, -oy) == nullptr;
}

bool VoxelLayer::TryLinkNextNode(VoxelLayer& next) noexcept {
    if (!TestLinkNextNode(next)) return false;
    SetLinks(next, true);
    return true;
}

bool VoxelLayer::TestUnlinkNextNode(const VoxelLayer& next) const noexcept {
    // A link found from either side is enough, and SetLinks then clears the bits on both.
    return &next != this && (ContainsNextNode(next) || next.ContainsNextNode(*this));
}

bool VoxelLayer::TryUnlinkNextNode(VoxelLayer& next) noexcept {
    if (!TestUnlinkNextNode(next)) return false;
    SetLinks(next, false);
    return true;
}

void VoxelLayer::SetLinks(VoxelLayer& next, bool linked) noexcept {
    const auto set = [linked](VoxelLayer& layer, std::uint8_t flag) {
        layer.nextFlags_ =
            static_cast<std::uint8_t>(linked ? layer.nextFlags_ | flag : layer.nextFlags_ & ~flag);
    };
    // The two bits are opposite: for the offset (1, -1) this layer gets 4 and the other one, at
    // (-1, 1), gets 32.
    const int ox = next.X() - X();
    const int oy = next.Y() - Y();
    set(*this, FlagOf(ox, oy));
    set(next, FlagOf(-ox, -oy));
}

// ---- Cells

Vector2 VoxelCell::GetCenterPos() const noexcept {
    const float size = terrain_.GridCellSize();
    const float radius = terrain_.GridCellRadius();
    return {size * static_cast<float>(x_) + radius, size * static_cast<float>(y_) + radius};
}

VoxelLayer& VoxelCell::GetLayer(int layer) const {
    VoxelLayer* const found = TryGetLayer(layer);
    if (found == nullptr) Throw<IndexOutOfRangeException>();
    return *found;
}

// In a stacked column the top of a layer is the underside of the next, so a finite height gives
// null only if it is below the ground layer's underside.
VoxelLayer* VoxelCell::GetLayerByAltitude(float z) const noexcept {
    for (VoxelLayer& layer : Layers())
        if (layer.Downward() <= z && z <= layer.Top()) return &layer;
    return nullptr;
}

VoxelLayer* VoxelCell::GetLayerByStep(float z, float step) const noexcept {
    for (VoxelLayer& layer : Layers())
        if (layer.Upward() - step <= z && z <= layer.Upward() + step) return &layer;
    return nullptr;
}

// Goes from the top down, which picks the upper layer at a shared height. With slabs from 0 to 2
// and from 5 to 6, a Z of 5 gives the upper layer and becomes 6, while -3 matches none, falls back
// to the ground and becomes 2.
VoxelLayer& VoxelCell::GetLayerByObject(Vector3& vector) const noexcept {
    VoxelLayer* found = First();
    for (int i = layerCount_ - 1; i >= 0; --i) {
        VoxelLayer& layer = First()[i];
        if (!(layer.Downward() <= vector.Z && vector.Z <= layer.Top())) continue;
        found = &layer;
        break;
    }
    vector.Z = std::max(vector.Z, found->Upward());
    return *found;
}

VoxelLayer* VoxelCell::FindNearAltitude(float z, float distance) const noexcept {
    const auto distanceTo = [z](const VoxelLayer& layer) { return std::abs(layer.Upward() - z); };
    // Needs at least one layer, since the result is dereferenced unchecked. Of two equally near
    // surfaces the lower one wins.
    VoxelLayer& nearest = *std::ranges::min_element(Layers(), {}, distanceTo);
    return distanceTo(nearest) <= distance ? &nearest : nullptr;
}

VoxelLayer* VoxelCell::TryTouchMoveTo(Vector3& pos, float height, float step) const noexcept {
    for (VoxelLayer& layer : Layers())
        if (layer.TryTouchMoveTo(pos, height, step)) return &layer;
    return nullptr;
}

VoxelLayer* VoxelCell::TryTouchMoveTo(Vector3& pos, float step) const noexcept {
    for (VoxelLayer& layer : Layers())
        if (layer.TryTouchMoveTo(pos, step)) return &layer;
    return nullptr;
}

// ---- The memory of cells

namespace {

constexpr std::size_t kSmallestBlock = std::size_t{1} << 14;
constexpr std::size_t kLargestBlock = std::size_t{1} << 25;
// The size of a huge page. An operating system can give one in place of many small pages.
constexpr std::size_t kHugePage = std::size_t{1} << 21;

}  // namespace

void CellMemory::Free::operator()(std::byte* block) const noexcept {
    // Matches std::aligned_alloc; delete[] would not. Destructors of cells and layers do not run.
    std::free(block);
}

// Starting empty, the blocks are 16 KiB, 256 KiB, 4 MiB and then 32 MiB each, unless one request
// needs more. All are powers of two, so they are multiples of their alignment. What was left of
// the previous block is given up, and Size() counts it as used.
void CellMemory::Grow(std::size_t size) {
    // Small terrains take small blocks, and large ones few. The unused part of a block costs nothing.
    const std::size_t block =
        std::max(std::clamp(16 * std::bit_floor(size_), kSmallestBlock, kLargestBlock), std::bit_ceil(size));
    const bool isHuge = block >= kHugePage;
    blocks_.emplace_back(
        static_cast<std::byte*>(std::aligned_alloc(isHuge ? kHugePage : alignof(std::max_align_t), block)));
    // Thrown before the counters change, so the previous block can still be used. The null entry
    // does no harm, as unique_ptr never passes null to its deleter.
    if (blocks_.back() == nullptr) throw std::bad_alloc();
#if defined(__linux__)
    // Only a hint to the kernel, so a failure is ignored.
    if (isHuge) madvise(blocks_.back().get(), block, MADV_HUGEPAGE);
#endif
    next_ = blocks_.back().get();
    left_ = block;
    size_ += block;
}

void CellMemory::RefuseCount(int x, int y, int layerCount) {
    if (layerCount < 1) throw InvalidDataException("A cell has at least one layer.");
    throw InvalidDataException(Format("Layer too much : {0}{1} : layers={2} ", x, y, layerCount));
}

}  // namespace Varnis::Voxel::Data
