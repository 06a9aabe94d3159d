#pragma once

#include <filesystem>

#include "tools/pictures/Studio.h"

namespace Pictures {

// Each draws one picture into a file. Main.cpp lists them.

void DrawFigure(const std::filesystem::path& file);
void DrawCrossFade(const std::filesystem::path& file);
void DrawWidgets(const std::filesystem::path& file);
void DrawEnglishWidgets(const std::filesystem::path& file);

}  // namespace Pictures
