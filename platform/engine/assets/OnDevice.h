#pragma once

#include <memory>

namespace Engine {

// A place in an asset where the renderer keeps its copy for the graphics device. It is freed with the asset,
// and copies of the asset do not get it.
class OnDevice {
public:
    OnDevice() = default;
    OnDevice(const OnDevice&) {}
    OnDevice& operator=(const OnDevice&) {
        Kept.reset();
        return *this;
    }

    mutable std::shared_ptr<void> Kept;
};

}  // namespace Engine
