#pragma once

#include <chrono>

#include "framework/core/threading/Task.h"
#include "platform/engine/Application.h"
#include "tests/framework/core/threading/StepUntil.h"

namespace Quen {

// Frames of the running application, for fixtures that have one.
class AppFrames {
protected:
    static void Frame() { Engine::Application::Current().Loop().Step(std::chrono::milliseconds(10)); }
    template <class Condition>
    static void Until(Condition condition) {
        Varnis::StepUntil(condition, Frame);
    }
    template <class T>
    static T Result(Varnis::Task<T> task) {
        Until([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
};

}  // namespace Quen
