#pragma once

#include <cstddef>

#include "framework/spatial/space/IScrollView.h"

namespace Varnis::Space {

// A view with the smallest buffer, which follows each time the view reaches another tile.
//
// In a world that repeats, so do the numbers of its tiles: after the last one comes 0.
template <class T>
class KestromScroll : public IScrollView<T> {
public:
    KestromScroll(IScrollMap<T>& map, const Geometry::Vector3& viewSize) : IScrollView<T>(map, viewSize, 1) {}

    Geometry::Location3D CurrentViewLocatoin() const override {
        const auto& [x, y, z] = this->axes_;
        return {x.firstTile, y.firstTile, z.firstTile};
    }

protected:
    void move(bool lazyInit, const typename IScrollView<T>::Shift& tiles) override {
        const auto view = this->FirstTileOfView();
        const bool isNear = lazyInit && this->IsWithinBuffer(tiles);
        for (std::size_t i = 0; i < view.size(); ++i) {
            auto& axis = this->axes_[i];
            axis.firstTile = this->cyc_meta(view[i], 0, axis.meta);
            if (isNear) {
                this->MoveBuffer(i, static_cast<int>(tiles[i]));
            } else {
                axis.firstSlot = CMath::CycNum(view[i], axis.buff);
            }
        }
        if (!isNear) this->FillAll();
    }
};

}  // namespace Varnis::Space
