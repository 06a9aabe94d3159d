#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/BinaryMessage.h"

namespace Varnis::WireClient {

template <class Handler>
class MessageHandlers;

// Hears messages that a server sends by itself, within the updates of a connector. May outlive the connector.
// PushHandler and RpcRequestHandler, below, are its two kinds.
template <class Signature, class BinarySignature>
class MessageHandler {
public:
    using Callback = std::function<Signature>;
    using BinaryCallback = std::function<BinarySignature>;

    // One of the two callbacks is set.
    struct Listening {
        std::vector<std::int32_t> Routes;
        // True hears only the first message.
        bool IsOnce = false;
        Callback Call;
        BinaryCallback CallBinary;
    };

    MessageHandler(std::weak_ptr<MessageHandlers<MessageHandler>> owner, Listening listening)
        : owner_(std::move(owner)),
          isBinary_(listening.CallBinary != nullptr),
          listening_(std::make_shared<const Listening>(std::move(listening))) {}

    bool IsBinary() const noexcept { return isBinary_; }

    // True once the handler is disposed.
    bool IsClear() const noexcept { return isClear_; }
    // Stops the handler, which then does not even hear messages that have arrived already. It stays
    // registered, so its messages do not count as unheard.
    void Dispose() {
        isClear_ = true;
        listening_ = nullptr;
    }
    // Stops the handler and removes it from the connector.
    void Clear() {
        Dispose();
        if (const auto owner = owner_.lock()) owner->Remove(*this);
    }

    // Calls the callback and returns its result. If the handler is disposed, the result is false, or nothing
    // for a push.
    template <class... Arguments>
    auto Invoke(const Arguments&... arguments) {
        return Take(&Listening::Call, arguments...);
    }
    template <class... Arguments>
    auto InvokeBin(const Arguments&... arguments) {
        return Take(&Listening::CallBinary, arguments...);
    }

private:
    template <class Function, class... Arguments>
    typename Function::result_type Take(Function Listening::*call, const Arguments&... arguments) {
        const std::shared_ptr<const Listening> listening = listening_;
        if (listening == nullptr) return typename Function::result_type();
        if (listening->IsOnce) Dispose();
        return ((*listening).*call)(arguments...);
    }

    const std::weak_ptr<MessageHandlers<MessageHandler>> owner_;
    const bool isBinary_;
    std::atomic<bool> isClear_{false};
    // Shared with a running call, which may dispose this handler.
    std::shared_ptr<const Listening> listening_;
};

// The handlers for each route. Any thread may use it.
template <class Handler>
class MessageHandlers : public std::enable_shared_from_this<MessageHandlers<Handler>> {
public:
    using List = std::vector<Ref<Handler>>;

    Ref<Handler> Add(typename Handler::Listening listening) {
        const std::vector<std::int32_t> routes = listening.Routes;
        auto handler = MakeRef<Handler>(this->weak_from_this(), std::move(listening));
        const std::scoped_lock lock(lock_);
        for (const std::int32_t route : routes) {
            List handlers = handlers_.Get(route);
            handlers.push_back(handler);
            handlers_.Put(route, std::move(handlers));
        }
        return handler;
    }

    void Remove(const Handler& handler) {
        const std::scoped_lock lock(lock_);
        for (auto&& [route, handlers] : handlers_)
            std::erase_if(handlers, [&](const Ref<Handler>& held) { return held.Get() == &handler; });
    }

    void Clear() {
        // Declared first, so that the handlers are destroyed after the lock is released: what their callbacks
        // hold may call this class.
        HashMap<std::int32_t, List> dropped;
        const std::scoped_lock lock(lock_);
        std::swap(dropped, handlers_);
    }

    // In the order in which the handlers were added.
    List HandlersOf(std::int32_t route) const {
        const std::scoped_lock lock(lock_);
        return handlers_.Get(route);
    }

private:
    mutable std::mutex lock_;
    HashMap<std::int32_t, List> handlers_;
};

using PushHandler = MessageHandler<void(const Ref<Object>& push), void(const IO::BinaryMessage& push)>;

// Sends the response to a request of the server, at once or later. Call it only once, on the main thread.
using RpcReply = std::function<void(const Ref<Object>& response)>;
using RpcBinaryReply = std::function<void(const IO::BinaryMessage& response)>;

// Returns true if it takes the request; later handlers are not asked then.
using RpcRequestHandler = MessageHandler<bool(const Ref<Object>& request, const RpcReply& reply),
                                         bool(const IO::BinaryMessage& request, const RpcBinaryReply& reply)>;

}  // namespace Varnis::WireClient
