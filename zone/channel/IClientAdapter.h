#pragma once

#include <functional>
#include <utility>

#include "framework/core/threading/Task.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/io/messages/Messages.schema.h"

namespace Varnis::Meta::Channel::Slave {

// The connection of a ChannelLayout. It calls its listeners on the thread that ticks the layout.
class IClientAdapter {
public:
    virtual ~IClientAdapter() = default;

    // Calls `action` for every T that the server sends without a request, and with `recursion_base_type` also
    // for types derived from T.
    virtual void Listen(const TypeInfo& type, std::function<void(const Ref<Object>&)> action,
                        bool recursion_base_type) = 0;
    template <class T, class Action>
    void Listen(Action action, bool recursion_base_type = true) {
        Listen(
            TypeOf<T>(),
            [action = std::move(action)](const Ref<Object>& message) { action(message.Cast<T>()); },
            recursion_base_type);
    }

    // Writes the message before it returns, since the caller uses it again.
    virtual void Send(const Ref<Protocol::Notify>& msg) = 0;

    // `callback` gets null if there is no such answer, whatever the reason.
    virtual void SendRequest(const Ref<Protocol::Request>& req,
                             std::function<void(const Ref<Protocol::Response>&)> callback) = 0;
    template <class RSP = Protocol::Response>
    Task<Ref<RSP>> SendRequestAsync(const Ref<Protocol::Request>& req) {
        const TaskCompletionSource<Ref<RSP>> source;
        SendRequest(req, [source](const Ref<Protocol::Response>& response) {
            source.TrySetResult(response.As<RSP>());
        });
        return source.GetTask();
    }
};

}  // namespace Varnis::Meta::Channel::Slave
