/*
 * Passes each thing that happens on a connection first to the connection's listener and then to
 * the session's own event. Every report takes the Peer of the connection it concerns instead of
 * the stored URL and codec, so a late report still reaches the listener that was given for that
 * connection. Failures in the reports of closing and receiving end in onError, which logs and lets
 * nothing from the listener out.
 */
#include "framework/net/sockets/BaseNetSession.h"

#include <cstdint>
#include <functional>
#include <typeinfo>

#include "framework/core/base/Symbols.h"
#include "framework/core/log/LoggerFactory.h"

namespace Varnis::Net::Sockets {

BaseNetSession::BaseNetSession(std::string_view name) : log(Log::LoggerFactory::GetLogger(name)) {}

void BaseNetSession::SetPeer(const Peer& peer) {
    const std::scoped_lock lock(peerLock_);
    // Both are replaced under one lock, but URL() and Codec() lock separately, so two calls around
    // an Open may give values of different connections.
    mURL = peer.URL;
    mCodec = peer.Codec;
}

std::string BaseNetSession::URL() const {
    const std::scoped_lock lock(peerLock_);
    return mURL;
}

Ref<Protocol::INetPackageCodec> BaseNetSession::Codec() const {
    const std::scoped_lock lock(peerLock_);
    return mCodec;
}

std::string BaseNetSession::ToString() const {
    // The hash of the address tells apart sessions with the same URL. URL() locks peerLock_, which
    // is not recursive, so don't call this while holding it.
    const auto hash = static_cast<std::uint32_t>(std::hash<const void*>()(this));
    return "Session[" + URL() + "](" + std::to_string(hash) + ")";
}

void BaseNetSession::onOpen(const Peer& peer) {
    peer.Listener->sessionOpened(*this);
    OnSessionOpened(*this);
}

void BaseNetSession::onSent(const Peer& peer, const Ref<Object>& data) {
    peer.Listener->messageSent(*this, data);
    OnMessageSent(*this, data);
}

void BaseNetSession::onClose(const Peer& peer) {
    try {
        peer.Listener->sessionClosed(*this);
        // Not raised if the listener throws.
        OnSessionClosed(*this);
    } catch (...) {
        onError(peer, std::current_exception(), std::current_exception());
    }
}

void BaseNetSession::onReceive(const Peer& peer, const Ref<Object>& data) {
    try {
        peer.Listener->messageReceived(*this, data);
        OnMessageReceived(*this, data);
    } catch (...) {
        onError(peer, std::current_exception(), std::current_exception());
    }
}

void BaseNetSession::onError(const Peer& peer, const std::exception_ptr& failure,
                             const std::exception_ptr& report) {
    const std::string text = ExceptionExt::ErrorOf(failure).what();
    log->Error(text, failure);
    try {
        peer.Listener->onError(*this, report);
        OnError(*this, report);
    } catch (...) {
        // A throw from the error handlers is logged under the text of the first failure and goes
        // no further, since reporting it again could loop.
        log->Error(text, std::current_exception());
    }
}

std::string BaseNetSession::Summary(std::string_view lineBreak, std::string_view where, const Peer& peer,
                                    const std::exception_ptr& failure) {
    const std::exception& error = ExceptionExt::ErrorOf(failure);
    const std::exception* const inner = ExceptionExt::InnerOf(error);
    const auto* const known = dynamic_cast<const Exception*>(&error);
    const auto part = [&](std::string_view name, const std::string& text) {
        return std::string(lineBreak) + "[" + std::string(name) + ":]" + text;
    };
    return part(where, peer.URL) +
           part("InnerException", inner != nullptr ? ExceptionExt::ToFullMessage(*inner) : "") +
           part("Exception", error.what()) + part("Source", FullNameOf(typeid(error))) +
           part("StackTrace", known != nullptr ? known->StackTrace() : "");
}

}  // namespace Varnis::Net::Sockets
