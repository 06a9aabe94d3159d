/*
 * Keeps the handlers for server requests in one list, whatever the route, and runs their
 * callbacks. A handler holds either an object or a binary callback, and gives it up when it is
 * disposed. The list is guarded by a lock that is not held while a callback runs, so a callback
 * may add or remove handlers.
 */
#include "framework/net/wire/RpcRequestHandlers.h"

#include <utility>

namespace Varnis::WireClient {

RpcRequestHandler::RpcRequestHandler(std::weak_ptr<RpcRequestHandlers> owner, Callback callback,
                                     BinaryCallback callback_bin)
    : owner_(std::move(owner)), isBinary_(callback_bin != nullptr) {
    // If both callbacks are given, the binary one is kept and the other dropped.
    if (isBinary_) {
        callbackBin_ = std::make_shared<const BinaryCallback>(std::move(callback_bin));
    } else {
        callback_ = std::make_shared<const Callback>(std::move(callback));
    }
}

void RpcRequestHandler::Dispose() {
    isClear_ = true;
    callback_ = nullptr;
    callbackBin_ = nullptr;
}

void RpcRequestHandler::Clear() {
    Dispose();
    if (const auto owner = owner_.lock()) owner->Remove(*this);
}

bool RpcRequestHandler::Invoke(const Ref<Object>& request, const RpcReply& reply) const {
    // This copy keeps the function alive if it disposes its own handler while it runs.
    const auto callback = callback_;
    // False for a disposed or binary handler too, so the request counts as not taken.
    return callback != nullptr && (*callback)(request, reply);
}

bool RpcRequestHandler::InvokeBin(const IO::BinaryMessage& request, const RpcBinaryReply& reply) const {
    const auto callback = callbackBin_;
    return callback != nullptr && (*callback)(request, reply);
}

Ref<RpcRequestHandler> RpcRequestHandlers::Add(RpcRequestHandler::Callback callback,
                                               RpcRequestHandler::BinaryCallback callback_bin) {
    // The handler gets only a weak reference, so it does not keep the list alive. The list itself
    // must be owned by a shared_ptr; otherwise that reference is empty and the handler's Clear
    // cannot remove it.
    auto handler = MakeRef<RpcRequestHandler>(weak_from_this(), std::move(callback), std::move(callback_bin));
    const std::scoped_lock lock(lock_);
    handlers_.push_back(handler);
    return handler;
}

void RpcRequestHandlers::Remove(const RpcRequestHandler& handler) {
    const std::scoped_lock lock(lock_);
    // Compares addresses, so another handler with an equal callback stays.
    std::erase_if(handlers_, [&](const Ref<RpcRequestHandler>& held) { return held.Get() == &handler; });
}

void RpcRequestHandlers::Clear() {
    // They die when the lock is free again: what their callbacks hold may come back here.
    List dropped;
    const std::scoped_lock lock(lock_);
    dropped.swap(handlers_);
}

// A copy in the order of adding, so the caller can ask each handler without holding the lock.
RpcRequestHandlers::List RpcRequestHandlers::All() const {
    const std::scoped_lock lock(lock_);
    return handlers_;
}

}  // namespace Varnis::WireClient
