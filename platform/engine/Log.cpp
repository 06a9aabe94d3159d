#include "platform/engine/Log.h"

#include <algorithm>
#include <execinfo.h>
#include <iostream>
#include <iterator>

#include "platform/engine/MainThread.h"
#include "platform/engine/PrintedLog.h"

namespace Engine {

namespace {

// The calls that led to Log::Write, without it and this function.
[[gnu::noinline]] std::vector<void*> CallsOfWriter() {
    constexpr int kOwn = 2;
    void* calls[64];
    const int count = backtrace(calls, std::size(calls));
    return std::vector<void*>(calls + std::min(kOwn, count), calls + count);
}

}  // namespace

void Log::Write(LogLevel level, const std::string& text, const std::string& stack) {
    const std::string whole = stack.empty() ? text : text + "\n" + stack;
    if (output_ != nullptr) {
        output_(level, whole);
    } else if (IsPrinted(level)) {
        // Written in one piece, so that lines of several threads do not mix.
        (level == LogLevel::Information ? std::cout : std::cerr) << whole + "\n" << std::flush;
    }
    written_(level, text);

    // Finding the calls takes time, so skip it when there is no listener for them.
    const bool isForMainThread = !mainThreadMessages_->IsEmpty();
    if (!isForMainThread && messages_.IsEmpty()) return;
    LogMessage message{level, text, stack, CallsOfWriter()};
    messages_(message);
    if (isForMainThread) TellMainThread(std::move(message));
}

void Log::TellMainThread(LogMessage message) {
    const std::shared_ptr<MainThread> mainThread = mainThread_.lock();
    if (mainThread == nullptr) return;
    if (mainThread->IsCurrent()) return (*mainThreadMessages_)(message);
    mainThread->Post(
        [listeners = mainThreadMessages_, message = std::move(message)] { (*listeners)(message); });
}

}  // namespace Engine
