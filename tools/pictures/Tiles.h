/*
 * Collects equally large pictures in one big texture, which is filled through Put and then written
 * by Save.
 */
#pragma once

#include "tools/pictures/Studio.h"

namespace Pictures {

// Small pictures of one size in a large one, row by row.
class Tiles {
public:
    Tiles(int columns, int rows, Varnis::Geometry::Size2D size)
        : columns_(columns),
          rows_(rows),
          size_(size),
          picture_(Engine::Texture::Create(columns * size.X, rows * size.Y)) {}

    void Put(int index, const Engine::Texture& picture) {
        // Rows count from the bottom, so the first one goes on top: with 3 columns and 2 rows of
        // 100 by 50, index 4 lands at x 100, y 0.
        picture_->SetPixels(index % columns_ * size_.X, (rows_ - 1 - index / columns_) * size_.Y, picture, 0,
                            0, size_.X, size_.Y);
    }
    void Save(const std::filesystem::path& file) const { Studio::Save(*picture_, file); }

private:
    const int columns_;
    const int rows_;
    const Varnis::Geometry::Size2D size_;
    const std::shared_ptr<Engine::Texture> picture_;
};

}  // namespace Pictures
