#pragma once

#include <memory>
#include <mutex>
#include <string_view>
#include <utility>

#include "platform/engine/JavaSide.h"
#include "platform/engine/MainThread.h"

namespace Varnis::Engine3D_Android {

// A class on the Java side of the present application. It is opened when it is first needed.
class JavaClass {
public:
    using Begin = void (*)(Engine::IJavaSide& java, const Engine::IJavaClass& opened);

    // `begin` is called once it is open, before anybody else uses it.
    explicit JavaClass(std::string_view name, Begin begin = nullptr) : name_(name), begin_(begin) {}

    // A JavaError when there is none. Any thread may ask, and gets what the main thread has opened.
    std::shared_ptr<Engine::IJavaClass> Get();

private:
    const std::string_view name_;
    const Begin begin_;
    std::mutex mutex_;
    // Under the mutex.
    std::shared_ptr<Engine::MainThread> mainThread_;  // that has opened it
    std::weak_ptr<Engine::IJavaSide> java_;
    std::shared_ptr<Engine::IJavaClass> class_;
};

}  // namespace Varnis::Engine3D_Android
