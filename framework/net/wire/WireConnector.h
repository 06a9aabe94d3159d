#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <functional>
#include <limits>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/events/Event.h"
#include "base/events/SharedEvent.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/log/Logger.h"
#include "framework/core/threading/AtomicNumber.h"
#include "framework/core/threading/Task.h"
#include "framework/core/time/TimeInterval.h"
#include "framework/core/types/Value.h"
#include "framework/net/IAbstractNetSession.h"
#include "framework/net/wire/IWireClientAdapter.h"
#include "framework/net/wire/MessageHandlers.h"

namespace Varnis::WireClient {

// What comes of a request: the answer, or the reason why there is none.
using ResponseCallback = std::function<void(const WireException* error, const Ref<Object>& response)>;
using BinaryResponseCallback =
    std::function<void(const WireException* error, const IO::BinaryMessage& response)>;

// The client's end of a session with a server. Programs use a WireClient:
//
//     WireClient client(codec, "game");
//     client.Listen<ChatNotify>([](const Ref<ChatNotify>& notify) { Show(notify->text); });
//     client.Connect("127.0.0.1", 19001, 15000, login, [&](const Ref<Object>& token) {
//         client.Request<RoomResponse>(question, [](const WireException* error, const auto& room) { … });
//     });
//     client.Update();  // in every frame
//
// It can connect again and again; handlers, listeners and the last messages stay. A lost connection ends the
// requests that wait for an answer.
//
// Everything is for the main thread, where nothing else is said, and every callback runs there, inside
// Update, in the order in which the packages came. A callback may do anything with the connector, also
// Dispose of it, but not destroy it. Only the hooks NetHandle… and NetError run on the threads of the
// transport, while a package is decoded. They must not wait for the main thread: Disconnect and Dispose wait
// there for them.
//
// What callbacks and listeners throw goes to NetError.
class WireConnector : public Disposable, public Net::IAbstractNetSession, public ListenerOwner {
public:
    // ---- Connections

