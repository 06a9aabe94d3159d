#include <cstdlib>
#include <string_view>

#include "framework/core/util/Utf16.h"
#include "framework/voxel/models/ModelFile.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace Varnis::Voxel::Models;

// A model that loads can be walked through, and has as many voxels as it says.
void Try(std::string_view input) {
    try {
        const ModelFile file = ModelFile::Load(BytesOf(input));
        file.GetAABB();
        std::int64_t count = 0;
        file.ForEachVoxels([&](const VisitCube&) { ++count; });
        if (file.Main != nullptr && count != file.Main->TotalVoxelCount) std::abort();
    } catch (const Exception&) {
    }
}
