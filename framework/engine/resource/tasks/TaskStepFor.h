#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <utility>

#include "framework/engine/resource/objects/IWrapGO.h"
#include "framework/engine/resource/pool/Pooled.h"
#include "framework/engine/resource/tasks/ITaskStep.h"
#include "framework/engine/resource/world/WorldSystem.h"

namespace Code::System::Resource {

// Base of steps whose result is a `Wrap`. Keeps the result until its receiver gets it. The receiver is called
// once: with the serial of the task and the result, or with 0 and null when there is no result.
template <class Wrap>
class TaskStepFor : public ITaskStep {
public:
    using Result = Pool::Pooled<Wrap>;
    using CompletedHandler = std::function<void(std::int64_t serial, const Result& wrap)>;

    const std::string& Url() const final { return url_; }
    bool IsCompleted() const override { return isCompleted_; }

    // Without a receiver, the result stays here until the step is cleared.
    void Invoke(std::int64_t serial) override {
        if (callback_) Tell(serial, std::exchange(wrap_, nullptr));
    }

    void Clear() override {
        isCompleted_ = false;
        if (const Result wrap = std::exchange(wrap_, nullptr)) {
            if constexpr (std::derived_from<Wrap, IWrapGO>) {
                wrap->CacheOrClear(0);
            } else {
                wrap.Dispose();
            }
        }
        Tell(0, nullptr);
    }

protected:
    void Init(CompletedHandler callback, std::string url) {
        url_ = std::move(url);
        callback_ = std::move(callback);
    }
    void Complete(Result wrap) {
        wrap_ = std::move(wrap);
        isCompleted_ = true;
    }
    const Result& Made() const noexcept { return wrap_; }

private:
    void Tell(std::int64_t serial, const Result& wrap) {
        if (const auto callback = std::exchange(callback_, nullptr))
            World::WorldSystem::Call([&] { callback(serial, wrap); });
    }

    std::string url_;
    CompletedHandler callback_;
    Result wrap_;
    bool isCompleted_ = false;
};

}  // namespace Code::System::Resource
