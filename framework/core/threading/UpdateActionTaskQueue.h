#pragma once

#include <functional>
#include <string>

#include "framework/core/base/Disposable.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/threading/DrainQueue.h"

namespace Varnis::Threading {

// Brings actions from any thread to the one that calls Update. Only QueueTask may be called by other threads.
//
// An action that fails ends the update or the Dispose that runs it: its error reaches the caller, and the
// actions behind it are lost.
class UpdateActionTaskQueue : public Disposable {
public:
    UpdateActionTaskQueue() : UpdateActionTaskQueue("UpdateActionTaskQueue") {}

    // Lends temporary lists to code that runs in an update.
    SingleThreadCollectionPool& ObjectPool() noexcept { return pool_; }

    // Raises ObjectDisposedException after Dispose.
    void QueueTask(std::function<void()> action);

    // Runs everything that is pending now, in order. What is queued meanwhile waits for the next update.
    virtual void Update();

protected:
    // The name of the derived class, for errors.
    explicit UpdateActionTaskQueue(std::string name) : name_(std::move(name)) {}

    // Runs what is pending a last time.
    void Disposing() override;

private:
    const std::string name_;
    SingleThreadCollectionPool pool_;
    DrainQueue<std::function<void()>> actions_;
};

}  // namespace Varnis::Threading
