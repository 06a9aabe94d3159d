#include "framework/voxel/chunks/StreamingConverter.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "base/geometry/CMath.h"
#include "base/geometry/Location3D.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/Colors.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Grids.h"

namespace Varnis::Voxel::StreamingVoxel::Data::StreamingConverter {

using Geometry::Location3D;
using Geometry::Size3D;
using Geometry::Vector2;
using Geometry::Vector3;
using Geometry::Vector4;

namespace {

// Cubes have coordinates of 8 bits.
constexpr int kLongest = 256;
constexpr const char* kTooLarge = "Chunk out of 256 size {0} {1} {2}";

void CheckSize(const Size3D& size, const char* error) {
    if (std::max({size.X, size.Y, size.Z}) > kLongest)
        throw ArgumentException(Format(error, size.X, size.Y, size.Z));
}

// Which cells of a chunk are filled.
class Filled {
public:
    explicit Filled(const Size3D& size) : size_(size) {
        CheckSize(size, kTooLarge);
        const int lengths[] = {size.X, size.Y, size.Z};
        cells_.resize(static_cast<std::size_t>(CountOfElements(lengths)));
    }

    // Raises IndexOutOfRangeException for a cube outside of the chunk.
    void Fill(const StreamingCube& cube) {
        if (!IsInside(cube.X, cube.Y, cube.Z)) throw IndexOutOfRangeException();
        cells_[IndexOf(cube.X, cube.Y, cube.Z)] = true;
    }
    bool Has(int x, int y, int z) const { return IsInside(x, y, z) && cells_[IndexOf(x, y, z)]; }

private:
    bool IsInside(int x, int y, int z) const {
        return x >= 0 && y >= 0 && z >= 0 && x < size_.X && y < size_.Y && z < size_.Z;
    }
    std::size_t IndexOf(int x, int y, int z) const {
        return static_cast<std::size_t>((x * size_.Y + y) * size_.Z + z);
    }

