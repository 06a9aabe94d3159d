#pragma once

#include <algorithm>
#include <cstddef>

#include "framework/spatial/space/IScrollView.h"

namespace Varnis::Space {

// A view with some spare tiles, at least two on each axis: while the view stays among them, it fetches
// nothing.
//
// In a world that repeats, the numbers of tiles go on after the last one.
template <class T>
class LookRangeScroll : public IScrollView<T> {
public:
    LookRangeScroll(IScrollMap<T>& map, const Geometry::Vector3& viewSize, int buffSize)
        : IScrollView<T>(map, viewSize, std::max(buffSize, 2)) {}

    Geometry::Location3D CurrentViewLocatoin() const override {
        const auto [x, y, z] = this->FirstTileOfView();
        return {x, y, z};
    }

protected:
    void move(bool lazyInit, const typename IScrollView<T>::Shift& tiles) override {
        const auto view = this->FirstTileOfView();
        const bool isNear = lazyInit && this->IsWithinBuffer(tiles);
        for (std::size_t i = 0; i < view.size(); ++i) {
            auto& axis = this->axes_[i];
            if (!isNear) {
                axis.firstTile = view[i];
                axis.firstSlot = 0;
            } else if (tiles[i] != 0) {
                // If the world has fewer tiles than the view touches, none are spare.
                const int spare = std::max(axis.buff - axis.view, 0);
                const int ahead = view[i] - axis.firstTile;
                const int needed = ahead < 0 ? ahead : std::max(ahead - spare, 0);
                axis.firstTile += needed;
                this->MoveBuffer(i, needed);
            }
        }
        if (!isNear) this->FillAll();
    }
};

}  // namespace Varnis::Space
