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
        const std::scoped_lock lock(lock_);
        if (connection_ != nullptr) {
            log->Error("the socket already connected!");
        } else {
            connection = connection_ = std::move(made);
        }
    });
    return connection;
}

bool AbstractSocketSession::Connect(const ConnectionRef& connection) {
    Guard([&] {
        connection->Client.Connect(connection->EndPoints);
        // The threads keep the session, which somebody may let go of before they end.
        const auto self = shared_from_this();
        Connection& held = *connection;
        const std::scoped_lock lock(lock_);
        if (connection_ != connection) TcpClient::ThrowIf(asio::error::operation_aborted);
        connection->Start(previous_, {
                                         .Open = [self] { self->Guard([&] { self->OnConnected(*self); }); },
                                         .Read = [self, &held] { self->Read(held); },
                                         .Write = [self, &held] { self->Write(held); },
                                         .Closed = [self] { self->Guard([&] { self->OnClosed(*self); }); },
                                     });
    });
    return connection->Client.IsConnected();
}

bool AbstractSocketSession::Close() {
    ConnectionRef connection;
    {
        const std::scoped_lock lock(lock_);
        if (connection_ == nullptr) return false;
        connection = std::exchange(connection_, nullptr);
        previous_ = connection;
    }
    connection->CloseAndWait([&](const Ref<Object>& message) { Guard([&] { OnSent(*this, message); }); });
    return true;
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
    const ConnectionRef connection = Held();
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

// ---- Questions

AbstractSocketSession::ConnectionRef AbstractSocketSession::Held() const {
    const std::scoped_lock lock(lock_);
    return connection_;
}

bool AbstractSocketSession::IsConnected() const {
    const ConnectionRef connection = Held();
    return connection != nullptr && connection->Client.IsConnected();
}

std::shared_ptr<const TcpClient> AbstractSocketSession::Client() const {
    const ConnectionRef connection = Held();
    return connection != nullptr ? std::shared_ptr<const TcpClient>(connection, &connection->Client)
                                 : nullptr;
}

}  // namespace Varnis::Net
