#include "framework/net/IOThreads.h"

#include <array>
#include <asio/executor_work_guard.hpp>
#include <atomic>
#include <thread>

#include "framework/core/threading/Task.h"

namespace Varnis::Net {

namespace {

// Several contexts, so that one slow listener does not hold up every connection. One context with several
// threads would wake them in turn for each packet.
constexpr std::size_t kContexts = 4;

struct Worker {
    Worker() {
        std::thread([this] { Run(); }).detach();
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

    asio::io_context Context{1};
    asio::executor_work_guard<asio::io_context::executor_type> Work{Context.get_executor()};
};

}  // namespace

asio::io_context& IOContext() {
    static auto& workers = *new std::array<Worker, kContexts>();
    static std::atomic<std::size_t> next{0};
    return workers[next++ % kContexts].Context;
}

}  // namespace Varnis::Net
