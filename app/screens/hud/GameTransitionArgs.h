#pragma once

#include <functional>

#include "app/core/IArgs.h"

namespace Quen {

// Moves a curtain over the whole screen, so that the scene can change behind it:
//
//     windows.OpenUI(UITag::GameTransition, MakeRef<GameTransitionArgs>(false, [] { ChangeTheScene(); }));
//
// The curtain stays until the caller closes the window, or opens it again to move it the other way.
struct GameTransitionArgs final : IArgs {
    explicit GameTransitionArgs(bool isToOpen, std::function<void()> completed = nullptr)
        : IsToOpen(isToOpen), Completed(std::move(completed)) {}

    bool IsToOpen;  // true moves the curtain away, false over the screen
    std::function<void()> Completed;
};

}  // namespace Quen
