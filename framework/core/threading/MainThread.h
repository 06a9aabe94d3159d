#pragma once

#include <functional>
#include <memory>

#include "platform/engine/MainThread.h"

// The thread that runs the game's frame loop, for code that does not know the loop itself.
namespace Varnis::MainThread {

// Called by the main thread when its frame loop is made, and with null when there is none any more.
void Set(std::shared_ptr<Engine::MainThread> thread);

// Whether there is a frame loop. Any thread may call this and the functions below.
bool Exists() noexcept;

// False everywhere while there is no frame loop.
bool IsCurrent() noexcept;

// Runs `action` on the main thread at the beginning of the next frame. It is destroyed without having run
// when the frame loop is gone.
void Post(std::function<void()> action);

}  // namespace Varnis::MainThread
