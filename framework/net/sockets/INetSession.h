#pragma once

#include <cstdint>
#include <exception>
#include <optional>
#include <string>

#include "base/events/SharedEvent.h"
#include "framework/io/messages/INetPackageCodec.h"
#include "framework/net/IPUtil.h"
#include "framework/net/sockets/AbstractSession.h"

namespace Varnis::Net {

class INetSession;

// Hears what happens to a session. Each class of sessions tells on which threads. A listener may call the
// session, also to close or to open it.
class INetSessionListener {
public:
    virtual ~INetSessionListener() = default;

    virtual void sessionOpened(INetSession& session) = 0;
    virtual void sessionClosed(INetSession& session) = 0;
    virtual void messageReceived(INetSession& session, const Ref<Object>& data) = 0;
    virtual void messageSent(INetSession& session, const Ref<Object>& data) = 0;
    virtual void onError(INetSession& session, const std::exception_ptr& err) = 0;
};

// Carries messages over a connection, both ways. Any thread may call it.
class INetSession : public AbstractSession {
public:
    // The URL that was given to the last Open.
    virtual std::string URL() const = 0;
    // Empty if there is no connection.
    virtual std::optional<IPEndPoint> RemoteAddress() const = 0;

    // Connects to "host:port". False if that fails, which is also reported as an error. Also false if the
    // session was not closed since the last Open; then nothing changes.
    virtual bool Open(const std::string& url, Ref<Protocol::INetPackageCodec> codec,
                      Ref<INetSessionListener> listener) = 0;
    // False if there is nothing to close. A closed session may be opened again.
    virtual bool Close() = 0;
    virtual void Dispose() = 0;

    // Messages arrive in the order in which they were sent. Without a connection they are dropped.
    virtual void Send(const Ref<Object>& data) = 0;

    // Each event is raised after the listener was called.
    SharedEvent<INetSession&> OnSessionOpened;
    SharedEvent<INetSession&> OnSessionClosed;
    SharedEvent<INetSession&, const Ref<Object>&> OnMessageReceived;
    SharedEvent<INetSession&, const Ref<Object>&> OnMessageSent;
    SharedEvent<INetSession&, const std::exception_ptr&> OnError;
};

}  // namespace Varnis::Net
