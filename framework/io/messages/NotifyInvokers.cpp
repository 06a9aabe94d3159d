#include "framework/io/messages/NotifyInvokers.h"

#include <mutex>
#include <utility>

#include "framework/core/pool/CollectionObjectPool.h"
#include "framework/io/SubTypes.h"

namespace Varnis::IO::Utils {

namespace {

// Handlers of every push are registered under this id.
constexpr std::int32_t kEveryPush = 0;

}  // namespace

// ---- Handlers

NotifyInvokers::NotifyHandler::NotifyHandler(NotifyInvokers& client, const TypeInfo* route_type,
                                             std::int32_t route_id, Callback cb, BinaryCallback cbb,
                                             bool recursion)
    : client_(client),
      route_type_(route_type),
      route_id_(route_id),
      recursion_(recursion),
      is_binary_(cbb != nullptr),
      callback_(std::move(cb)),
      callback_bin_(std::move(cbb)) {
    AsSynchronizedDisposing();
}

void NotifyInvokers::NotifyHandler::Disposing() {
    {
        const std::scoped_lock lock(client_.lock_);
        for (Handlers& handlers : client_.push_handler_.Values())
            std::erase_if(handlers, [this](const Ref<NotifyHandler>& one) { return one.Get() == this; });
    }
    callback_.SetValue(nullptr);
    callback_bin_.SetValue(nullptr);
}

// ---- Registration

Ref<NotifyInvokers::NotifyHandler> NotifyInvokers::CreatePushHandler(const TypeInfo* route_type,
                                                                     std::int32_t route_id, Callback cb,
                                                                     BinaryCallback cbb, bool recursion) {
    return MakeRef<NotifyHandler>(*this, route_type, route_id, std::move(cb), std::move(cbb), recursion);
}

Ref<NotifyInvokers::NotifyHandler> NotifyInvokers::ListenPush(const TypeInfo* route_type,
                                                              std::int32_t route_id, Callback cb,
                                                              BinaryCallback cbb, bool recursion_base_type) {
    const IExternalizableFactory& factory = *codec_->Factory();
    if (route_type != nullptr) {
        route_id = factory.GetTypeID(*route_type);
    } else if (route_id != kEveryPush) {
        route_type = factory.GetType(route_id);
    }
    std::vector<std::int32_t> routes{route_id};
    // A handler of every push gets the pushes of derived types already.
    if (recursion_base_type && route_type != nullptr && route_id != kEveryPush) {
        std::vector<Ref<const TypeCodec>> derived;
        IOUtil::GetAllSubTypes(factory, *route_type, derived);
        for (const Ref<const TypeCodec>& codec : derived) {
            // Types without an id are never pushed.
            if (codec->MessageID != kEveryPush) routes.push_back(codec->MessageID);
        }
    }
    Ref<NotifyHandler> handler =
        CreatePushHandler(route_type, route_id, std::move(cb), std::move(cbb), recursion_base_type);
    const std::scoped_lock lock(lock_);
    for (const std::int32_t route : routes) {
        push_handler_.TryAdd(route, {});
        push_handler_.Find(route)->push_back(handler);
    }
    return handler;
}

void NotifyInvokers::ClearPush() {
    HashMap<std::int32_t, Handlers> cleared;
    {
        const std::scoped_lock lock(lock_);
        std::swap(cleared, push_handler_);
    }
    for (const Handlers& handlers : cleared.Values()) {
        for (const Ref<NotifyHandler>& handler : handlers) handler->Dispose();
    }
}

// ---- Pushes

template <class Call>
void NotifyInvokers::Dispatch(std::int32_t route, Call call) {
    const auto handlers = CollectionObjectPool<Ref<NotifyHandler>>::AllocList();
    {
        const std::scoped_lock lock(lock_);
        for (const std::int32_t id : {kEveryPush, route}) {
            if (const Handlers* const found = push_handler_.Find(id)) handlers->AddRange(*found);
        }
    }
    for (const Ref<NotifyHandler>& handler : *handlers) {
        if (!handler->IsDisposed()) call(*handler);
    }
}

void NotifyInvokers::Notify(const Ref<Object>& msg) {
    if (msg == nullptr) return;
    const TypeCodec* const codec = codec_->Factory()->GetCodec(msg->GetType());
    if (codec == nullptr) return;
    Dispatch(codec->MessageID, [&](const NotifyHandler& handler) {
        if (handler.IsBinary()) {
            handler.InvokeBin(codec_->EncodeBinary(*msg, *codec));
        } else {
            handler.Invoke(msg);
        }
    });
}

void NotifyInvokers::Notify(const BinaryMessage& msg) {
    const TypeCodec* const codec = msg.HasRoute() ? codec_->Factory()->GetCodec(msg.Route()) : nullptr;
    if (codec == nullptr) return;
    Dispatch(msg.Route(), [&](const NotifyHandler& handler) {
        if (handler.IsBinary()) {
            handler.InvokeBin(msg);
        } else {
            handler.Invoke(codec_->DecodeBinary(msg, *codec));
        }
    });
}

}  // namespace Varnis::IO::Utils
