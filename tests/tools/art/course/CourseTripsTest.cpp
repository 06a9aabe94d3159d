/*
 * Lets bodies travel about each voxel world in the build folder, which has to exist before the
 * test runs, and expects no faults.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "framework/core/stream/FileStream.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "tools/art/course/CourseTrips.h"

// "tools/run voxel trips" does the same with thousands of trips on every course.
TEST(CourseTripsTest, BodiesArriveOnTheWorldsOfZones) {
    int worlds = 0;
    for (const auto& file : std::filesystem::directory_iterator("build/art/res/world")) {
        ++worlds;
        const auto world =
            Varnis::Voxel::Data::VoxelWorld::LoadFromBin(Varnis::IO::ReadAllBytes(file.path()));
        // Shares ownership of the whole world but points at its terrain, so the world lives as
        // long as the terrain is in use.
        const std::shared_ptr<Varnis::Voxel::Data::VoxelTerrain3D> terrain(world.Shared(), world->Terrain());
        const auto result = Art::TravelAbout(terrain, 200, 5);
        EXPECT_GT(result.Ways, 50) << file.path();
        EXPECT_EQ(result.Faults, std::vector<std::string>()) << file.path();
    }
    EXPECT_GT(worlds, 0);
}
