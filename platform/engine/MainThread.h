#pragma once

#include <exception>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "base/events/Event.h"

namespace Engine {

// The thread that runs the frames: the one on which the FrameLoop was made. Threads that may outlive the loop
// share this object.
class MainThread {
public:
    using Action = std::function<void()>;
    using ErrorHandler = std::function<void(std::exception_ptr)>;

    MainThread();
    MainThread(const MainThread&) = delete;
    MainThread& operator=(const MainThread&) = delete;

    // Runs `action` at the beginning of the next frame, after everything that was posted before. From any
    // thread. When the loop is gone, the action is destroyed without running.
    void Post(Action action);

    // From any thread.
    bool IsCurrent() const noexcept { return std::this_thread::get_id() == thread_; }
    // The system's number of the thread. From any thread.
    int Id() const noexcept { return id_; }

    // Sets the function that receives exceptions of callbacks, posted actions and step routines. Without it,
    // they are printed to the standard error output. Main thread only, like all functions below.
    void SetErrorHandler(ErrorHandler handler) { errorHandler_ = std::move(handler); }
    void Report(std::exception_ptr error) noexcept;

    // Calls `function`, and reports its exception, if any.
    template <class Function>
    void Call(Function&& function) noexcept {
        try {
            function();
        } catch (...) {
            Report(std::current_exception());
        }
    }
    // Calls all listeners of `event`, and reports their exceptions. One does not keep the others from being
    // called.
    void Raise(const Varnis::Event<>& event) {
        event.CallEach([this](std::exception_ptr error) { Report(std::move(error)); });
    }

private:
    friend struct LoopState;

    void RunPosted();
    void Close();

    const std::thread::id thread_;
    const int id_;
    ErrorHandler errorHandler_;

    std::mutex mutex_;
    bool closed_ = false;         // written by the main thread only, under the mutex
    std::vector<Action> posted_;  // under the mutex
    std::vector<Action> running_;
};

}  // namespace Engine
