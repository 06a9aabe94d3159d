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

// Called at the end of a request, with the response, or with the reason why there is none.
using ResponseCallback = std::function<void(const WireException* error, const Ref<Object>& response)>;
using BinaryResponseCallback =
    std::function<void(const WireException* error, const IO::BinaryMessage& response)>;

// The client's end of a session with a server. Programs use the derived WireClient:
//
//     WireClient client(codec, "game");
//     client.Listen<ChatNotify>([](const Ref<ChatNotify>& notify) { Show(notify->text); });
//     client.Connect("127.0.0.1", 19001, 15000, login, [&](const Ref<Object>& token) {
//         client.Request<RoomResponse>(question, [](const WireException* error, const auto& room) { … });
//     });
//     client.Update();  // in every frame
//
// It can connect again and again; handlers, listeners and the last messages stay. If the connection is lost,
// all waiting requests end.
//
// Call everything on the main thread, unless a comment here says otherwise. Every callback runs there, within
// Update, in the order in which the packages came. A callback may do anything with the connector, also
// dispose it, but must not destroy it. Only the hooks NetHandle… and NetError run on the threads of the
// transport, while a package is decoded. These must not wait for the main thread, since Disconnect and
// Dispose wait there for them.
//
// What callbacks and listeners throw goes to NetError.
class WireConnector : public Disposable, public Net::IAbstractNetSession, public ListenerOwner {
public:
    // ---- Connections

