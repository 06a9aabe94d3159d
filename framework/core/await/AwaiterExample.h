#pragma once

#include <string>

#include "framework/core/log/Logger.h"
#include "framework/core/threading/Task.h"
#include "platform/engine/FrameLoop.h"

namespace Global::Common::CoroutineAwaiter {

// Every kind of wait, one after the other, with the time that each one took. Shown by ./play.
class AwaiterExample {
public:
    // `configuration` is the address of a text file.
    AwaiterExample(Engine::FrameLoop& loop, std::string configuration)
        : loop_(loop), configuration_(std::move(configuration)) {}

    // The example has to live until the task has ended.
    Varnis::Task<> Start();

private:
    Engine::FrameLoop& loop_;
    std::string configuration_;
};

}  // namespace Global::Common::CoroutineAwaiter