    // Logs in with `user`, an object that the server knows, or null. `callback` gets the token that the
    // server answers with; nothing, when there is no connection in the end. All this takes at most `timeout`
    // ms, and so do later requests.
    //
    // False while there is a connection or an attempt. Blocks while it looks up the name of a host, and
    // raises SocketException when there is none.
    bool Connect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                 std::function<void(const Ref<Object>& token)> callback = nullptr);
    // "host:port"
    bool Connect(std::string_view address, std::int32_t timeout, Ref<Object> user,
                 std::function<void(const Ref<Object>& token)> callback = nullptr);
    // The same for those who have to know the end of it: the callback is always called once. Where Connect
    // would answer false or raise an exception, at once.
    void TryConnect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                    ConnectCallback callback);
    // The token, or a WireException.
    Task<Ref<Object>> ConnectAsync(const std::string& host, std::int32_t port, std::int32_t timeout,
                                   Ref<Object> user);
    Task<Ref<Object>> ConnectAsync(std::string_view address, std::int32_t timeout, Ref<Object> user);

    // Ends the connection; the requests that wait hear of it in the next update. Without one it is false, and
    // they hear of it at once.
    bool Disconnect();

    // These four and the next four may be asked on any thread.
    bool IsConnected() const override { return adapter_->IsConnected(); }
    // The server has acknowledged.
    bool IsHandshake() const { return adapter_->IsHandshake(); }
    std::int64_t TotalSentBytes() const override { return adapter_->TotalSentBytes(); }
    std::int64_t TotalRecvBytes() const override { return adapter_->TotalRecvBytes(); }
    // The last round trip in ms.
    std::int32_t CurrentPing() const { return adapter_->Ping(); }
    DateTime ConnectTime() const { return adapter_->ConnectTime(); }
    // From the server's acknowledgement until the connection ends; its token, which stays until the next one.
    bool Connected() const noexcept { return connected_; }
    Ref<Object> ConnectedToken() const;

    // What the last Connect was given.
    const std::string& ConnectHost() const noexcept { return connectHost_; }
    std::int32_t ConnectPort() const noexcept { return connectPort_; }
    std::int32_t ConnectTimeoutMS() const noexcept { return connectTimeoutMS_; }
    const Ref<Object>& ConnectUser() const noexcept { return connectUser_; }

    // ---- Messages to the server. An object whose type the codec does not know raises IOException. Without a
    // connection nothing is sent.

    // Ends with one call of `cb`: the answer, or a WireException when none has come in time, it cannot be
    // read, or the connection has ended. Silent when OnBeforeRequest refuses the request. `state` is for the
    // listeners of OnBeforeRequest, OnRequestStart and OnRequestEnd.
    void Request(const Ref<Object>& request, ResponseCallback cb, const Value& state = {}) {
        TryRequest(request, std::move(cb), state);
    }
    // An answer of another type goes to NetError, and `cb` hears nothing.
    template <class RSP, class Callback>
    void Request(const Ref<Object>& request, Callback cb, const Value& state = {}) {
        Request(
            request,
            [cb = std::move(cb)](const WireException* error, const Ref<Object>& response) {
                cb(error, response.template Cast<RSP>());
            },
            state);
    }
    // These always end, with a WireException when there is no answer of that type.
    template <class RSP = Object>
    Task<Ref<RSP>> RequestAsync(const Ref<Object>& request, const Value& state = {});

    // Without events; the route of the message is the id of its type.
    void RequestBinary(const IO::BinaryMessage& binary, BinaryResponseCallback action);
    Task<IO::BinaryMessage> RequestBinaryAsync(const IO::BinaryMessage& binary);

    void Notify(const Ref<Object>& message);
    void NotifyBinary(const IO::BinaryMessage& binary);

    // Of requests: how long one may take, and how often that is looked after.
    std::int32_t RequestTimeoutMS() const noexcept { return requestTimer_.Tag; }
    std::int32_t RequestTimerTickMS() const noexcept { return requestTimer_.IntervalTimeMS(); }

    // ---- Messages that the server sends by itself. Handlers live until their Clear, or as long as the
    // connector. Several for one message are called in the order in which they came.

    // `action` gets a Ref<T>, and with `recursion_base_type` also those of the types derived from T.
    // IOException when the codec does not know T.
    template <class T, class Action>
    Ref<PushHandler> Listen(Action action, bool recursion_base_type = true) {
        return Listen(TypeOf<T>(), CastPush<T>(std::move(action)), recursion_base_type);
    }
    Ref<PushHandler> Listen(const TypeInfo& type, PushHandler::Callback action,
                            bool recursion_base_type = true);
    Ref<PushHandler> ListenBinary(std::int32_t route, PushHandler::BinaryCallback action,
                                  bool recursion_base_type = true);
    // The same for the next push only.
    template <class T, class Action>
    Ref<PushHandler> ListenOnce(Action action, bool recursion_base_type = true) {
        return ListenOnce(TypeOf<T>(), CastPush<T>(std::move(action)), recursion_base_type);
    }
    Ref<PushHandler> ListenOnce(const TypeInfo& type, PushHandler::Callback action,
                                bool recursion_base_type = true);
    Ref<PushHandler> ListenBinaryOnce(std::int32_t route, PushHandler::BinaryCallback action,
                                      bool recursion_base_type = true);

    // Requests of the server. They go to the first handler that takes them by answering true; it calls
    // `reply` with the response, now or later. Without a taker there is no response.
    Ref<RpcRequestHandler> HandleRpcRequest(RpcRequestHandler::Callback handle);
    Ref<RpcRequestHandler> HandleRpcRequestBinary(RpcRequestHandler::BinaryCallback handle);
    // Only requests that are a REQ.
    template <class REQ, class Handle>
    Ref<RpcRequestHandler> HandleRpcRequest(Handle handle) {
        return HandleRpcRequest(
            [handle = std::move(handle)](const Ref<Object>& request, const RpcReply& reply) {
                const Ref<REQ> typed = request.As<REQ>();
                return typed != nullptr && handle(typed, reply);
            });
    }

    // ---- The last message of each type, whatever brought it. Any thread.

    // Null when there is none of exactly that type.
    Ref<Object> GetLastResponse(const TypeInfo& type) const;
    template <class T>
    Ref<T> GetLastResponse() const {
        return GetLastResponse(TypeOf<T>()).template As<T>();
    }
    void ClearLastResponse();
    // On at first. Switching it off forgets them.
    bool IsSaveResponse() const noexcept { return enableLastResponse_; }
    void SetIsSaveResponse(bool isSaveResponse);

    // ---- Events on the main thread

    // Every push, before its handlers.
    SharedEvent<const Ref<Object>&> MainHandleNotify;
    // Sets `go` to false to stop the request.
    Event<const std::string& /*route*/, const Ref<Object>& /*request*/, const Value& /*state*/, bool& /*go*/>
        OnBeforeRequest;
    Event<const std::string& /*route*/, const Ref<Object>& /*request*/, const Value& /*state*/>
        OnRequestStart;
    // Right before the callback of the request.
    Event<const std::string& /*route*/, const WireException* /*error*/, const Ref<Object>& /*response*/,
          const Value& /*state*/>
        OnRequestEnd;
    // Before the callback of Connect.
    Event<const Wire::SystemHandshakeAck&, const Ref<Object>& /*token*/> OnConnected;
    // Once for every connection that ends, whether or not it ever came about. The requests that waited have
    // ended before.
    Event<CloseReason, const Text&> OnDisconnected;

    // ---- Hooks on the threads of the transport

    // Every package. Whoever sets `consumed` ends its way here; the last listener decides.
    SharedEvent<Wire::RecvMessage&, bool& /*consumed*/> NetHandleMessageImmediately;
    // Every response, before its request is looked for.
    SharedEvent<Wire::RecvMessage&> NetHandleResponseImmediately;
    // A push that has no handler.
    SharedEvent<Wire::RecvMessage&> NetHandleNoListeningPush;
    // Every message that was decoded for somebody.
    SharedEvent<const Ref<Object>&> NetHandleBodyImmediately;
    // What went wrong, on any thread.
    SharedEvent<const std::exception_ptr&> NetError;

    // ---- Driving

    // Once per frame: heartbeats, the callbacks for what has arrived, requests that have taken too long.
    void Update();

    // Runs `action` in the next update. Any thread.
    virtual void QueueTask(std::function<void()> action) = 0;

    const std::string& Name() const noexcept { return name_; }
    const Ref<const IO::IExternalizableFactory>& Codec() const noexcept { return codec_; }
    const Ref<Log::Logger>& Log() const noexcept { return log_; }
    const Ref<IWireClientAdapter>& Adapter() const noexcept { return adapter_; }
    std::string ToString() const { return adapter_->ToString(); }

    // Free for the owner.
    Value UserTag;

