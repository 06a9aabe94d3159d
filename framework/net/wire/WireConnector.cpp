#include "framework/net/wire/WireConnector.h"

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Clock.h"
#include "framework/core/util/Format.h"
#include "framework/io/SubTypes.h"
#include "framework/net/IPUtil.h"
#include "framework/net/wire/WireClientFactory.h"

namespace Varnis::WireClient {

using Wire::MessageType;

namespace {

// Handlers of requests hear every request, so all of them are stored under this route.
constexpr std::int32_t kAnyRoute = 0;

}  // namespace

WireConnector::WireConnector(Ref<const IO::IExternalizableFactory> codec, std::string name,
                             std::int32_t request_timer_tick_ms)
    : name_(std::move(name)),
      log_(Log::LoggerFactory::GetLogger(name_.empty() ? "WireClient" : name_)),
      codec_(std::move(codec)),
      adapter_(WireClientFactory::Instance()->CreateAdapter(*this)),
      requestTimer_(request_timer_tick_ms, request_timer_tick_ms),
      push_handler_(std::make_shared<MessageHandlers<PushHandler>>()),
      rpc_request_handler_(std::make_shared<MessageHandlers<RpcRequestHandler>>()) {
    AsSynchronizedDisposing();

    adapter_->OnReceivedMessage.Add([this](Wire::RecvMessage& message) { process_message(message); });
    adapter_->OnError.Add([this](const std::exception_ptr& error) { DoError(error); });
    adapter_->OnConnected.Add([this](const Ref<Wire::SystemHandshakeAck>& ack) {
        {
            const std::scoped_lock lock(connectedLock_);
            connectedToken_ = ack->token;
        }
        connected_ = true;
        QueueTask([this, ack] {
            clear_response(false, connections_ - 1);  // what was never sent, see AddRequest
            OnConnected(*ack, ack->token);
        });
    });
    adapter_->OnDisconnected.Add([this](CloseReason reason, const Text& text) {
        connected_ = false;
        clear_response(true);
        QueueTask([this, reason, text, connection = connections_.load()] {
            // Only now does the main thread learn of the end. Requests that it has sent since then are lost.
            // It may also have begun another connection, whose requests go on.
            clear_response(false, connection);
            OnDisconnected(reason, text);
        });
    });
}

// ---- Connections

bool WireConnector::Connect(const std::string& host, std::int32_t port, std::int32_t timeout,
                            Ref<Object> user, std::function<void(const Ref<Object>& token)> callback) {
    return BeginConnect(
        host, port, timeout, std::move(user),
        [callback = std::move(callback)](const WireException* error, const Ref<Object>& token) {
            if (error == nullptr && callback) callback(token);
        });
}

bool WireConnector::Connect(std::string_view address, std::int32_t timeout, Ref<Object> user,
                            std::function<void(const Ref<Object>& token)> callback) {
    const auto [host, port] = Net::IPUtil::ParseHostPort(address);
    return Connect(host, port, timeout, std::move(user), std::move(callback));
}

void WireConnector::TryConnect(const std::string& host, std::int32_t port, std::int32_t timeout,
                               Ref<Object> user, ConnectCallback callback) {
    try {
        if (BeginConnect(host, port, timeout, std::move(user), callback)) return;
    } catch (const std::exception& error) {
        const WireException failure(error.what(), std::current_exception());
        callback(&failure, nullptr);
        return;
    }
    const WireException refused("the socket already connected!");
    callback(&refused, nullptr);
}

Task<Ref<Object>> WireConnector::ConnectAsync(const std::string& host, std::int32_t port,
                                              std::int32_t timeout, Ref<Object> user) {
    const TaskCompletionSource<Ref<Object>> source;
    TryConnect(host, port, timeout, std::move(user),
               [source](const WireException* error, const Ref<Object>& token) {
                   if (error != nullptr) {
                       source.TrySetException(std::make_exception_ptr(*error));
                   } else {
                       source.TrySetResult(token);
                   }
               });
    return source.GetTask();
}

Task<Ref<Object>> WireConnector::ConnectAsync(std::string_view address, std::int32_t timeout,
                                              Ref<Object> user) {
    const auto [host, port] = Net::IPUtil::ParseHostPort(address);
    return ConnectAsync(host, port, timeout, std::move(user));
}

bool WireConnector::BeginConnect(std::string host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                                 ConnectCallback callback) {
    WireClientFactory::Instance()->TryAddressMapping(host, port);
    requestTimer_.Tag = timeout;
    connectHost_ = host;
    connectPort_ = port;
    connectTimeoutMS_ = timeout;
    connectUser_ = user;
    if (!adapter_->Connect(host, port, timeout, std::move(user), std::move(callback))) return false;
    // Not earlier: the end of the connection before may be on its way, and takes what was asked until now.
    ++connections_;
    return true;
}

bool WireConnector::Disconnect() {
    bool isDisconnected = false;
    Guard([&] {
        isDisconnected = adapter_->Disconnect();
        clear_response(false);
    });
    return isDisconnected;
}

Ref<Object> WireConnector::ConnectedToken() const {
    const std::scoped_lock lock(connectedLock_);
    return connectedToken_;
}

// ---- To the server

bool WireConnector::TryRequest(const Ref<Object>& request, ResponseCallback cb, const Value& state) {
    const std::string& route = CodecOf(request->GetType()).MessageType.FullName();
    if (IsDisposed()) return false;
    bool go = true;
    OnBeforeRequest(route, request, state, go);
    if (!go) return false;
    OnRequestStart(route, request, state);

    const auto end = [this, route, cb = std::move(cb), state](const WireException* error,
                                                              const Ref<Object>& response) {
        // A listener that fails must not keep the response from the caller.
        Guard([&] { OnRequestEnd(route, error, response, state); });
        if (cb) cb(error, response);
    };
    Send(request, MessageType::MSG_REQUEST_C2S, AddRequest({route, end, nullptr, CUtils::TickTimeMS()}));
    return true;
}

Task<Ref<Object>> WireConnector::RequestAnyAsync(const Ref<Object>& request, ResponseCheck isExpected,
                                                 const Value& state) {
    const TaskCompletionSource<Ref<Object>> source;
    const bool isSent = TryRequest(
        request,
        [source, isExpected](const WireException* error, const Ref<Object>& response) {
            if (error != nullptr) {
                source.TrySetException(std::make_exception_ptr(*error));
                return;
            }
            if (response == nullptr || isExpected(*response)) {
                source.TrySetResult(response);
                return;
            }
            const InvalidCastException other;
            source.TrySetException(
                std::make_exception_ptr(WireException(other.Message(), std::make_exception_ptr(other))));
            throw other;
        },
        state);
    if (!isSent) source.TrySetException(std::make_exception_ptr(WireException("The request was refused.")));
    return source.GetTask();
}

void WireConnector::RequestBinary(const IO::BinaryMessage& binary, BinaryResponseCallback action) {
    if (IsDisposed()) return;
    const std::uint32_t send_id =
        AddRequest({ToText(binary.Route()), nullptr, std::move(action), CUtils::TickTimeMS()});
    Send(binary, MessageType::MSG_REQUEST_C2S, send_id);
}

Task<IO::BinaryMessage> WireConnector::RequestBinaryAsync(const IO::BinaryMessage& binary) {
    const TaskCompletionSource<IO::BinaryMessage> source;
    RequestBinary(binary, [source](const WireException* error, const IO::BinaryMessage& response) {
        if (error != nullptr) {
            source.TrySetException(std::make_exception_ptr(*error));
        } else {
            source.TrySetResult(response);
        }
    });
    // RequestBinary has ignored the request.
    if (IsDisposed())
        source.TrySetException(std::make_exception_ptr(WireException("The request was refused.")));
    return source.GetTask();
}

void WireConnector::Notify(const Ref<Object>& message) {
    Send(message, MessageType::MSG_NOTIFY, 0);
}
void WireConnector::NotifyBinary(const IO::BinaryMessage& binary) {
    Send(binary, MessageType::MSG_NOTIFY, 0);
}

template <class Message>
void WireConnector::Send(const Message& message, MessageType type, std::uint32_t send_id) {
    Guard([&] { adapter_->Send(message, type, send_id); });
}

const IO::TypeCodec& WireConnector::CodecOf(const TypeInfo& type) const {
    const IO::TypeCodec* const codec = codec_->GetCodec(type);
    if (codec == nullptr) throw IOException(Format("Can not found type '{0}' in codec!!!", type.FullName()));
    return *codec;
}

// ---- Requests that wait

void WireConnector::RequestHandler::Invoke(const WireException* error, const Ref<Object>& response,
                                           const IO::BinaryMessage& response_bin) const {
    if (callback_bin) {
        callback_bin(error, response_bin);
    } else if (callback) {
        callback(error, response);
    }
}

std::uint32_t WireConnector::AddRequest(RequestHandler handler) {
    const std::uint32_t send_id = req_id_gen_.GetAndIncrement();
    // Without a socket it is not sent. It counts for the connection before, and ends when the next one
    // stands.
    handler.Connection = adapter_->IsConnected() ? connections_.load() : connections_ - 1;
    const std::scoped_lock lock(responseLock_);
    response_map_.Put(send_id, std::move(handler));
    return send_id;
}

bool WireConnector::TakeRequest(std::uint32_t send_id, RequestHandler& handler) {
    const std::scoped_lock lock(responseLock_);
    return response_map_.TryRemove(send_id, handler);
}

std::vector<std::uint32_t> WireConnector::PendingRequests(
    const std::function<bool(const RequestHandler&)>& choose) {
    std::vector<std::uint32_t> chosen;
    const std::scoped_lock lock(responseLock_);
    for (const auto& [send_id, handler] : response_map_)
        if (choose(handler)) chosen.push_back(send_id);
    return chosen;
}

void WireConnector::clear_response(bool async, std::int64_t lastConnection) {
    const auto isOver = [=](const RequestHandler& handler) { return handler.Connection <= lastConnection; };
    // One at a time, since a callback may call this function again and end the other requests.
    for (const std::uint32_t send_id : PendingRequests(isOver)) {
        RequestHandler handler;
        if (!TakeRequest(send_id, handler)) continue;
        auto close = [handler = std::move(handler)] {
            const WireException closed("closed");
            handler.Invoke(&closed, nullptr, {});
        };
        if (async) {
            QueueTask(std::move(close));
        } else {
            Guard(close);
        }
    }
}

void WireConnector::CheckTimeouts() {
    const std::int64_t now = CUtils::TickTimeMS();
    const std::int32_t timeout = requestTimer_.Tag;
    for (const std::uint32_t send_id :
         PendingRequests([&](const RequestHandler& handler) { return handler.CheckTimeout(timeout, now); })) {
        RequestHandler handler;
        if (!TakeRequest(send_id, handler)) continue;
        const WireException late(Format("Request Timeout : Route={0} SendID={1}", handler.Route, send_id),
                                 nullptr, true);
        Guard([&] { handler.Invoke(&late, nullptr, {}); });
    }
}

// ---- From the server, on the threads of the transport

void WireConnector::process_message(Wire::RecvMessage& message) {
    Guard([&] {
        bool consumed = false;
        NetHandleMessageImmediately(message, consumed);
        if (consumed) return;
        switch (message.MsgType) {
            case MessageType::MSG_NOTIFY:
                return process_push(message);
            case MessageType::MSG_RESPONSE_S2C:
                return process_response(message);
            case MessageType::MSG_RPC_REQUEST_S2C:
                return process_request(message);
            default:
                return;
        }
    });
}

void WireConnector::process_response(Wire::RecvMessage& message) {
    NetHandleResponseImmediately(message);
    RequestHandler handler;
    if (!TakeRequest(message.MsgSendID, handler)) {
        log_->WarnFormat("Ignore response message : {0}", message.MsgSendID);
        return;
    }
    Ref<Object> response;
    IO::BinaryMessage response_bin;
    try {
        if (handler.callback_bin) {
            response_bin = message.ReadBodyBinary();
        } else {
            response = message.ReadBody();
            addLastResponse(response);
        }
    } catch (const std::exception& error) {
        QueueTask([handler, failure = WireException(error.what(), std::current_exception())] {
            handler.Invoke(&failure, nullptr, {});
        });
        throw;
    }
    QueueTask([handler = std::move(handler), response, response_bin] {
        handler.Invoke(nullptr, response, response_bin);
    });
}

void WireConnector::process_push(Wire::RecvMessage& message) {
    if (!MainHandleNotify.IsEmpty()) QueueTask([this, push = message.ReadBody()] { MainHandleNotify(push); });

    const std::vector<Ref<PushHandler>> handlers = push_handler_->HandlersOf(message.MsgRoute);
    if (handlers.empty()) return NetHandleNoListeningPush(message);
    for (const Ref<PushHandler>& handler : handlers) {
        if (handler->IsBinary()) {
            QueueTask([handler, push = message.ReadBodyBinary()] { handler->InvokeBin(push); });
        } else {
            const Ref<Object>& push = message.ReadBody();
            addLastResponse(push);
            QueueTask([handler, push] { handler->Invoke(push); });
        }
    }
}

void WireConnector::process_request(Wire::RecvMessage& message) {
    Ref<Object> request;
    IO::BinaryMessage request_bin;
    const std::vector<Ref<RpcRequestHandler>> handlers = rpc_request_handler_->HandlersOf(kAnyRoute);
    for (const Ref<RpcRequestHandler>& handler : handlers) {
        if (handler->IsBinary()) {
            request_bin = message.ReadBodyBinary();
        } else if (request == nullptr) {
            request = message.ReadBody();
            addLastResponse(request);
        }
    }
    QueueTask([this, handlers, request, request_bin, send_id = message.MsgSendID] {
        const auto reply = [this, alive = Alive(), send_id](const auto& response) {
            if (!alive.expired()) Send(response, MessageType::MSG_RPC_RESPONSE_C2S, send_id);
        };
        bool isTaken = false;
        for (const Ref<RpcRequestHandler>& handler : handlers) {
            Guard([&] {
                isTaken = handler->IsBinary() ? handler->InvokeBin(request_bin, reply)
                                              : handler->Invoke(request, reply);
            });
            if (isTaken) return;
        }
    });
}

// ---- The last messages

void WireConnector::addLastResponse(const Ref<Object>& object) {
    NetHandleBodyImmediately(object);
    if (!enableLastResponse_) return;
    const std::scoped_lock lock(lastResponseLock_);
    last_response_.Put(&object->GetType(), object);
}

Ref<Object> WireConnector::GetLastResponse(const TypeInfo& type) const {
    const std::scoped_lock lock(lastResponseLock_);
    return last_response_.Get(&type);
}

void WireConnector::ClearLastResponse() {
    const std::scoped_lock lock(lastResponseLock_);
    last_response_.Clear();
}

void WireConnector::SetIsSaveResponse(bool isSaveResponse) {
    enableLastResponse_ = isSaveResponse;
    if (!isSaveResponse) ClearLastResponse();
}

// ---- Handlers

std::vector<std::int32_t> WireConnector::RoutesOf(std::int32_t route, bool recursion_base_type) const {
    std::vector<std::int32_t> routes{route};
    if (!recursion_base_type) return routes;
    const IO::TypeCodec* const codec = codec_->GetCodec(route);
    if (codec == nullptr) throw KeyNotFoundException();
    std::vector<Ref<const IO::TypeCodec>> derived;
    IO::IOUtil::GetAllSubTypes(*codec_, codec->MessageType, derived);
    for (const Ref<const IO::TypeCodec>& type : derived) routes.push_back(type->MessageID);
    return routes;
}

Ref<PushHandler> WireConnector::Listen(const TypeInfo& type, PushHandler::Callback action,
                                       bool recursion_base_type) {
    return push_handler_->Add(
        {.Routes = RoutesOf(CodecOf(type).MessageID, recursion_base_type), .Call = std::move(action)});
}

Ref<PushHandler> WireConnector::ListenOnce(const TypeInfo& type, PushHandler::Callback action,
                                           bool recursion_base_type) {
    return push_handler_->Add({.Routes = RoutesOf(CodecOf(type).MessageID, recursion_base_type),
                               .IsOnce = true,
                               .Call = std::move(action)});
}

Ref<PushHandler> WireConnector::ListenBinary(std::int32_t route, PushHandler::BinaryCallback action,
                                             bool recursion_base_type) {
    return push_handler_->Add(
        {.Routes = RoutesOf(route, recursion_base_type), .CallBinary = std::move(action)});
}

Ref<PushHandler> WireConnector::ListenBinaryOnce(std::int32_t route, PushHandler::BinaryCallback action,
                                                 bool recursion_base_type) {
    return push_handler_->Add(
        {.Routes = RoutesOf(route, recursion_base_type), .IsOnce = true, .CallBinary = std::move(action)});
}

Ref<RpcRequestHandler> WireConnector::HandleRpcRequest(RpcRequestHandler::Callback handle) {
    return rpc_request_handler_->Add({.Routes = {kAnyRoute}, .Call = std::move(handle)});
}

Ref<RpcRequestHandler> WireConnector::HandleRpcRequestBinary(RpcRequestHandler::BinaryCallback handle) {
    return rpc_request_handler_->Add({.Routes = {kAnyRoute}, .CallBinary = std::move(handle)});
}

// ---- Driving

void WireConnector::Update() {
    Guard([&] { adapter_->Update(); });
    UpdateTask();
    if (requestTimer_.Update()) {
        requestTimer_.SetFirstTimeEnable(false);
        CheckTimeouts();
    }
}

void WireConnector::Disposing() {
    Guard([&] { adapter_->Disconnect(); });
    Guard([&] { adapter_->Dispose(); });
    ClearLastResponse();
    clear_response(false);
    push_handler_->Clear();
    rpc_request_handler_->Clear();
    CleanTask();

    MainHandleNotify.Clear();
    OnBeforeRequest.Clear();
    OnRequestStart.Clear();
    OnRequestEnd.Clear();
    OnConnected.Clear();
    OnDisconnected.Clear();
    NetHandleMessageImmediately.Clear();
    NetHandleResponseImmediately.Clear();
    NetHandleNoListeningPush.Clear();
    NetHandleBodyImmediately.Clear();
    NetError.Clear();
}

void WireConnector::DoError(const std::exception_ptr& error) noexcept {
    try {
        NetError(error);
    } catch (...) {
        ExceptionExt::PrintStackTrace(std::current_exception());
    }
}

template <class Action>
void WireConnector::Guard(Action&& action) noexcept {
    try {
        action();
    } catch (...) {
        DoError(std::current_exception());
    }
}

}  // namespace Varnis::WireClient
