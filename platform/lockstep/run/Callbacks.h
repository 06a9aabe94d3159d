#pragma once

#include "base/events/Event.h"
#include "platform/lockstep/run/Transport.h"
#include "platform/lockstep/stream/FrameSerializer.h"

namespace Lockstep {

class Game;

// Asks for the input of one of this client's players. Without an answer, the last input holds.
struct InputPoll {
    Lockstep::Game& Game;
    const int Player;
    const int Tick;

    // `TInput` has the game's Serialize(TInput*, FrameSerializer&).
    template <class TInput>
    void Set(const TInput& input, InputFlags flags = InputFlags::None) {
        TInput copy = input;
        Stream.Clear();
        FrameSerializer serializer(Stream);
        TInput::Serialize(&copy, serializer);
        SetBytes(Stream.Written(), flags);
    }
    void SetBytes(std::span<const std::uint8_t> bytes, InputFlags flags);

    BitStream& Stream;
    // What was set.
    PlayerInput Input;
    bool IsSet = false;
};

// Tells the view what happens to runs. What a listener throws is logged.
struct RunCallbacks {
    // A run has begun; its frame is ready.
    Varnis::Event<Game&> GameStarted;
    // A run ends by itself, for that reason. It may never have begun.
    Varnis::Event<std::string_view> Closed;
    // A run has ended. Its game and frames go as soon as the caller is done.
    Varnis::Event<Game&> GameDestroyed;
    Varnis::Event<InputPoll&> PollInput;
    // After each tick, and before its events.
    Varnis::Event<const Game&> TickVerified;
};

}  // namespace Lockstep
