#pragma once

#include <memory>
#include <mutex>
#include <string_view>
#include <utility>

#include "platform/engine/JavaSide.h"
#include "platform/engine/MainThread.h"

namespace Varnis::Engine3D_Android {

// A class on the Java side of the running application. It is opened on first use.
class JavaClass {
public:
    using Begin = void (*)(Engine::IJavaSide& java, const Engine::IJavaClass& opened);

    // `begin` is called each time the class has been opened, before anything else uses it. This happens once
    // for each application.
    explicit JavaClass(std::string_view name, Begin begin = nullptr) : name_(name), begin_(begin) {}

    // Raises a JavaError when there is no such class. Any thread may call this. If the class is open already,
    // only the main thread checks whether it still belongs to the running application.
    std::shared_ptr<Engine::IJavaClass> Get();

private:
    const std::string_view name_;
    const Begin begin_;
    std::mutex mutex_;
    // These three are guarded by the mutex.
    std::shared_ptr<Engine::MainThread> mainThread_;  // of the application for which the class was opened
    std::weak_ptr<Engine::IJavaSide> java_;
    std::shared_ptr<Engine::IJavaClass> class_;
};

}  // namespace Varnis::Engine3D_Android
