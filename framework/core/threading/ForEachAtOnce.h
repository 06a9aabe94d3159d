#pragma once

#include <algorithm>
#include <cstddef>
#include <exception>
#include <iterator>
#include <limits>
#include <mutex>
#include <thread>
#include <vector>

#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"

namespace Varnis {

// Calls work(item) for all items, in their order and several at a time; one processor stays free for others.
// Returns when all calls have ended. After an error no further call begins, and the error is raised; of
// several errors it is that of the earliest item.
template <class Items, class Work>
void ForEachAtOnce(Items& items, const Work& work) {
    std::mutex lock;
    auto next = std::begin(items);
    std::size_t number = 0;
    std::exception_ptr failure;
    std::size_t failed = std::numeric_limits<std::size_t>::max();
    const auto help = [&] {
        std::unique_lock guard(lock);
        while (!failure && next != std::end(items)) {
            auto& item = *next++;
            const std::size_t current = number++;
            guard.unlock();
            std::exception_ptr error;
            try {
                work(item);
            } catch (...) {
                error = std::current_exception();
            }
            guard.lock();
            if (error && current < failed) {
                failure = error;
                failed = current;
            }
        }
    };
    std::vector<Task<>> helpers;
    for (unsigned i = std::max(std::thread::hardware_concurrency(), 2u); i > 1; --i)
        helpers.push_back(ThreadPool::Run(help));
    for (const Task<>& helper : helpers) TaskExt::WaitForResult(helper);
    if (failure) std::rethrow_exception(failure);
}

}  // namespace Varnis
