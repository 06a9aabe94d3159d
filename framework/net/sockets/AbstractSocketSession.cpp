#include "framework/net/sockets/AbstractSocketSession.h"

#include <pthread.h>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/threading/ThreadPool.h"

namespace Varnis::Net {

struct AbstractSocketSession::Connection : Sockets::ThreadedConnection {
    Connection(const TcpClient::Settings& settings, std::vector<IPEndPoint> endPoints)
        : ThreadedConnection(settings), EndPoints(std::move(endPoints)) {}

    const std::vector<IPEndPoint> EndPoints;
};

AbstractSocketSession::AbstractSocketSession() : log(Log::LoggerFactory::GetLogger("SocketSession")) {}

// ---- Connecting

bool AbstractSocketSession::Connect(const std::string& host, std::int32_t port) {
    const ConnectionRef connection = Reserve(host, port);
    return connection != nullptr && Connect(connection);
}

bool AbstractSocketSession::ConnectAsync(const std::string& host, std::int32_t port) {
    const ConnectionRef connection = Reserve(host, port);
    if (connection == nullptr) return false;
    ThreadPool::Post([self = shared_from_this(), connection] { self->Connect(connection); });
    return true;
}

AbstractSocketSession::ConnectionRef AbstractSocketSession::Reserve(const std::string& host,
                                                                    std::int32_t port) {
    ConnectionRef connection;
    Guard([&] {
        const TcpClient::Settings settings{
            .TimeoutMS = TimeoutMS, .NoDelay = NoDelay, .BufferSize = BufferSize};
        auto made = std::make_shared<Connection>(settings, IPUtil::GetIPEndPoints(host, port));
        if (held_.TryHold(made)) {
            connection = std::move(made);
        } else {
            log->Error("the socket already connected!");
        }
    });
    return connection;
}

bool AbstractSocketSession::Connect(const ConnectionRef& connection) {
    bool isConnected = false;
    Guard([&] {
        connection->Client.Connect(connection->EndPoints);
        // Read now, since a listener may close the connection.
        isConnected = connection->Client.IsConnected();
        // The threads hold the session, since its owner may release it before they end.
        const auto self = shared_from_this();
        Connection& held = *connection;
        held_.Start(connection, {
                                    .Open = [self] { self->Guard([&] { self->OnConnected(*self); }); },
                                    .Read = [self, &held] { self->Read(held); },
                                    .Write = [self, &held] { self->Write(held); },
                                    .Closed = [self] { self->Guard([&] { self->OnClosed(*self); }); },
                                });
    });
    return isConnected;
}

bool AbstractSocketSession::Close() {
    return held_.Close([&](const Ref<Object>& message) { Guard([&] { OnSent(*this, message); }); });
}

void AbstractSocketSession::Dispose() {
    Close();
    OnClosed.Clear();
    OnConnected.Clear();
    OnReceived.Clear();
    OnSent.Clear();
    OnError.Clear();
    ClearAttributes();
}

void AbstractSocketSession::Send(const Ref<Object>& message) {
    const auto connection = held_.Get();
    if (connection != nullptr && connection->Client.IsConnected()) connection->Enqueue(message);
}

// ---- The threads

void AbstractSocketSession::Write(Connection& connection) {
    pthread_setname_np(pthread_self(), "SessionWrite");
    std::vector<Ref<Object>> sending;
    while (connection.Take(sending, 1)) {
        std::int32_t sendBytes = 0;
        try {
            if (doEncode(connection.Client, sending.front(), sendBytes)) ++mSendPacks;
            mSendBytes += sendBytes;
        } catch (...) {
            ReportError(std::current_exception());
            connection.Close();
        }
        Guard([&] { OnSent(*this, sending.front()); });
        sending.clear();
    }
}

void AbstractSocketSession::Read(Connection& connection) {
    pthread_setname_np(pthread_self(), "SessionRead");
    try {
        while (connection.Client.IsConnected()) {
            Ref<Object> message;
            std::int32_t readBytes = 0;
            const bool isMessage = doDecode(connection.Client, message, readBytes);
            mRecvBytes += readBytes;
            if (!isMessage) continue;
            ++mRecvPacks;
            Guard([&] { OnReceived(*this, message); });
        }
    } catch (...) {
        ReportError(std::current_exception());
    }
}

bool AbstractSocketSession::doEncode(IO::Stream&, const Ref<Object>&, std::int32_t& sendBytes) {
    sendBytes = 0;
    return false;
}

template <class Action>
void AbstractSocketSession::Guard(Action&& action) {
    try {
        action();
    } catch (...) {
        ReportError(std::current_exception());
    }
}

void AbstractSocketSession::ReportError(const std::exception_ptr& failure) {
    const std::string text = ExceptionExt::ErrorOf(failure).what();
    log->Error(text, failure);
    try {
        OnError(*this, failure);
    } catch (...) {
        log->Error(text, std::current_exception());
    }
}

}  // namespace Varnis::Net
