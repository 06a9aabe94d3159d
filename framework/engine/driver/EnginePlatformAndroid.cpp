#include "framework/engine/driver/EnginePlatformAndroid.h"

#include "platform/engine/Application.h"

namespace Varnis::Engine3D_Android {

std::shared_ptr<Engine::IJavaClass> AndroidWWWHelper::helper() {
    const std::scoped_lock lock(mutex_);
    if (helper_ == nullptr) {
        const auto& java = Engine::Application::Current().Java();
        if (java == nullptr) throw Engine::JavaError("There is no Java side");
        helper_ = java->OpenClass("com.lunet.WWWHelper");
        helper_->Call("init", {java->CurrentActivity()});
    }
    return helper_;
}

bool AndroidWWWHelper::isFileExists(const std::string& path) {
    return helper()->Call<bool>("isFileExists", {path});
}

IO::ResourceData AndroidWWWHelper::getJavaData(const std::string& path) {
    return helper()->Call<Engine::JavaBytes>("getBytes", {path});
}

}  // namespace Varnis::Engine3D_Android