protected:
    // Until the first Connect a request may take as long as a tick.
    WireConnector(Ref<const IO::IExternalizableFactory> codec, std::string name,
                  std::int32_t request_timer_tick_ms);

    // Runs what is pending now, in order.
    virtual void UpdateTask() = 0;
    virtual void CleanTask() = 0;

    // Disconnects, runs every callback that is still due, and forgets all listeners. When it returns, no hook
    // is running any more, unless the call came from one.
    void Disposing() override;

    // Goes to NetError, whose listeners may fail, too.
    void DoError(const std::exception_ptr& error) noexcept;

private:
    // A request that waits. One of the callbacks is there.
    struct RequestHandler {
        std::string Route;
        ResponseCallback callback;
        BinaryResponseCallback callback_bin;
        std::int64_t start_time_ms = 0;
        std::int64_t Connection = 0;

        bool CheckTimeout(std::int32_t timeout_ms, std::int64_t current_time_ms) const noexcept {
            return start_time_ms + timeout_ms < current_time_ms;
        }
        void Invoke(const WireException* error, const Ref<Object>& response,
                    const IO::BinaryMessage& response_bin) const;
    };

    template <class T, class Action>
    static auto CastPush(Action action) {
        return [action = std::move(action)](const Ref<Object>& push) { action(push.template Cast<T>()); };
    }

    bool BeginConnect(std::string host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                      ConnectCallback callback);

    // False when OnBeforeRequest has refused, or the connector is disposed.
    bool TryRequest(const Ref<Object>& request, ResponseCallback cb, const Value& state);
    // Gives it a send id.
    std::uint32_t AddRequest(RequestHandler handler);
    bool TakeRequest(std::uint32_t send_id, RequestHandler& handler);
    const IO::TypeCodec& CodecOf(const TypeInfo& type) const;
    // The route and, if wanted, those of all derived types.
    std::vector<std::int32_t> RoutesOf(std::int32_t route, bool recursion_base_type) const;
    template <class Message>
    void Send(const Message& message, Wire::MessageType type, std::uint32_t send_id);

    void process_message(Wire::RecvMessage& message);
    void process_response(Wire::RecvMessage& message);
    void process_push(Wire::RecvMessage& message);
    void process_request(Wire::RecvMessage& message);
    void addLastResponse(const Ref<Object>& object);

    std::vector<std::uint32_t> PendingRequests(const std::function<bool(const RequestHandler&)>& choose);
    // Those of this connection and of all before it.
    void clear_response(bool async, std::int64_t lastConnection = std::numeric_limits<std::int64_t>::max());
    void CheckTimeouts();

    // Calls `action`; its error goes to NetError.
    template <class Action>
    void Guard(Action&& action) noexcept;

    const std::string name_;
    const Ref<Log::Logger> log_;
    const Ref<const IO::IExternalizableFactory> codec_;
    const Ref<IWireClientAdapter> adapter_;
    SystemTimeInterval<std::int32_t> requestTimer_;

    std::string connectHost_;
    std::int32_t connectPort_ = 0;
    std::int32_t connectTimeoutMS_ = 0;
    Ref<Object> connectUser_;

    std::atomic<std::int64_t> connections_{0};  // how many were begun
    std::atomic<bool> connected_{false};
    mutable std::mutex connectedLock_;
    Ref<Object> connectedToken_;

    Concurrent::AtomicUInt req_id_gen_{1};
    std::mutex responseLock_;
    HashMap<std::uint32_t, RequestHandler> response_map_;

    const std::shared_ptr<MessageHandlers<PushHandler>> push_handler_;
    const std::shared_ptr<MessageHandlers<RpcRequestHandler>> rpc_request_handler_;

    std::atomic<bool> enableLastResponse_{true};
    mutable std::mutex lastResponseLock_;
    HashMap<const TypeInfo*, Ref<Object>> last_response_;
};

template <class RSP>
Task<Ref<RSP>> WireConnector::RequestAsync(const Ref<Object>& request, const Value& state) {
    const TaskCompletionSource<Ref<RSP>> source;
    const bool isSent = TryRequest(
        request,
        [source](const WireException* error, const Ref<Object>& response) {
            if (error != nullptr) {
                source.TrySetException(std::make_exception_ptr(*error));
                return;
            }
            try {
                source.TrySetResult(response.Cast<RSP>());
            } catch (const InvalidCastException& other) {
                source.TrySetException(
                    std::make_exception_ptr(WireException(other.Message(), std::current_exception())));
                throw;
            }
        },
        state);
    if (!isSent) source.TrySetException(std::make_exception_ptr(WireException("The request was refused.")));
    return source.GetTask();
}

}  // namespace Varnis::WireClient
