#pragma once

#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/uikit/player/Player.h"

namespace Quen {

// The finger of somebody whom the tutorial may lead: where its ring lies above a button, that takes the tap.
class GuidedFinger {
public:
    explicit GuidedFinger(Kui::Player& player) : player_(player) {}

    // Empty when it can tap there.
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
        if (!CanTap(path)) return false;
        const auto node = player_.Find(path);
        player_.TapAt(node->ToScreen(node->Size() * 0.5F));
        return true;
    }

private:
    Kui::Player& player_;
};

}  // namespace Quen
