#pragma once

#include <map>
#include <memory>

#include "base/events/Event.h"
#include "platform/lockstep/events/EventBase.h"
#include "platform/lockstep/frame/Log.h"

namespace Lockstep {

// What the view can hear from the rules: an event for each class of EventBase. What a listener throws is
// logged.
//
//     events.Of<JumpEvent>().Add([](JumpEvent& jump) { std::cout << jump.PlayerRef; });
//
// Of gives the events of verified ticks, the same ones on each client. AtOnce gives an event as soon as its
// tick is predicted, and only once. Some predicted events never happen in a verified tick. Synced events are
// not predicted: AtOnce, too, gives them with the verified tick.
class ViewEvents {
public:
    explicit ViewEvents(const LogSink& log) : log_(log) {}

    // The listener's argument is valid only during the call.
    template <class TEvent>
    Varnis::Event<TEvent&>& Of() {
        return Find<TEvent>(channels_);
    }
    template <class TEvent>
    Varnis::Event<TEvent&>& AtOnce() {
        return Find<TEvent>(quickChannels_);
    }

    void Deliver(EventBase& event) const { Deliver(channels_, event); }
    void DeliverAtOnce(EventBase& event) const { Deliver(quickChannels_, event); }

private:
    struct Channel {
        virtual ~Channel() = default;
        virtual void Deliver(EventBase& event, const LogSink& log) const = 0;
    };
    template <class TEvent>
    struct ChannelOf final : Channel {
        void Deliver(EventBase& event, const LogSink& log) const override {
            Event.CallEach(LogListenerErrors{log}, static_cast<TEvent&>(event));
        }
        Varnis::Event<TEvent&> Event;
    };

    using Channels = std::map<int, std::unique_ptr<Channel>>;  // by the ID of the class

    template <class TEvent>
    static Varnis::Event<TEvent&>& Find(Channels& channels) {
        std::unique_ptr<Channel>& channel = channels[TEvent::ID];
        if (!channel) channel = std::make_unique<ChannelOf<TEvent>>();
        return static_cast<ChannelOf<TEvent>&>(*channel).Event;
    }
    void Deliver(const Channels& channels, EventBase& event) const {
        const auto channel = channels.find(event.Id);
        if (channel != channels.end()) channel->second->Deliver(event, log_);
    }

    const LogSink& log_;
    Channels channels_;
    Channels quickChannels_;
};

}  // namespace Lockstep
