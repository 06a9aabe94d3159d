#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "framework/core/log/Logger.h"
#include "framework/core/types/ITextual.h"
#include "framework/net/sockets/INetSession.h"

namespace Varnis::Net::Sockets {

// The base of NetSession and NetSessionAsync. A connection keeps its session alive, so make sessions by
// MakeRef, and close each one that was opened.
//
// A session holds no lock while it calls its listener. So a listener may take locks of its own, and call the
// session under them. A connection reports nothing before the end of the previous one was reported.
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
    // The parameters of Open.
    struct Peer {
        std::string URL;
        Ref<Protocol::INetPackageCodec> Codec;
        Ref<INetSessionListener> Listener;
    };

    explicit BaseNetSession(std::string_view name);

    void SetPeer(const Peer& peer);

    // ---- Reports. The first two pass on what a listener throws; the others catch it.

    void onOpen(const Peer& peer);
    void onSent(const Peer& peer, const Ref<Object>& data);
    void onReceive(const Peer& peer, const Ref<Object>& data);
    void onClose(const Peer& peer);
    // The log gets `failure`, the listener gets `report`.
    void onError(const Peer& peer, const std::exception_ptr& failure, const std::exception_ptr& report);

    // Describes a failure and where it happened, in one text. `lineBreak` stands before each part.
    static std::string Summary(std::string_view lineBreak, std::string_view where, const Peer& peer,
                               const std::exception_ptr& failure);

    const Ref<Log::Logger> log;

private:
    mutable std::mutex peerLock_;
    std::string mURL;
    Ref<Protocol::INetPackageCodec> mCodec;
};

}  // namespace Varnis::Net::Sockets
