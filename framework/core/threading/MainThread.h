#pragma once

#include <functional>

namespace Varnis::MainThread {

// True on the thread that runs the frame loop; false everywhere while there is none.
bool IsCurrent() noexcept;

// Runs `action` on the main thread at the beginning of the next frame. Drops it when there is no frame loop.
void Post(std::function<void()> action);

}  // namespace Varnis::MainThread
