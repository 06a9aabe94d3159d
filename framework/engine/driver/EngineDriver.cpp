#include "framework/engine/driver/EngineDriver.h"

#include <limits>
#include <utility>

#include "framework/core/base/Symbols.h"
#include "framework/io/DefaultResourceLoader.h"
#include "platform/engine/Application.h"

namespace Varnis::Engine3D::Impl {

namespace {

using Platform::DummyEnginePlatform;
using Platform::IEnginePlatform;

Ref<IEnginePlatform>& CurrentPlatform() {
    static auto& platform = *new Ref<IEnginePlatform>(MakeRef<DummyEnginePlatform>());
    return platform;
}

}  // namespace

EngineDriver& EngineDriver::EngineInstance() {
    static auto& instance = *new EngineDriver();
    return instance;
}

IEnginePlatform& EngineDriver::Platform() {
    return *CurrentPlatform();
}

void EngineDriver::SetDirver(Ref<IEnginePlatform> platform) {
    if (dynamic_cast<const DummyEnginePlatform*>(&Platform()) == nullptr) return;
    const IEnginePlatform& installed = *platform;
    Engine::Application::Current().Log().Information("- Set Platform Driver : " +
                                                     FullNameOf(typeid(installed)));
    CurrentPlatform() = std::move(platform);
}

void EngineDriver::AddFileSystem(Ref<MPQ::MPQFileSystem> fs) {
    IO::DefaultResourceLoader::SetMPQ(std::move(fs));
}

std::int64_t EngineDriver::MPQAdapter::GetAvaliableSpace(const std::string&) {
    return std::numeric_limits<std::int64_t>::max();
}

std::int64_t EngineDriver::MPQAdapter::GetTotalSpace(const std::string&) {
    return std::numeric_limits<std::int64_t>::max();
}

std::unique_ptr<MPQ::MPQDriver> EngineDriver::MPQAdapterFactory::CreateDriver() {
    return std::make_unique<MPQAdapter>();
}

}  // namespace Varnis::Engine3D::Impl
