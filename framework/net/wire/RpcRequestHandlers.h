#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/BinaryMessage.h"

namespace Varnis::WireClient {

class RpcRequestHandlers;

// Sends the answer to a server's request; at any later time, too. Once. Main thread.
using RpcReply = std::function<void(const Ref<Object>& response)>;
using RpcBinaryReply = std::function<void(const IO::BinaryMessage& response)>;

// One who answers requests of the server, in the updates of a connector. May outlive it.
class RpcRequestHandler {
public:
    // True when it takes the request; whoever comes later is not asked then.
    using Callback = std::function<bool(const Ref<Object>& request, const RpcReply& reply)>;
    using BinaryCallback = std::function<bool(const IO::BinaryMessage& request, const RpcBinaryReply& reply)>;

    // One of the two callbacks is there.
    RpcRequestHandler(std::weak_ptr<RpcRequestHandlers> owner, Callback callback,
                      BinaryCallback callback_bin);

    bool IsBinary() const noexcept { return isBinary_; }
    // True when it takes nothing any more.
    bool IsClear() const noexcept { return isClear_; }
    void Dispose();
    // The same, and leaves the connector's list.
    void Clear();

    bool Invoke(const Ref<Object>& request, const RpcReply& reply) const;
    bool InvokeBin(const IO::BinaryMessage& request, const RpcBinaryReply& reply) const;

private:
    const std::weak_ptr<RpcRequestHandlers> owner_;
    const bool isBinary_;
    std::atomic<bool> isClear_{false};
    // Shared with a call that is running and may end this handler.
    std::shared_ptr<const Callback> callback_;
    std::shared_ptr<const BinaryCallback> callbackBin_;
};

// In the order in which they came. Any thread.
class RpcRequestHandlers : public std::enable_shared_from_this<RpcRequestHandlers> {
public:
    using List = std::vector<Ref<RpcRequestHandler>>;

    Ref<RpcRequestHandler> Add(RpcRequestHandler::Callback callback,
                               RpcRequestHandler::BinaryCallback callback_bin);
    void Remove(const RpcRequestHandler& handler);
    void Clear();
    List All() const;

private:
    mutable std::mutex lock_;
    List handlers_;
};

}  // namespace Varnis::WireClient
