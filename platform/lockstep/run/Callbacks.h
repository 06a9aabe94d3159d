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

    // `TInput` needs a static Serialize(TInput*, FrameSerializer&).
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
    // The answer; IsSet tells whether there is one.
    PlayerInput Input;
    bool IsSet = false;
};

// Tells the view what happens to runs. What a listener throws is logged.
struct RunCallbacks {
    // A run has begun; its frame is ready.
    Varnis::Event<Game&> GameStarted;
    // A run ends by itself, for the reason in the argument. It may never have started.
    Varnis::Event<std::string_view> Closed;
    // A started run has ended. Its game and frames are destroyed soon after.
    Varnis::Event<Game&> GameDestroyed;
    Varnis::Event<InputPoll&> PollInput;
    // Raised after each verified tick, and before its events.
    Varnis::Event<const Game&> TickVerified;
};

}  // namespace Lockstep
