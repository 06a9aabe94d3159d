#pragma once

#include <cstdint>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/AtomicReference.h"
#include "framework/core/threading/Monitor.h"
#include "framework/io/codec/IOStreamPool.h"

namespace Varnis::IO::Utils {

// Passes on what a server sends without being asked (a push) to the handlers registered for it. A push
// arrives as an object or as bytes; each handler gets it in the form that it wants.
//
//     const auto handler = invokers.ListenPush(&TypeOf<MailNotify>(), 0, OnMail, nullptr, false);
//     …
//     handler->Dispose();
//
// Any thread may call any of this if the pool is one for several threads. Handlers run on the thread that
// calls Notify, and no lock is held meanwhile.
class NotifyInvokers {
public:
    using Callback = Listener<const Ref<Object>&>;
    using BinaryCallback = Listener<const BinaryMessage&>;

    // One registration. It lasts until it is disposed.
    class NotifyHandler : public Disposable {
    public:
        NotifyHandler(NotifyInvokers& client, const TypeInfo* route_type, std::int32_t route_id, Callback cb,
                      BinaryCallback cbb, bool recursion);

        // The type and id of the pushes that the handler gets. An id of 0 stands for every push.
        std::int32_t RouteID() const noexcept { return route_id_; }
        const TypeInfo* RouteType() const noexcept { return route_type_; }
        // Whether the handler also gets pushes of derived types.
        bool IsRecursion() const noexcept { return recursion_; }
        bool IsBinary() const noexcept { return is_binary_; }

        // These do nothing once the handler is disposed.
        void Invoke(const Ref<Object>& message) const { callback_.Value()(message); }
        void InvokeBin(const BinaryMessage& message) const { callback_bin_.Value()(message); }

    protected:
        void Disposing() override;

    private:
        NotifyInvokers& client_;
        const TypeInfo* const route_type_;
        const std::int32_t route_id_;
        const bool recursion_;
        const bool is_binary_;
        Concurrent::AtomicReference<Callback> callback_;
        Concurrent::AtomicReference<BinaryCallback> callback_bin_;
    };

    explicit NotifyInvokers(Ref<IOStreamPool> codec) : codec_(std::move(codec)) {}
    // Disposes all handlers.
    virtual ~NotifyInvokers() { ClearPush(); }
    NotifyInvokers(const NotifyInvokers&) = delete;
    NotifyInvokers& operator=(const NotifyInvokers&) = delete;

    // Registers a handler for the pushes of a type or, if `route_type` is null, of an id. With neither, or
    // with a type that has no id, the handler gets every push. `cbb` gets the bytes; if it is null, `cb` gets
    // the object. With `recursion_base_type` the handler also gets the pushes of all derived types that the
    // codec knows.
    Ref<NotifyHandler> ListenPush(const TypeInfo* route_type, std::int32_t route_id, Callback cb,
                                  BinaryCallback cbb, bool recursion_base_type);

    // Calls the handlers of every push, then those of this push's type, each in the order of registration. A
    // handler that is disposed meanwhile is not called; one that is added meanwhile waits for the next push.
    // A handler that throws ends the call, and its error reaches the caller.
    //
    // A push that the codec does not know is dropped.
    void Notify(const Ref<Object>& msg);
    // Each handler gets an object of its own.
    void Notify(const BinaryMessage& msg);

    void ClearPush();

protected:
    // For derived classes with handlers of their own kind.
    virtual Ref<NotifyHandler> CreatePushHandler(const TypeInfo* route_type, std::int32_t route_id,
                                                 Callback cb, BinaryCallback cbb, bool recursion);

private:
    template <class Call>
    void Dispatch(std::int32_t route, Call call);

    using Handlers = std::vector<Ref<NotifyHandler>>;

    const Ref<IOStreamPool> codec_;
    Monitor lock_;
    HashMap<std::int32_t, Handlers> push_handler_;
};

}  // namespace Varnis::IO::Utils
