#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

#include "platform/lockstep/run/Transport.h"
#include "platform/lockstep/stream/FrameSerializer.h"
#include "simulation/model/Characters.schema.h"

namespace Varnis::Rooms::Testing {

// What a player's hands do in a race: some have a mouse and keys, the others two sticks.
class Hands {
public:
    explicit Hands(int player) : random_(static_cast<unsigned>(player)), hasMouse_(player % 2 == 0) {}

    Lockstep::PlayerInput Next() {
        if (hasMouse_) {
            if (Chance(60)) yaw_ += 3 * Any();
            if (Chance(6)) Go(45 * static_cast<float>(random_() % 8));
        } else {
            if (Chance(10)) turn_ = Chance(50) ? 0 : 3 * Any();
            yaw_ += turn_;
            if (Chance(70)) Go(17 * Any());
        }
        yaw_ = std::fmod(yaw_ + 360, 360.0f);
        input_.CameraYaw = Lockstep::Fixed::FromFloat(yaw_);
        const bool isChange = Chance(8);
        input_.Jump = input_.Jump.IsDown() != isChange;

        stream_.Clear();
        Lockstep::FrameSerializer serializer(stream_);
        Simulation::Input::Write(serializer, input_);
        Lockstep::PlayerInput input;
        input.Flags = isChange ? Lockstep::InputFlags::Press : Lockstep::InputFlags::Repeatable;
        input.Size = static_cast<std::uint8_t>(stream_.Written().size());
        std::ranges::copy(stream_.Written(), input.Data.begin());
        return input;
    }

private:
    bool Chance(unsigned percent) { return random_() % 100 < percent; }
    // From -1 to 1.
    float Any() { return static_cast<float>(random_() % 20'001) / 10'000 - 1; }
    void Go(float degrees) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        input_.Direction = {Lockstep::Fixed::FromFloat(std::sin(angle)),
                            Lockstep::Fixed::FromFloat(std::cos(angle))};
    }

    std::mt19937 random_;
    const bool hasMouse_;
    float yaw_ = 0;
    float turn_ = 0;  // of the stick, in degrees a tick
    Simulation::Input input_;
    Lockstep::BitStream stream_;
};

}  // namespace Varnis::Rooms::Testing