    // Connects and logs in with `user`, an object that the server knows, or null. `callback` gets the token
    // that the server answers with; it is not called if connecting fails. All this may take `timeout` ms, and
    // so may each later request.
    //
    // False while there is a connection or an attempt. Never waits, not even for the address of a host.
    // Raises ArgumentException if there is no such port.
    bool Connect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                 std::function<void(const Ref<Object>& token)> callback = nullptr);
    // Raises FormatException if `address` is not "host:port".
    bool Connect(std::string_view address, std::int32_t timeout, Ref<Object> user,
                 std::function<void(const Ref<Object>& token)> callback = nullptr);
    // As Connect, but `callback` is always called once, also after a failure. If Connect would return false
    // or raise an exception, it is called at once.
    void TryConnect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                    ConnectCallback callback);
    // Returns the token, or fails with a WireException. An address that is not "host:port" raises
    // FormatException.
    Task<Ref<Object>> ConnectAsync(const std::string& host, std::int32_t port, std::int32_t timeout,
                                   Ref<Object> user);
    Task<Ref<Object>> ConnectAsync(std::string_view address, std::int32_t timeout, Ref<Object> user);

    // Ends the connection; the callbacks of waiting requests are called in the next update. False if there is
    // no connection; the callbacks are then called at once.
    bool Disconnect();

    // Any thread may call the functions from here to ConnectedToken.
    bool IsConnected() const override { return adapter_->IsConnected(); }
    // True once the server has acknowledged the handshake.
    bool IsHandshake() const { return adapter_->IsHandshake(); }
    std::int64_t TotalSentBytes() const override { return adapter_->TotalSentBytes(); }
    std::int64_t TotalRecvBytes() const override { return adapter_->TotalRecvBytes(); }
    // The last round trip, in ms.
    std::int32_t CurrentPing() const { return adapter_->Ping(); }
    DateTime ConnectTime() const { return adapter_->ConnectTime(); }
    // Where the last connection has reached its server, since a host name can have several addresses.
    std::string ServerAddress() const { return adapter_->ServerAddress(); }
    // Connected is true from the server's acknowledgement until the connection ends. ConnectedToken is the
    // token of the last acknowledgement.
    bool Connected() const noexcept { return connected_; }
    Ref<Object> ConnectedToken() const;

    // The parameters of the last Connect. Host and port are those after WireClientFactory::TryAddressMapping.
    const std::string& ConnectHost() const noexcept { return connectHost_; }
    std::int32_t ConnectPort() const noexcept { return connectPort_; }
    std::int32_t ConnectTimeoutMS() const noexcept { return connectTimeoutMS_; }
    const Ref<Object>& ConnectUser() const noexcept { return connectUser_; }

    // ---- Messages to the server. Without a connection nothing is sent.

    // Sends a request. `cb` is called once: with the response, or with a WireException if none has come in
    // time, it cannot be read, or the connection has ended. It is not called if OnBeforeRequest refuses the
    // request. `state` is only passed to the listeners of OnBeforeRequest, OnRequestStart and OnRequestEnd.
    // Raises IOException if the codec does not know the type of the request.
    void Request(const Ref<Object>& request, ResponseCallback cb, const Value& state = {}) {
        TryRequest(request, std::move(cb), state);
    }
    // Expects a response of type RSP. For any other type, `cb` is not called and the error goes to NetError.
    template <class RSP, class Callback>
    void Request(const Ref<Object>& request, Callback cb, const Value& state = {}) {
        Request(
            request,
            [cb = std::move(cb)](const WireException* error, const Ref<Object>& response) {
                cb(error, response.template Cast<RSP>());
            },
            state);
    }
    // The task always ends. It fails with a WireException if there is no response of type RSP.
    template <class RSP = Object>
    Task<Ref<RSP>> RequestAsync(const Ref<Object>& request, const Value& state = {}) {
        return As<RSP>(RequestAnyAsync(request, Is<RSP>, state));
    }
    // The same for responses whose type only `isExpected` knows, such as Is<RSP>. All that does not depend on
    // the type stands here, since the compiler would make it anew for each of hundreds of types.
    using ResponseCheck = bool (*)(const Object& response);
    Task<Ref<Object>> RequestAnyAsync(const Ref<Object>& request, ResponseCheck isExpected,
                                      const Value& state = {});
    template <class RSP>
    static bool Is(const Object& response) {
        return dynamic_cast<const RSP*>(&response) != nullptr;
    }

    // Sends a request that is encoded already, and raises no events. Its route is the id of its type.
    void RequestBinary(const IO::BinaryMessage& binary, BinaryResponseCallback action);
    Task<IO::BinaryMessage> RequestBinaryAsync(const IO::BinaryMessage& binary);

    void Notify(const Ref<Object>& message);
    void NotifyBinary(const IO::BinaryMessage& binary);

    // How long a request may take, and how often time-outs are checked, in ms.
    std::int32_t RequestTimeoutMS() const noexcept { return requestTimer_.Tag; }
    std::int32_t RequestTimerTickMS() const noexcept { return requestTimer_.IntervalTimeMS(); }

    // ---- Messages that the server sends by itself. A handler lives until its Clear, or as long as the
    // connector. Handlers of the same message are called in the order in which they were added.

    // `action` gets a Ref<T>. `recursion_base_type` includes the types derived from T. Raises IOException if
    // the codec does not know T.
    template <class T, class Action>
    Ref<PushHandler> Listen(Action action, bool recursion_base_type = true) {
        return Listen(TypeOf<T>(), CastPush<T>(std::move(action)), recursion_base_type);
    }
    Ref<PushHandler> Listen(const TypeInfo& type, PushHandler::Callback action,
                            bool recursion_base_type = true);
    Ref<PushHandler> ListenBinary(std::int32_t route, PushHandler::BinaryCallback action,
                                  bool recursion_base_type = true);
    // As Listen, for the next message only.
    template <class T, class Action>
    Ref<PushHandler> ListenOnce(Action action, bool recursion_base_type = true) {
        return ListenOnce(TypeOf<T>(), CastPush<T>(std::move(action)), recursion_base_type);
    }
    Ref<PushHandler> ListenOnce(const TypeInfo& type, PushHandler::Callback action,
                                bool recursion_base_type = true);
    Ref<PushHandler> ListenBinaryOnce(std::int32_t route, PushHandler::BinaryCallback action,
                                      bool recursion_base_type = true);

    // Handles requests of the server. A request goes to the first handler that returns true; that handler
    // calls `reply` with the response, at once or later. If no handler takes the request, no response is
    // sent.
    Ref<RpcRequestHandler> HandleRpcRequest(RpcRequestHandler::Callback handle);
    Ref<RpcRequestHandler> HandleRpcRequestBinary(RpcRequestHandler::BinaryCallback handle);
    // Handles only requests of type REQ.
    template <class REQ, class Handle>
    Ref<RpcRequestHandler> HandleRpcRequest(Handle handle) {
        return HandleRpcRequest(
            [handle = std::move(handle)](const Ref<Object>& request, const RpcReply& reply) {
                const Ref<REQ> typed = request.As<REQ>();
                return typed != nullptr && handle(typed, reply);
            });
    }

    // ---- The last message of each type that was decoded, a response or any other. Any thread may ask.

    // Null if there is none of exactly that type.
    Ref<Object> GetLastResponse(const TypeInfo& type) const;
    template <class T>
    Ref<T> GetLastResponse() const {
        return GetLastResponse(TypeOf<T>()).template As<T>();
    }
    void ClearLastResponse();
    // On by default. Switching it off forgets the saved messages.
    bool IsSaveResponse() const noexcept { return enableLastResponse_; }
    void SetIsSaveResponse(bool isSaveResponse);

    // ---- Events on the main thread

    // Raised for every push, before its handlers.
    SharedEvent<const Ref<Object>&> MainHandleNotify;
    // A listener refuses the request by setting `go` to false.
    Event<const std::string& /*route*/, const Ref<Object>& /*request*/, const Value& /*state*/, bool& /*go*/>
        OnBeforeRequest;
    Event<const std::string& /*route*/, const Ref<Object>& /*request*/, const Value& /*state*/>
        OnRequestStart;
    // Raised right before the callback of the request.
    Event<const std::string& /*route*/, const WireException* /*error*/, const Ref<Object>& /*response*/,
          const Value& /*state*/>
        OnRequestEnd;
    // Raised before the callback of Connect.
    Event<const Wire::SystemHandshakeAck&, const Ref<Object>& /*token*/> OnConnected;
    // Raised once for every connection that ends, including failed attempts to connect. Its waiting requests
    // have ended before.
    Event<CloseReason, const Text&> OnDisconnected;

    // ---- Hooks, called on the threads of the transport

    // Raised for every package. If `consumed` is true after the last listener, the connector ignores the
    // package.
    SharedEvent<Wire::RecvMessage&, bool& /*consumed*/> NetHandleMessageImmediately;
    // Raised for every response, before its request is looked up.
    SharedEvent<Wire::RecvMessage&> NetHandleResponseImmediately;
    // Raised for a push that has no handler.
    SharedEvent<Wire::RecvMessage&> NetHandleNoListeningPush;
    // Raised for every message that was decoded for a request or a handler.
    SharedEvent<const Ref<Object>&> NetHandleBodyImmediately;
    // Raised for every error, on the thread where it happened.
    SharedEvent<const std::exception_ptr&> NetError;

    // ---- Driving

    // Call this once per frame. It sends heartbeats, runs the callbacks for what has arrived, and ends
    // requests that have taken too long.
    void Update();

    // Runs `action` in the next update. Any thread may call this.
    virtual void QueueTask(std::function<void()> action) = 0;

    const std::string& Name() const noexcept { return name_; }
    const Ref<const IO::IExternalizableFactory>& Codec() const noexcept { return codec_; }
    const Ref<Log::Logger>& Log() const noexcept { return log_; }
    const Ref<IWireClientAdapter>& Adapter() const noexcept { return adapter_; }
    std::string ToString() const { return adapter_->ToString(); }

    // For the owner's own use.
    Value UserTag;

