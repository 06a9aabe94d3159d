#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Varnis {

// A child process. Copies stand for the same process, which goes on when all of them are destroyed.
class Process {
public:
    // `command` is the program, looked up as a shell would, and its arguments, which no shell reads. Raises
    // IOException when the program can't be started.
    static Process Start(const std::vector<std::string>& command);

    int Id() const { return id_; }

    // Calls `listener` with the exit code when the process has ended, at once if it has; else on a thread of
    // its own. A process ended by a signal has 128 and the signal's number.
    void OnExited(std::function<void(int exitCode)> listener) const;

private:
    struct State;
    Process(int id, std::shared_ptr<State> state) : id_(id), state_(std::move(state)) {}

    int id_;
    std::shared_ptr<State> state_;
};

}  // namespace Varnis
