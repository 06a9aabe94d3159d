#pragma once

#include <memory>

#include "platform/engine/JavaSide.h"

namespace Publisher {

// Plays the class that reads the files in the installed package of the app. It finds those below the
// packaged data of the present application, and none elsewhere. Its methods can be called from any thread.
std::shared_ptr<Engine::IJavaClass> PlayPackageFiles();

}  // namespace Publisher
