/*
 * Drives a tree from its top: each tick runs the queued tasks, then the timers, then the nodes.
 * Errors from all three end up in InvokeError of the stage.
 */
#include "zone/channel/MetaStage.h"

#include "framework/core/log/LoggerFactory.h"

namespace Varnis::Meta::Layout {

MetaStage::MetaStage() {
    const auto report = [this](const std::exception_ptr& error) { InvokeError(error); };
    tasks_.OnError.Add(report);
    timer_tasks_.OnError.Add(report);
}

const Ref<Log::Logger>& MetaStage::Log() const {
    // Not made in the constructor, where the object does not have its final class yet.
    if (log_ == nullptr) log_ = Log::LoggerFactory::GetLogger(ClassNameOf(typeid(*this)));
    return log_;
}

template <class Action>
void MetaStage::Guard(Action action) {
    try {
        action();
    } catch (...) {
        InvokeError(std::current_exception());
    }
}

void MetaStage::MainUpdate(std::int32_t intervalMS) {
    currentIntervalMS_ = intervalMS;
    currentIntervalSEC_ = 1000.0F / static_cast<float>(intervalMS);
    tasks_.ProcessMessages([](const std::function<void()>& action) { action(); });
    // Guarded apart from the tree, so that an error in a timer does not cost the nodes their tick.
    Guard([&] { timer_tasks_.Update(intervalMS); });
    Guard([&] { InternalUpdate(intervalMS); });
}

void MetaStage::Disposing() {
    Guard([&] {
        tasks_.Clear();
        timer_tasks_.Dispose();
        // Comes before the pool is disposed of, since children can still reach it through
        // ObjectPool() while they go.
        MetaObjectContainer::Disposing();
        objectPool_.Dispose();
    });
}

}  // namespace Varnis::Meta::Layout
