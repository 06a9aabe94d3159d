#pragma once

#include <utility>

#include "framework/core/base/Disposable.h"
#include "framework/core/pool/AllocWrap.h"
#include "framework/core/pool/ConcurrentObjectPool.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"

namespace Varnis::WireClient {

// Lends out packages of one codec, on any thread. A package goes back at the end of its holder's scope. It is
// only reused if ObjectPools is switched on, which it is not by default.
class MessagePool : public Disposable {
public:
    explicit MessagePool(const Ref<const IO::IExternalizableFactory>& codec)
        : send_(Create<Wire::SendMessage>(codec)), recv_(Create<Wire::RecvMessage>(codec)) {}

    AllocWrap<Wire::SendMessage> AllocSend() { return {send_->Get(), send_}; }
    AllocWrap<Wire::RecvMessage> AllocRecv() { return {recv_->Get(), recv_}; }

protected:
    void Disposing() override {
        send_->Clear();
        recv_->Clear();
    }

private:
    template <class Message>
    static Ref<ObjectPool<Message>> Create(const Ref<const IO::IExternalizableFactory>& codec) {
        return MakeRef<ConcurrentObjectPool<Message>>(
            [codec](auto&) { return MakeRef<Message>(codec); }, nullptr,
            [](auto&, const Ref<Message>& message) { message->Reset(); });
    }

    const Ref<ObjectPool<Wire::SendMessage>> send_;
    const Ref<ObjectPool<Wire::RecvMessage>> recv_;
};

}  // namespace Varnis::WireClient
