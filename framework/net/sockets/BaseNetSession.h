#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "framework/core/log/Logger.h"
#include "framework/core/types/ITextual.h"
#include "framework/net/sockets/INetSession.h"

namespace Varnis::Net::Sockets {

// What both kinds of sessions share. Their connections keep them alive, so they are made by MakeRef, and
// closed by whoever has opened them.
//
// A session and its listener speak without a lock: whoever is called may take locks of his own, and call the
// session under them. Nothing of a connection is reported before the end of the one before it.
class BaseNetSession : public INetSession,
                       public ITextual,
                       public std::enable_shared_from_this<BaseNetSession> {
public:
    std::string URL() const override;
    // The codec that was given to the last Open.
    Ref<Protocol::INetPackageCodec> Codec() const;

    void Dispose() override { Close(); }

    std::string ToString() const override;

protected:
    // What Open was given.
    struct Peer {
        std::string URL;
        Ref<Protocol::INetPackageCodec> Codec;
        Ref<INetSessionListener> Listener;
    };

    explicit BaseNetSession(std::string_view name);

    void SetPeer(const Peer& peer);

    // ---- Reports. What a listener throws reaches the caller of the first two; the others let no error out.

    void onOpen(const Peer& peer);
    void onSent(const Peer& peer, const Ref<Object>& data);
    void onReceive(const Peer& peer, const Ref<Object>& data);
    void onClose(const Peer& peer);
    // The log gets the failure itself, the listener what the session makes of it.
    void onError(const Peer& peer, const std::exception_ptr& failure, const std::exception_ptr& report);

    // A failure and all that is known of it, in one text. `lineBreak` stands in front of its parts.
    static std::string Summary(std::string_view lineBreak, std::string_view where, const Peer& peer,
                               const std::exception_ptr& failure);

    const Ref<Log::Logger> log;

private:
    mutable std::mutex peerLock_;
    std::string mURL;
    Ref<Protocol::INetPackageCodec> mCodec;
};

}  // namespace Varnis::Net::Sockets
