#include "framework/voxel/models/ModelFile.h"

#include <algorithm>
#include <array>
#include <limits>

#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/stream/InputStream.h"

namespace Varnis::Voxel::Models {

using Geometry::Location3D;

namespace {

void Include(ModelFile::Extent& extent, const Location3D& place) {
    extent.Min = {std::min(extent.Min.X, place.X), std::min(extent.Min.Y, place.Y),
                  std::min(extent.Min.Z, place.Z)};
    extent.Max = {std::max(extent.Max.X, place.X), std::max(extent.Max.Y, place.Y),
                  std::max(extent.Max.Z, place.Z)};
}

ModelFile::Extent Nothing() {
    constexpr std::int32_t highest = std::numeric_limits<std::int32_t>::max();
    constexpr std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
    return {{highest, highest, highest}, {lowest, lowest, lowest}};
}

}  // namespace

ModelFile ModelFile::Load(IO::IInputStream& input) {
    ModelFile file;
    std::array<std::uint8_t, 4> head;
    input.GetRawBytes(head);
    if (AsText(head) != FILE_HEAD) return file;
    file.Head = AsText(head);
    file.Version = input.GetS32();
    const std::int64_t position = input.Position();
    std::unique_ptr<Chunk> chunk = Chunk::TryPickChunk(input);
    if (auto* const main = dynamic_cast<ChunkMain*>(chunk.get())) {
        main->Read(input);
        chunk.release();
        file.Main.reset(main);
    } else {
        input.SetPosition(position);
    }
    return file;
}

ModelFile ModelFile::Load(std::span<const std::uint8_t> bytes) {
    IO::MemoryStream stream(bytes);
    IO::InputStream input(IO::Borrow(stream));
    return Load(input);
}

ModelFile ModelFile::Load(const std::filesystem::path& path) {
    return Load(IO::ReadAllBytes(path));
}

void ModelFile::ForEachModels(const ModelVisitor& action) const {
    if (Main == nullptr) return;
    if (Main->Scene != nullptr) return Main->Scene->ForEachModels(action);
    for (const auto& [size, voxels] : Main->Models)
        action({{}, {size->SizeX - 1, size->SizeY - 1, size->SizeZ - 1}});
}

void ModelFile::ForEachVoxels(const CubeVisitor& action) const {
    if (Main == nullptr) return;
    if (Main->Scene != nullptr) return Main->Scene->ForEachVoxels(action);
    for (const auto& [size, voxels] : Main->Models)
        for (const Cube& cube : voxels->Voxels)
            action({{cube.X - size->SizeX / 2, cube.Y - size->SizeY / 2, cube.Z}, cube.ColorIndex, nullptr});
}

ModelFile::Extent ModelFile::GetAABB() const {
    Extent extent = Nothing();
    ForEachModels([&](const VisitModel& model) {
        Include(extent, model.Corner1);
        Include(extent, model.Corner2);
    });
    return extent;
}

ModelFile::Extent ModelFile::GetTrimAABB() const {
    Extent extent = Nothing();
    ForEachVoxels([&](const VisitCube& cube) { Include(extent, cube.Position); });
    return extent;
}

}  // namespace Varnis::Voxel::Models
