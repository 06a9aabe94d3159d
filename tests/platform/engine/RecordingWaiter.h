#pragma once

#include <exception>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "platform/engine/Waiter.h"

namespace Engine {

using Names = std::vector<std::string>;

// Writes its name into the log when its wait ends: with "!" after an error, with "~" if the loop has ended.
class RecordingWaiter final : public Waiter {
public:
    RecordingWaiter(Names& log, std::string name, std::function<void()> then = nullptr)
        : log_(log), name_(std::move(name)), then_(std::move(then)) {}

private:
    void OnWaitEnded(std::exception_ptr error) override {
        log_.push_back(error ? name_ + "!" : name_);
        if (const auto then = then_) then();
    }
    void OnWaitAbandoned() noexcept override { log_.push_back(name_ + "~"); }

    Names& log_;
    const std::string name_;
    const std::function<void()> then_;
};

}  // namespace Engine