    const Size3D size_;
    std::vector<bool> cells_;
};

struct Side {
    // The step to the next cube on this side.
    Location3D next;
    // In X, Y and Z of the mesh.
    std::array<Location3D, 4> corners;
    Vector3 normal;
    std::array<std::uint8_t, 6> triangles;
};
constexpr std::array<std::uint8_t, 6> kClock{0, 1, 2, 0, 2, 3};
constexpr std::array<std::uint8_t, 6> kRClock{3, 2, 0, 2, 1, 0};
const Side kSides[] = {
    {{0, 0, 1}, {{{0, 1, 0}, {0, 1, 1}, {1, 1, 1}, {1, 1, 0}}}, Vector3::Up, kClock},
    {{0, 0, -1}, {{{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 0, 0}}}, Vector3::Down, kRClock},
    {{-1, 0, 0}, {{{0, 0, 0}, {0, 0, 1}, {0, 1, 1}, {0, 1, 0}}}, Vector3::Left, kClock},
    {{1, 0, 0}, {{{1, 0, 0}, {1, 0, 1}, {1, 1, 1}, {1, 1, 0}}}, Vector3::Right, kRClock},
    {{0, -1, 0}, {{{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}}, Vector3::Forward, kClock},
    {{0, 1, 0}, {{{0, 0, 1}, {0, 1, 1}, {1, 1, 1}, {1, 0, 1}}}, Vector3::Backward, kRClock},
};

Ref<Array<Ref<StreamingCube>>> ToArray(const std::vector<Ref<StreamingCube>>& cubes) {
    auto array = MakeRef<Array<Ref<StreamingCube>>>(static_cast<int>(cubes.size()));
    std::ranges::copy(cubes, array->begin());
    return array;
}

Ref<StreamingCube> MakeCube(std::int64_t x, std::int64_t y, std::int64_t z, int templateID) {
    auto cube = MakeRef<StreamingCube>();
    cube->X = static_cast<std::uint8_t>(x);
    cube->Y = static_cast<std::uint8_t>(y);
    cube->Z = static_cast<std::uint8_t>(z);
    cube->CubeTemplateID = templateID;
    return cube;
}

}  // namespace

void ConvertToMesh(const StreamingChunk& chunk, const AddMeshVertex& callback) {
    if (!chunk.Cubes) return;
    Filled filled(chunk.ChunkSize);
    for (const Ref<StreamingCube>& cube : *chunk.Cubes) filled.Fill(*cube);

    AddMeshVertexQuard quard;
    for (const Ref<StreamingCube>& cube : *chunk.Cubes) {
        const std::uint32_t color = (*chunk.Templates)[cube->CubeTemplateID]->ColorRGBA;
        Colors::DecodeRGBA(color, quard.color.X, quard.color.Y, quard.color.Z, quard.color.W);
        quard.colorTemplate = cube->CubeTemplateID;
        for (const Side& side : kSides) {
            if (filled.Has(cube->X + side.next.X, cube->Y + side.next.Y, cube->Z + side.next.Z)) continue;
            std::ranges::transform(side.corners, quard.vertex.begin(), [&](const Location3D& corner) {
                return Vector3(Location3D(cube->X + corner.X, cube->Z + corner.Y, cube->Y + corner.Z));
            });
            quard.normal = side.normal;
            quard.triangles = side.triangles;
            callback(quard);
        }
    }
}

Ref<StreamingMesh> ConvertToMesh(const StreamingChunk& chunk) {
    auto mesh = MakeRef<StreamingMesh>();
    mesh->UUID = chunk.UUID;
    mesh->vertices = MakeRef<ArrayList<Vector3>>();
    mesh->colors = MakeRef<ArrayList<Vector4>>();
    mesh->colorsID = MakeRef<ArrayList<std::int32_t>>();
    mesh->uv = MakeRef<ArrayList<Vector2>>();
    mesh->normals = MakeRef<ArrayList<Vector3>>();
    mesh->triangles = MakeRef<ArrayList<std::int32_t>>();
    ConvertToMesh(chunk, [&](const AddMeshVertexQuard& quard) {
        static constexpr Vector2 uv[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        const int first = mesh->vertices->Count();
        for (std::size_t i = 0; i < quard.vertex.size(); ++i) {
            mesh->vertices->Add(quard.vertex[i] * chunk.GridCellSize);
            mesh->colors->Add(quard.color);
            mesh->colorsID->Add(quard.colorTemplate);
            mesh->uv->Add(uv[i]);
            mesh->normals->Add(quard.normal);
        }
        for (const std::uint8_t corner : quard.triangles) mesh->triangles->Add(first + corner);
    });
    return mesh;
}

Ref<StreamingChunk> BakeChunkLOD(const Ref<StreamingChunk>& chunk, int lod_num) {
    if (lod_num == 0) return chunk;
    // Beyond the size of the largest chunk, all levels are the same.
    const int length = 1 << std::clamp(lod_num, 0, 9);
    const Size3D& old = chunk->ChunkSize;
    CheckSize(old, kTooLarge);
    Array3D<const StreamingCube*> grid(old.X, old.Y, old.Z);
    if (chunk->Cubes)
        for (const Ref<StreamingCube>& cube : *chunk->Cubes) grid(cube->X, cube->Y, cube->Z) = cube.Get();

    auto result = MakeRef<StreamingChunk>();
    result->UUID = Format("{0}_LOD{1}", chunk->UUID, lod_num);
    result->GridCellSize = std::ldexp(chunk->GridCellSize, std::max(lod_num, 0));
    result->ChunkSize = {CMath::RoundMod(old.X, length), CMath::RoundMod(old.Y, length),
                         CMath::RoundMod(old.Z, length)};
    result->AnchorPoint = chunk->AnchorPoint;
    result->Templates = chunk->Templates;

    std::vector<Ref<StreamingCube>> cubes;
    for (int x = 0; x < old.X; x += length)
        for (int y = 0; y < old.Y; y += length)
            for (int z = 0; z < old.Z; z += length)
                if (Ref<StreamingCube> cube = CombineCubeLOD(grid, x, y, z, length))
                    cubes.push_back(std::move(cube));
    result->Cubes = ToArray(cubes);
    return result;
}

Ref<StreamingCube> CombineCubeLOD(const Array3D<const StreamingCube*>& srcGrid, int sx, int sy, int sz,
                                  int lod) {
    int count = 0;
    int templateID = 0;
    for (int x = sx; x < std::min(sx + lod, srcGrid.Length(0)); ++x) {
        for (int y = sy; y < std::min(sy + lod, srcGrid.Length(1)); ++y) {
            for (int z = sz; z < std::min(sz + lod, srcGrid.Length(2)); ++z) {
                const StreamingCube* const cube = srcGrid(x, y, z);
                if (cube == nullptr) continue;
                ++count;
                templateID = cube->CubeTemplateID;
            }
        }
    }
    if (sz != 0 && count < lod * lod * lod / 2) return nullptr;
    return MakeCube(sx / lod, sy / lod, sz / lod, templateID);
}

Ref<StreamingChunk> CombineChunkLOD(const Array3D<Ref<StreamingChunk>>& chunks, const Size3D& newChunkSize,
                                    const Text& newUUID) {
    CheckSize(newChunkSize, "New Chunk out of 256 size {0} {1} {2}");
    if (std::ranges::find(chunks.AsSpan(), nullptr) != chunks.end())
        throw ArgumentException("A chunk is missing.");
    auto result = MakeRef<StreamingChunk>();
    result->UUID = newUUID;
    result->Templates = chunks(0, 0, 0)->Templates;
    result->GridCellSize = chunks(0, 0, 0)->GridCellSize;
    result->ChunkSize = newChunkSize;

    // Each chunk begins where the one before it ends, on every axis.
    struct Start {
        std::int64_t x = 0;
        std::int64_t y = 0;
        std::int64_t z = 0;
    };
    Array3D<Start> starts(chunks.Lengths());
    std::vector<Ref<StreamingCube>> cubes;
    CUtils::ForEachArray3D(chunks, [&](const Ref<StreamingChunk>& chunk, int x, int y, int z) {
        Start& start = starts(x, y, z);
        if (x > 0) start.x = starts(x - 1, y, z).x + chunks(x - 1, y, z)->ChunkSize.X;
        if (y > 0) start.y = starts(x, y - 1, z).y + chunks(x, y - 1, z)->ChunkSize.Y;
        if (z > 0) start.z = starts(x, y, z - 1).z + chunks(x, y, z - 1)->ChunkSize.Z;
        if (!chunk->Cubes) return;
        for (const Ref<StreamingCube>& cube : *chunk->Cubes) {
            const Start place{start.x + cube->X, start.y + cube->Y, start.z + cube->Z};
            if (std::min({place.x, place.y, place.z}) < 0 || place.x >= newChunkSize.X ||
                place.y >= newChunkSize.Y || place.z >= newChunkSize.Z)
                throw ArgumentException("A cube does not fit into the new chunk.");
            cubes.push_back(MakeCube(place.x, place.y, place.z, cube->CubeTemplateID));
        }
    });
    result->Cubes = ToArray(cubes);
    return result;
}

}  // namespace Varnis::Voxel::StreamingVoxel::Data::StreamingConverter
