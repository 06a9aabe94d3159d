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

// One who hears messages that a server sends by itself, in the updates of a connector. May outlive it. The
// two kinds of them stand at the end of this file.
template <class Signature, class BinarySignature>
class MessageHandler {
public:
    using Callback = std::function<Signature>;
    using BinaryCallback = std::function<BinarySignature>;

    // One of the two callbacks is there.
    struct Listening {
        std::vector<std::int32_t> Routes;
        // Only the first message.
        bool IsOnce = false;
        Callback Call;
        BinaryCallback CallBinary;
    };

    MessageHandler(std::weak_ptr<MessageHandlers<MessageHandler>> owner, Listening listening)
        : owner_(std::move(owner)),
          isBinary_(listening.CallBinary != nullptr),
          listening_(std::make_shared<const Listening>(std::move(listening))) {}

    bool IsBinary() const noexcept { return isBinary_; }

    // True when it hears nothing any more.
    bool IsClear() const noexcept { return isClear_; }
    // Hears nothing any more, not even what has arrived already. Keeps its place, so the connector does not
    // take its messages for unheard.
    void Dispose() {
        isClear_ = true;
        listening_ = nullptr;
    }
    // The same, and gives up its place.
    void Clear() {
        Dispose();
        if (const auto owner = owner_.lock()) owner->Remove(*this);
    }

    // What the callback answers; false, if it answers at all, when this one hears nothing any more.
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
    // Shared with a call that is running and may end this handler.
    std::shared_ptr<const Listening> listening_;
};

// Who listens for which route. Any thread.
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
        // They die when the lock is free again: what their callbacks hold may come back here.
        HashMap<std::int32_t, List> dropped;
        const std::scoped_lock lock(lock_);
        std::swap(dropped, handlers_);
    }

    // In the order in which they came.
    List HandlersOf(std::int32_t route) const {
        const std::scoped_lock lock(lock_);
        return handlers_.Get(route);
    }

private:
    mutable std::mutex lock_;
    HashMap<std::int32_t, List> handlers_;
};

using PushHandler = MessageHandler<void(const Ref<Object>& push), void(const IO::BinaryMessage& push)>;

// Sends the answer to a server's request; at any later time, too. Once. Main thread.
using RpcReply = std::function<void(const Ref<Object>& response)>;
using RpcBinaryReply = std::function<void(const IO::BinaryMessage& response)>;

// Answers true when it takes the request; whoever comes later is not asked then.
using RpcRequestHandler = MessageHandler<bool(const Ref<Object>& request, const RpcReply& reply),
                                         bool(const IO::BinaryMessage& request, const RpcBinaryReply& reply)>;

}  // namespace Varnis::WireClient
