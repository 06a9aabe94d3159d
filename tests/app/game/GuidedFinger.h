#pragma once

#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/uikit/player/Player.h"

namespace Quen {

// Taps like a player whom the tutorial may lead. Where the tutorial's ring lies above a button, the ring
// takes the tap, so it is not in the way.
class GuidedFinger {
public:
    explicit GuidedFinger(Kui::Player& player) : player_(player) {}

    // Empty when the finger can tap the node.
    std::string WhatIsInTheWay(const std::string& path) const {
        try {
            const std::string obstacle = player_.WhatIsInTheWay(player_.Find(path));
            return obstacle.find("/guide_ring") == std::string::npos ? obstacle : "";
        } catch (const Varnis::InvalidOperationException& error) {
            return error.what();
        }
    }
    bool CanTap(const std::string& path) const { return WhatIsInTheWay(path).empty(); }
    bool TryTap(const std::string& path) {
        if (CanTap(path)) player_.Pause();
        if (!CanTap(path)) return false;
        const auto node = player_.Find(path);
        player_.TapAt(node->ToScreen(node->Size() * 0.5F));
        return true;
    }

private:
    Kui::Player& player_;
};

}  // namespace Quen
