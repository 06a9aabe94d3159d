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

// Asks and answers over a session. Each request gets a number, which its response brings back:
//
//     const auto client = MakeRef<NetClient>(MakeRef<Sockets::NetSession>(), codec);
//     client->Connect("127.0.0.1:4000");
//     client->SendRequest(question, [](NetClient::Request& request) { Show(request.ResponseMessage()); },
//                         [](NetClient::Request&) { Show("nobody answers"); }, 3000);
//
// What else comes in is for those who listen to the session's OnMessageReceived.
//
// Responses are handled on the thread on which the session receives, time-outs on one of the ThreadPool. A
// request ends with one of the two. When the connection ends or the client is disposed, it is forgotten and
// nobody is called. Handlers may call the client, also to dispose of it.
//
// Whoever has connected the client disposes of it: until then each of the two keeps the other.
class NetClient : public INetSessionListener, public std::enable_shared_from_this<NetClient> {
public:
    // One that waits for its response, or did.
    class Request {
    public:
        // May be empty. An error that one lets out is logged.
        using OnResponseHandler = std::function<void(Request& request)>;
        using OnRequestTimeoutHandler = std::function<void(Request& request)>;

        // Gives the message its number.
        Request(NetClient& client, Ref<IMessage> message, OnResponseHandler handler,
                OnRequestTimeoutHandler timeout, std::int32_t timeOutMS);
        virtual ~Request() = default;
        Request(const Request&) = delete;
        Request& operator=(const Request&) = delete;

        // Null when it is gone.
        Ref<NetClient> Client() const { return client_.lock(); }

        const Ref<IMessage> RequestMessage;
        const std::int32_t MessageID;
        const std::int32_t TimeOutMS;
        // By the tick clock.
        const std::int64_t SendTime;
        const std::int64_t EndTime;

        // Null as long as there is none.
        Ref<IMessage> ResponseMessage() const;

    private:
        friend class NetClient;

        // One of these is called, once.
        void onRecivedMessage(const Ref<IMessage>& msg);
        void onTimeout();
        void End(const std::function<void(Request& request)>& handler);

        const std::weak_ptr<NetClient> client_;
        mutable std::mutex lock_;
        Ref<IMessage> response_;
        OnResponseHandler mHandler;
        OnRequestTimeoutHandler mTimeout;
    };

    // A request that knows the types of its messages. A response of another type raises InvalidCastException
    // where it is asked for.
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

    // The session is the client's from now on.
    NetClient(Ref<INetSession> session, Ref<Protocol::INetPackageCodec> codec);

    const Ref<INetSession> Session;
    const Ref<Protocol::INetPackageCodec> Codec;

    // To "host:port", as INetSession::Open says.
    bool Connect(const std::string& url);
    bool IsConnected() const { return Session->IsConnected(); }

    // The message keeps the number that it has.
    void Send(const Ref<IMessage>& message);
    // Answers a request of the other side.
    void SendResponse(const Ref<IMessage>& message, std::int32_t requestID);

    // It times out at the first look behind its time, which begins now; there is one look each second. So
    // does a request that the session cannot send.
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

    // Forgets all requests and closes the session. A time-out handler that is just running is waited for,
    // unless it is the caller.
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
