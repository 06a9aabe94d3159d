/*
 * Registers push handlers by route and runs their callbacks. A handler that also wants derived
 * types is entered in the list of each of their routes, so a lookup needs just the route of the
 * push. Removal works out the same routes again. The lists are changed and copied under one lock,
 * while callbacks run outside it.
 */
#include "framework/net/wire/PushHandlers.h"

#include "framework/io/SubTypes.h"

namespace Varnis::WireClient {

// Members are initialised in the order of their declaration: listening_ moves `listening` away, so
// it must stay declared after those that read it.
PushHandler::PushHandler(std::weak_ptr<PushHandlers> owner, Listening listening)
    : owner_(std::move(owner)),
      route_(listening.Route),
      isRecursion_(listening.IsRecursion),
      isBinary_(listening.BinaryCallback != nullptr),
      listening_(std::make_shared<const Listening>(std::move(listening))) {}

void PushHandler::Dispose() {
    isClear_ = true;
    listening_ = nullptr;
}

void PushHandler::Clear() {
    Dispose();
    if (const auto owner = owner_.lock()) owner->Remove(*this);
}

void PushHandler::Invoke(const Ref<Object>& push) {
    if (const auto listening = Take()) listening->Callback(push);
}

void PushHandler::InvokeBin(const IO::BinaryMessage& push) {
    if (const auto listening = Take()) listening->BinaryCallback(push);
}

// Ends a one-time handler before its callback runs, so a push that arrives during the callback is
// not heard again. The returned pointer keeps the callback alive although listening_ is null by
// then.
std::shared_ptr<const PushHandler::Listening> PushHandler::Take() {
    std::shared_ptr<const Listening> listening = listening_;
    if (listening != nullptr && listening->IsOnce) Dispose();
    return listening;
}

Ref<PushHandler> PushHandlers::Listen(PushHandler::Listening listening) {
    // Worked out before anything is stored, so an unknown route throws without leaving a partly
    // registered handler. If route 5 has the derived routes 7 and 9, the handler goes into three
    // lists.
    const std::vector<std::int32_t> routes = RoutesOf(listening.Route, listening.IsRecursion);
    auto handler = MakeRef<PushHandler>(weak_from_this(), std::move(listening));
    const std::scoped_lock lock(lock_);
    for (const std::int32_t route : routes) {
        List handlers = handlers_.Get(route);
        handlers.push_back(handler);
        handlers_.Put(route, std::move(handlers));
    }
    return handler;
}

void PushHandlers::Remove(const PushHandler& handler) {
    // Finds the lists again through the codec, which must still give the same derived types as in
    // Listen.
    const std::vector<std::int32_t> routes = RoutesOf(handler.Route(), handler.IsRecursion());
    const std::scoped_lock lock(lock_);
    for (const std::int32_t route : routes) {
        List handlers = handlers_.Get(route);
        std::erase_if(handlers, [&](const Ref<PushHandler>& held) { return held.Get() == &handler; });
        handlers_.Put(route, std::move(handlers));
    }
}

void PushHandlers::Clear() {
    // They die when the lock is free again: what their callbacks hold may come back here.
    HashMap<std::int32_t, List> dropped;
    const std::scoped_lock lock(lock_);
    std::swap(dropped, handlers_);
}

// Returns a copy, which the caller can walk while handlers come and go. A handler cleared
// meanwhile is still in it, but invoking it does nothing.
PushHandlers::List PushHandlers::HandlersOf(std::int32_t route) const {
    const std::scoped_lock lock(lock_);
    return handlers_.Get(route);
}

std::vector<std::int32_t> PushHandlers::RoutesOf(std::int32_t route, bool isRecursion) const {
    std::vector<std::int32_t> routes{route};
    // Without derived types the codec is not asked, so a route unknown to it is accepted here.
    if (!isRecursion) return routes;
    const IO::TypeCodec* const codec = codec_->GetCodec(route);
    if (codec == nullptr) throw KeyNotFoundException();
    std::vector<Ref<const IO::TypeCodec>> derived;
    IO::IOUtil::GetAllSubTypes(*codec_, codec->MessageType, derived);
    for (const Ref<const IO::TypeCodec>& type : derived) routes.push_back(type->MessageID);
    return routes;
}

}  // namespace Varnis::WireClient