protected:
    // Until the first Connect, a request may take `request_timer_tick_ms`.
    WireConnector(Ref<const IO::IExternalizableFactory> codec, std::string name,
                  std::int32_t request_timer_tick_ms);

    // Runs the tasks that are pending now, in order.
    virtual void UpdateTask() = 0;
    virtual void CleanTask() = 0;

    // Disconnects, runs all callbacks that are still due, and forgets all listeners. When it returns, no hook
    // is still running, unless the call came from that hook.
    void Disposing() override;

    // Raises NetError and catches what its listeners throw.
    void DoError(const std::exception_ptr& error) noexcept;

private:
    // A request that waits for its response. One of the two callbacks is set.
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

    template <class RSP>
    static Task<Ref<RSP>> As(Task<Ref<Object>> response) {
        co_return (co_await std::move(response)).template As<RSP>();
    }
    template <class T, class Action>
    static auto CastPush(Action action) {
        return [action = std::move(action)](const Ref<Object>& push) { action(push.template Cast<T>()); };
    }

    bool BeginConnect(std::string host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                      ConnectCallback callback);

    // False if OnBeforeRequest has refused the request, or if the connector is disposed.
    bool TryRequest(const Ref<Object>& request, ResponseCallback cb, const Value& state);
    // Stores a waiting request and returns its new send id.
    std::uint32_t AddRequest(RequestHandler handler);
    bool TakeRequest(std::uint32_t send_id, RequestHandler& handler);
    const IO::TypeCodec& CodecOf(const TypeInfo& type) const;
    // Returns the route and, with `recursion_base_type`, those of all derived types.
    std::vector<std::int32_t> RoutesOf(std::int32_t route, bool recursion_base_type) const;
    template <class Message>
    void Send(const Message& message, Wire::MessageType type, std::uint32_t send_id);

    void process_message(Wire::RecvMessage& message);
    void process_response(Wire::RecvMessage& message);
    void process_push(Wire::RecvMessage& message);
    void process_request(Wire::RecvMessage& message);
    void addLastResponse(const Ref<Object>& object);

    std::vector<std::uint32_t> PendingRequests(const std::function<bool(const RequestHandler&)>& choose);
    // Ends the waiting requests of `lastConnection` and of all connections before it. With `async`, their
    // callbacks run in the next update.
    void clear_response(bool async, std::int64_t lastConnection = std::numeric_limits<std::int64_t>::max());
    void CheckTimeouts();

    // Runs `action`; its error goes to NetError.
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

    std::atomic<std::int64_t> connections_{0};  // how many were begun so far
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

}  // namespace Varnis::WireClient
