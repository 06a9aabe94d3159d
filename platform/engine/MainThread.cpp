#include "platform/engine/MainThread.h"

#include <iostream>
#include <unistd.h>

namespace Engine {

namespace {

void PrintError(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        std::cerr << "Error on the main thread: " << exception.what() << std::endl;
    } catch (...) {
        std::cerr << "Error on the main thread" << std::endl;
    }
}

}  // namespace

MainThread::MainThread() : thread_(std::this_thread::get_id()), id_(::gettid()) {}

void MainThread::Post(Action action) {
    const std::lock_guard lock(mutex_);
    if (!closed_) posted_.push_back(std::move(action));
}

void MainThread::Report(std::exception_ptr error) noexcept {
    try {
        // A copy, since the handler may replace itself.
        if (const ErrorHandler handler = errorHandler_) {
            handler(error);
        } else {
            PrintError(error);
        }
    } catch (...) {
        // The error handler itself failed, and there is nothing left to report that to.
    }
}

void MainThread::RunPosted() {
    {
        const std::lock_guard lock(mutex_);
        running_.swap(posted_);
    }
    for (std::size_t i = 0; i < running_.size() && !closed_; ++i) Call(running_[i]);
    running_.clear();
}

void MainThread::Close() {
    std::vector<Action> dropped;
    {
        const std::lock_guard lock(mutex_);
        closed_ = true;
        dropped.swap(posted_);
    }
    // The handler may refer to objects that are destroyed before the frame that closes the loop has ended.
    errorHandler_ = nullptr;
}

}  // namespace Engine
