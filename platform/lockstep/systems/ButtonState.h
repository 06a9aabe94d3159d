#pragma once

#include <cstdint>

namespace Lockstep {

// A player's button in a frame: the numbers of the frames in which it was last released, pressed and updated.
// WasPressed is true only in the frame in which the press began, however long the button is held.
struct ButtonState {
    std::int32_t Released = 0;
    std::int32_t Pressed = 0;
    std::int32_t Updated = 0;

    constexpr ButtonState() noexcept = default;
    // A button outside of any frame, as views and bots make it.
    constexpr ButtonState(bool down) noexcept : Released(!down), Pressed(down), Updated(1) {}

    constexpr bool IsDown() const noexcept { return Pressed > Released; }
    constexpr explicit operator bool() const noexcept { return IsDown(); }
    constexpr bool WasPressed() const noexcept { return Pressed > 0 && Pressed == Updated; }

    constexpr void Update(std::int32_t frame, bool down) noexcept {
        if (down && !IsDown())
            Pressed = frame;
        else if (!down && IsDown())
            Released = frame;
        Updated = frame;
    }

    friend constexpr bool operator==(const ButtonState&, const ButtonState&) noexcept = default;
};

}  // namespace Lockstep
