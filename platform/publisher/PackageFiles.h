#pragma once

#include <memory>

#include "platform/engine/JavaSide.h"

namespace Publisher {

// Stands for the Java class that reads files in the installed package of the app. It finds files below the
// packaged data of the current application, and none elsewhere. Its methods can be called from any thread.
std::shared_ptr<Engine::IJavaClass> PlayPackageFiles();

}  // namespace Publisher
