#pragma once

#include <map>
#include <memory>

#include "framework/events/Event.h"
#include "platform/lockstep/events/EventBase.h"
#include "platform/lockstep/frame/Log.h"

namespace Lockstep {

// What the view can hear from the rules: an event for each class of EventBase. What a listener throws is
// logged.
//
//     events.Of<JumpEvent>().Add([](JumpEvent& jump) { std::cout << jump.PlayerRef; });
class ViewEvents {
public:
    explicit ViewEvents(const LogSink& log) : log_(log) {}

    // Its argument is good for the length of the call.
    template <class TEvent>
    Varnis::Event<TEvent&>& Of() {
        std::unique_ptr<Channel>& channel = channels_[TEvent::ID];
        if (!channel) channel = std::make_unique<ChannelOf<TEvent>>();
        return static_cast<ChannelOf<TEvent>&>(*channel).Event;
    }

    void Deliver(EventBase& event) const {
        const auto channel = channels_.find(event.Id);
        if (channel != channels_.end()) channel->second->Deliver(event, log_);
    }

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

    const LogSink& log_;
    std::map<int, std::unique_ptr<Channel>> channels_;  // by the ID of the class
};

}  // namespace Lockstep
