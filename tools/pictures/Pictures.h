#pragma once

#include <filesystem>

#include "simulation/headless/MatchSetup.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// Each draws one picture into a file. Main.cpp lists them.

void DrawFigure(const std::filesystem::path& file);
void DrawCrossFade(const std::filesystem::path& file);
// Ten seconds into a match of bots, as a player sees it or from above.
void DrawCourse(const std::filesystem::path& file, const Simulation::Course& course, bool isFromAbove);
// The small maps of all obstacles, in the order of their names.
void DrawObstacles(const std::filesystem::path& file);

}  // namespace Pictures
