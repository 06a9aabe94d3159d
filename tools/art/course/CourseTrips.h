#pragma once

#include <string>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Art {

struct CourseTrips {
    int Ways = 0;  // trips to a place that can be reached
    std::vector<std::string> Faults;
};

// Tries `trips` random ways on a terrain, near and far, at different speeds. It is a fault when only one of
// the two path finders knows a way, and when a body that follows a way does not arrive.
CourseTrips TravelAbout(const Varnis::Ref<Varnis::Voxel::Data::VoxelTerrain3D>& terrain, int trips, int seed);

}  // namespace Art
