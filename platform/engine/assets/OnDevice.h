#pragma once

#include <memory>

namespace Engine {

// Where whoever draws keeps what it made of an asset. It goes with the asset, and no copy has it.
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
