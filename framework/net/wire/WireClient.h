#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <utility>

#include "framework/core/threading/DrainQueue.h"
#include "framework/net/wire/WireConnector.h"

namespace Varnis::WireClient {

// The connector that programs use. Its callbacks run within Update.
class WireClient : public WireConnector {
public:
    static constexpr std::int32_t REQUEST_TIMER_TICK_MS = 3000;

    // `name` is that of its logger.
    explicit WireClient(Ref<const IO::IExternalizableFactory> codec, std::string name = {})
        : WireConnector(std::move(codec), std::move(name), REQUEST_TIMER_TICK_MS) {}
    // Callbacks that still wait are never called, unless the client was disposed before.
    ~WireClient() override { Adapter()->Dispose(); }

    void QueueTask(std::function<void()> action) override { tasks_.Enqueue(std::move(action)); }
    void Invoke(std::function<void()> action) { QueueTask(std::move(action)); }

protected:
    void UpdateTask() override;
    void CleanTask() override { UpdateTask(); }

private:
    // The tasks of this update that have not run yet. If one of them disposes the connector, the others run
    // before Dispose returns.
    struct DueTasks : std::deque<std::function<void()>> {
        void Add(std::function<void()> task) { push_back(std::move(task)); }
    };

    std::function<void()> NextTask();

    DrainQueue<std::function<void()>> tasks_;
    std::mutex dueLock_;
    DueTasks due_;
};

}  // namespace Varnis::WireClient
