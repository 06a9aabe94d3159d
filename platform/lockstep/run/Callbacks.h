#pragma once

#include "platform/lockstep/events/Subscriptions.h"
#include "platform/lockstep/run/Transport.h"
#include "platform/lockstep/stream/FrameSerializer.h"

namespace Lockstep {

class Game;

// A run has begun; its frame is ready.
struct CallbackGameStarted {
    static constexpr int ID = 0;
    Lockstep::Game& Game;
};

// A run has ended. Its game and frames go as soon as the caller is done.
struct CallbackGameDestroyed {
    static constexpr int ID = 1;
    Lockstep::Game& Game;
};

// Asks for the input of one of this client's players. Without an answer, the last input holds.
struct CallbackPollInput {
    static constexpr int ID = 2;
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

// Tells the view what happens to runs.
class CallbackSubscriptions {
public:
    explicit CallbackSubscriptions(const LogSink& log) : list_(log) {}

    template <class TCallback>
    void Subscribe(const void* listener, std::function<void(TCallback&)> handler) {
        list_.Add(TCallback::ID, listener, [handler = std::move(handler)](void* callback) {
            handler(*static_cast<TCallback*>(callback));
        });
    }
    void UnsubscribeListener(const void* listener) noexcept { list_.Remove(listener); }
    template <class TCallback>
    void Call(TCallback&& callback) {
        list_.Call(std::remove_cvref_t<TCallback>::ID, &callback);
    }

private:
    SubscriptionList list_;
};

}  // namespace Lockstep
