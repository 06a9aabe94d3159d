#include "framework/net/IOThreads.h"

#include <asio/executor_work_guard.hpp>
#include <thread>

#include "framework/core/threading/Task.h"

namespace Varnis::Net {

namespace {

// So that one listener that is slow does not hold up every connection.
constexpr int kThreads = 4;

struct Threads {
    Threads() {
        for (int i = 0; i < kThreads; ++i) std::thread([this] { Run(); }).detach();
    }

    void Run() {
        while (true) {
            try {
                Context.run();
            } catch (...) {
                ReportTaskFailure(std::current_exception());
            }
        }
    }

    asio::io_context Context{kThreads};
    asio::executor_work_guard<asio::io_context::executor_type> Work{Context.get_executor()};
};

}  // namespace

asio::io_context& IOContext() {
    static auto& threads = *new Threads();
    return threads.Context;
}

}  // namespace Varnis::Net
