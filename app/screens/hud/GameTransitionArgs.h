#pragma once

#include <functional>

#include "app/core/IArgs.h"

namespace Quen {

// A curtain over everything, for who changes what stands behind it:
//
//     windows.OpenUI(UITag::GameTransition, MakeRef<GameTransitionArgs>(false, [] { ChangeTheScene(); }));
//
// It stays until its caller closes the window, or opens it again with another motion.
struct GameTransitionArgs final : IArgs {
    explicit GameTransitionArgs(bool isToOpen, std::function<void()> completed = nullptr)
        : IsToOpen(isToOpen), Completed(std::move(completed)) {}

    bool IsToOpen;  // away from the screen; otherwise it closes
    std::function<void()> Completed;
};

}  // namespace Quen
