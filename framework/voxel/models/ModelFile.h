#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/Location3D.h"
#include "framework/voxel/models/ModelChunks.h"
#include "framework/voxel/models/SceneGraph.h"

namespace Varnis::Voxel::Models {

// A ".vox" file: models of coloured voxels, and how they stand in a scene. A file of another kind is read as
// an empty one; a broken file raises an Exception.
class ModelFile {
public:
    static constexpr std::string_view FILE_HEAD = "VOX ";
    static constexpr std::string_view FILE_EXT = ".vox";

    static ModelFile Load(IO::IInputStream& input);
    static ModelFile Load(std::span<const std::uint8_t> bytes);
    static ModelFile Load(const std::filesystem::path& path);

    // Empty for a file of another kind.
    std::string Head;
    std::int32_t Version = 0;
    // Null if there is nothing in the file.
    std::unique_ptr<ChunkMain> Main;

    // These visit the models and their voxels as they stand in the scene. Without a scene, all models stand
    // around the same place.
    void ForEachModels(const ModelVisitor& action) const;
    void ForEachVoxels(const CubeVisitor& action) const;

    // A box around all models, or around all voxels. If there are none, Min is larger than Max.
    struct Extent {
        Geometry::Location3D Min;
        Geometry::Location3D Max;

        Geometry::BoundingBox ToBox() const { return {Min, Max}; }
    };
    Extent GetAABB() const;
    Extent GetTrimAABB() const;
};

}  // namespace Varnis::Voxel::Models
