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

// Goes on so many random trips on a terrain, near and far, at different speeds. Both path finders have to
// know a way or neither, and a body that follows it has to arrive.
CourseTrips TravelAbout(const Varnis::Ref<Varnis::Voxel::Data::VoxelTerrain3D>& terrain, int trips, int seed);

}  // namespace Art
