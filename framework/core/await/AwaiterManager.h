#pragma once

#include <memory>
#include <string_view>

#include "platform/engine/scene/SceneSingleton.h"

namespace Global::Common::CoroutineAwaiter {

// Ties the tasks of the process to its frame loop. The first wait of the main thread makes it. If another
// thread may be the first to wait, call Instance as soon as there is an application. Threads that complete
// tasks of the main thread have to end before the application does; otherwise waiting coroutines are
// destroyed on them.
class AwaiterManager : public SceneSingleton<AwaiterManager> {
public:
    static constexpr std::string_view kFullTypeName = "Global.Common.CoroutineAwaiter.AwaiterManager";
    using SceneSingleton::SceneSingleton;

    // Where work for the main thread is posted.
    const std::shared_ptr<Engine::MainThread>& EngineContext() const { return engineContext_; }
    int EngineThreadID() const { return engineContext_->Id(); }

private:
    void Init() override;
    void OnDestroyed() override;

    std::shared_ptr<Engine::MainThread> engineContext_;
};

}  // namespace Global::Common::CoroutineAwaiter
