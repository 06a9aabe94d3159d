#include "framework/core/await/Process.h"

#include <cerrno>
#include <cstring>
#include <mutex>
#include <optional>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"

extern char** environ;

namespace Varnis {

struct Process::State {
    std::mutex lock;
    std::optional<int> exitCode;
    std::vector<std::function<void(int)>> listeners;

    void Watch(int id) {
        int status = 0;
        while (waitpid(id, &status, 0) < 0 && errno == EINTR) {
        }
        std::unique_lock guard(lock);
        exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
        const auto waiting = std::move(listeners);
        guard.unlock();
        for (const auto& listener : waiting) {
            try {
                listener(*exitCode);
            } catch (...) {
                ExceptionExt::PrintStackTrace(std::current_exception());
            }
        }
    }
};

Process Process::Start(const std::vector<std::string>& command) {
    if (command.empty()) throw ArgumentException("There is no program to start.");
    std::vector<char*> arguments;
    for (const std::string& argument : command) arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);

    pid_t id = 0;
    const int error = posix_spawnp(&id, arguments[0], nullptr, nullptr, arguments.data(), environ);
    if (error != 0) throw IOException("Cannot start " + command[0] + ": " + std::strerror(error));

    auto state = std::make_shared<State>();
    std::thread([state, id] { state->Watch(id); }).detach();
    return Process(id, std::move(state));
}

void Process::OnExited(std::function<void(int exitCode)> listener) const {
    std::unique_lock guard(state_->lock);
    if (!state_->exitCode) {
        state_->listeners.push_back(std::move(listener));
        return;
    }
    guard.unlock();
    listener(*state_->exitCode);
}

}  // namespace Varnis
