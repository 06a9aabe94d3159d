#pragma once

#include <functional>
#include <string>
#include <utility>

#include "framework/scripts/EventHost.h"

namespace Varnis::EventTrigger {

// A host that writes down all that its events do: which trigger starts them, which conditions hold, each
// action, and each variable that gets another value. For tools and tests.
class EventDiary : public EventHost {
public:
    // `write` gets one line at a time, without a line break.
    EventDiary(std::string name, std::function<void(const std::string&)> write, Random random = Random())
        : EventHost(std::move(name), std::move(random)), write_(std::move(write)) {}

    void SetEnvironmentVar(const Text& key, const Value& value) override;

    void OnTriggered(const EventExecutor& event, const Ref<Data::AbstractTrigger>& trigger) override;
    void OnTested(const EventExecutor& event, const Data::AbstractCondition& condition, bool holds) override;
    void OnDoing(const EventExecutor& event, const Data::AbstractAction& action) override;
    void OnLocalVar(const EventExecutor& event, const Text& key, const Value& value) override;
    void OnFailed(const std::exception_ptr& error) override;

private:
    std::function<void(const std::string&)> write_;
};

}  // namespace Varnis::EventTrigger
