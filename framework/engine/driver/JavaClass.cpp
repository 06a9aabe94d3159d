#include "framework/engine/driver/JavaClass.h"

#include "platform/engine/Application.h"

namespace Varnis::Engine3D_Android {

std::shared_ptr<Engine::IJavaClass> JavaClass::Get() {
    using Engine::Application;
    const std::scoped_lock lock(mutex_);
    // Applications begin and end on the main thread, so only this thread may ask for the current one.
    if (class_ != nullptr && !mainThread_->IsCurrent()) return class_;
    const auto java = Application::Exists() ? Application::Current().Java() : nullptr;
    if (java == nullptr) throw Engine::JavaError("There is no Java side");
    if (class_ == nullptr || java_.lock() != java) {
        class_ = java->OpenClass(name_);
        java_ = java;
        mainThread_ = Application::Current().Loop().MainThread();
        if (begin_ != nullptr) begin_(*java, *class_);
    }
    return class_;
}

}  // namespace Varnis::Engine3D_Android
