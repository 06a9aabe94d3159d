/*
 * Draws everything from a random stream seeded with the player's number, so the same number always
 * gives the same inputs. Each call nudges yaw, stick and jump by chance in the input kept from the
 * call before, then packs the whole of it.
 */
#include "simulation/headless/Hands.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/stream/FrameSerializer.h"

namespace Simulation {

Lockstep::PlayerInput Hands::Next() {
    if (hasMouse_) {
        if (Chance(60)) yaw_ += 3 * Any();
        if (Chance(6)) Go(45 * static_cast<float>(random_() % 8));
    } else {
        if (Chance(10)) turn_ = Chance(50) ? 0 : 3 * Any();
        yaw_ += turn_;
        if (Chance(70)) Go(17 * Any());
    }
    // fmod keeps the sign, so 360 is added first: a step from 1 to -2 becomes 358.
    yaw_ = std::fmod(yaw_ + 360, 360.0f);
    input_.CameraYaw = Lockstep::Fixed::FromFloat(yaw_);
    const bool isChange = Chance(8);
    // Flips the button on a change and keeps it otherwise.
    input_.Jump = input_.Jump.IsDown() != isChange;

    stream_.Clear();
    Lockstep::FrameSerializer serializer(stream_);
    Input::Write(serializer, input_);
    Lockstep::PlayerInput input;
    input.Flags = isChange ? Lockstep::InputFlags::Press : Lockstep::InputFlags::Repeatable;
    input.Size = static_cast<std::uint8_t>(stream_.Written().size());
    std::ranges::copy(stream_.Written(), input.Data.begin());
    return input;
}

void Hands::Go(float degrees) {
    const Lockstep::Fixed angle = Lockstep::Fixed::FromFloat(degrees * std::numbers::pi_v<float> / 180);
    input_.Direction = {Lockstep::FixedMath::Sin(angle), Lockstep::FixedMath::Cos(angle)};
}

}  // namespace Simulation
