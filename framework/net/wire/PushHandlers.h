#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/stream/BinaryMessage.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::WireClient {

class PushHandlers;

// One who listens for the pushes of a connector, in its updates. May outlive it.
class PushHandler {
public:
    // One of the two callbacks is there.
    struct Listening {
        std::int32_t Route = 0;
        // Hears the pushes of all derived types, too.
        bool IsRecursion = false;
        // Only the first push.
        bool IsOnce = false;
        std::function<void(const Ref<Object>& push)> Callback;
        std::function<void(const IO::BinaryMessage& push)> BinaryCallback;
    };

    PushHandler(std::weak_ptr<PushHandlers> owner, Listening listening);

    std::int32_t Route() const noexcept { return route_; }
    bool IsBinary() const noexcept { return isBinary_; }
    bool IsRecursion() const noexcept { return isRecursion_; }

    // True when it hears nothing any more.
    bool IsClear() const noexcept { return isClear_; }
    // Hears nothing any more, not even what has arrived already. Keeps its place, so the connector does not
    // take its pushes for unheard.
    void Dispose();
    // The same, and gives up its place.
    void Clear();

    void Invoke(const Ref<Object>& push);
    void InvokeBin(const IO::BinaryMessage& push);

private:
    // What to call now. Null when there is nothing.
    std::shared_ptr<const Listening> Take();

    const std::weak_ptr<PushHandlers> owner_;
    const std::int32_t route_;
    const bool isRecursion_;
    const bool isBinary_;
    std::atomic<bool> isClear_{false};
    // Shared with a call that is running and may end this handler.
    std::shared_ptr<const Listening> listening_;
};

// Who listens for which push. Any thread.
class PushHandlers : public std::enable_shared_from_this<PushHandlers> {
public:
    using List = std::vector<Ref<PushHandler>>;

    explicit PushHandlers(Ref<const IO::IExternalizableFactory> codec) : codec_(std::move(codec)) {}

    // KeyNotFoundException when derived types are wanted of a route that the codec does not know.
    Ref<PushHandler> Listen(PushHandler::Listening listening);
    void Remove(const PushHandler& handler);
    void Clear();

    // In the order in which they came.
    List HandlersOf(std::int32_t route) const;

private:
    // The route and, if wanted, those of all derived types.
    std::vector<std::int32_t> RoutesOf(std::int32_t route, bool isRecursion) const;

    const Ref<const IO::IExternalizableFactory> codec_;
    mutable std::mutex lock_;
    HashMap<std::int32_t, List> handlers_;
};

}  // namespace Varnis::WireClient
