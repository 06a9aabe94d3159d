#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

#include "framework/core/threading/AtomicNumber.h"
#include "framework/io/messages/Messages.schema.h"
#include "framework/net/sockets/INetSession.h"

namespace Varnis::Net::Client {

using Protocol::IMessage;

// Sends requests over a session, and finds the response to each. A request gets a number, which its response
// carries:
//
//     const auto client = MakeRef<NetClient>(MakeRef<Sockets::NetSession>(), codec);
//     client->Connect("127.0.0.1:4000");
//     client->SendRequest(question, [](NetClient::Request& request) { Show(request.ResponseMessage()); },
//                         [](NetClient::Request&) { Show("nobody answers"); }, 3000);
//
// The session's OnMessageReceived is raised for every message, responses included.
//
// Responses are handled on the thread on which the session receives, time-outs on a thread of the ThreadPool.
// A request ends with one of the two. If the connection ends or the client is disposed before, no handler is
// called. Handlers may call the client, also to dispose it.
//
// Dispose a client that was connected: until then, client and session keep each other alive.
class NetClient : public INetSessionListener, public std::enable_shared_from_this<NetClient> {
public:
    // A request that waits for its response, or has ended.
    class Request {
    public:
        // Either handler may be empty. What it throws is logged.
        using OnResponseHandler = std::function<void(Request& request)>;
        using OnRequestTimeoutHandler = std::function<void(Request& request)>;

        // Gives the message a new number.
        Request(NetClient& client, Ref<IMessage> message, OnResponseHandler handler,
                OnRequestTimeoutHandler timeout, std::int32_t timeOutMS);
        virtual ~Request() = default;
        Request(const Request&) = delete;
        Request& operator=(const Request&) = delete;

        // Null if the client no longer exists.
        Ref<NetClient> Client() const { return client_.lock(); }

        const Ref<IMessage> RequestMessage;
        const std::int32_t MessageID;
        const std::int32_t TimeOutMS;
        // Times of CUtils::TickTimeMS.
        const std::int64_t SendTime;
        const std::int64_t EndTime;

        // Null until the response has arrived.
        Ref<IMessage> ResponseMessage() const;

    private:
        friend class NetClient;

        // One of these two is called, once.
        void onRecivedMessage(const Ref<IMessage>& msg);
        void onTimeout();
        void End(const std::function<void(Request& request)>& handler);

        const std::weak_ptr<NetClient> client_;
        mutable std::mutex lock_;
        Ref<IMessage> response_;
        OnResponseHandler mHandler;
        OnRequestTimeoutHandler mTimeout;
    };

    // A request that knows the types of its messages. TResponseMessage raises InvalidCastException if the
    // response has another type.
    template <class REQ, class RES>
    class TRequest : public Request {
    public:
        using Handler = std::function<void(TRequest& request)>;

        TRequest(NetClient& client, const Ref<REQ>& message, Handler handler, Handler timeout,
                 std::int32_t timeOutMS)
            : Request(client, message, Untyped(std::move(handler)), Untyped(std::move(timeout)), timeOutMS) {}

        Ref<REQ> TRequestMessage() const { return RequestMessage.template Cast<REQ>(); }
        Ref<RES> TResponseMessage() const { return ResponseMessage().template Cast<RES>(); }

    private:
        static OnResponseHandler Untyped(Handler handler) {
            if (!handler) return nullptr;
            return [handler = std::move(handler)](Request& request) {
                handler(static_cast<TRequest&>(request));
            };
        }
    };

    // From now on the session belongs to the client, which disposes it.
    NetClient(Ref<INetSession> session, Ref<Protocol::INetPackageCodec> codec);

    const Ref<INetSession> Session;
    const Ref<Protocol::INetPackageCodec> Codec;

    // Connects to "host:port", see INetSession::Open.
    bool Connect(const std::string& url);
    bool IsConnected() const { return Session->IsConnected(); }

    // Sends a message without giving it a new number.
    void Send(const Ref<IMessage>& message);
    // Answers the request of the other side that has the number `requestID`.
    void SendResponse(const Ref<IMessage>& message, std::int32_t requestID);

    // Sends a request, whose time begins now. Time-outs are checked once a second, so one may come up to a
    // second late. A request that the session cannot send times out, too.
    Ref<Request> SendRequest(const Ref<IMessage>& message, Request::OnResponseHandler handler,
                             Request::OnRequestTimeoutHandler timeout, std::int32_t timeOutMS);
    template <class REQ, class RES>
    Ref<TRequest<REQ, RES>> SendTRequest(const Ref<REQ>& message,
                                         typename TRequest<REQ, RES>::Handler handler,
                                         typename TRequest<REQ, RES>::Handler timeout,
                                         std::int32_t timeOutMS) {
        auto request =
            MakeRef<TRequest<REQ, RES>>(*this, message, std::move(handler), std::move(timeout), timeOutMS);
        Begin(request);
        return request;
    }

    // Forgets all requests and closes the session. Waits for a time-out handler that is running, unless that
    // handler is the caller.
    void Dispose();

    void sessionOpened(INetSession&) override {}
    void sessionClosed(INetSession& session) override;
    void messageReceived(INetSession& session, const Ref<Object>& data) override;
    void messageSent(INetSession&, const Ref<Object>&) override {}
    void onError(INetSession&, const std::exception_ptr&) override {}

private:
    class Requests;

    void Begin(const Ref<Request>& request);

    Concurrent::AtomicInteger MessageIDGen{1};
    const std::shared_ptr<Requests> mListenRequests;
};

}  // namespace Varnis::Net::Client
