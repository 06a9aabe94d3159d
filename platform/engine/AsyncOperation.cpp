#include "platform/engine/AsyncOperation.h"

#include <utility>

#include "platform/engine/FrameLoop.h"

namespace Engine {

AsyncOperation::AsyncOperation(const FrameLoop& loop) : mainThread_(loop.MainThread()) {}

Varnis::Subscription AsyncOperation::OnCompleted(std::function<void()> listener) {
    if (!IsDone()) return completed_.Subscribe(std::move(listener));
    mainThread_->Call(listener);
    return nullptr;
}

void AsyncOperation::Complete() {
    const std::shared_ptr<AsyncOperation> self = shared_from_this();
    done_ = true;
    mainThread_->Raise(completed_);
}

}  // namespace Engine
