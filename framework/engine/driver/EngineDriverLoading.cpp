#include <algorithm>
#include <optional>
#include <utility>

#include "framework/core/await/AwaiterManager.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/ResourceSources.h"

// The functions of the engine driver that read resources by path.
namespace Varnis::Engine3D::Impl {

namespace {

using Engine::Application;
using IO::ResourceData;

ResourceSources::TestFolder& Tests() {
    static auto& folder = *new ResourceSources::TestFolder;
    return folder;
}

// Where a path leads. `Usual` stands for several places, which are searched one after the other.
enum class Source : std::uint8_t { BuiltIn, Package, Web, Usual };

struct Place {
    Impl::Source Source;
    std::string_view Path;  // within the source
};

// The part of the path that lies below a phone's packaged data; nothing for any other path.
std::optional<std::string_view> PathInPackage(std::string_view path) {
    if (!Application::Exists() || !EngineDriver::IsAndroid()) return std::nullopt;
    const std::string& folder = Application::Current().PackagedDataPath();
    const bool isInside = !folder.empty() && path.starts_with(folder) &&
                          (path.size() == folder.size() || path[folder.size()] == '/');
    return isInside ? std::optional(path.substr(folder.size())) : std::nullopt;
}

Place Locate(std::string_view path) {
    const auto behind = [&](std::string_view prefix) { return path.substr(prefix.size()); };
    if (path.starts_with(EngineDriver::PREFIX_RES))
        return {Source::BuiltIn, behind(EngineDriver::PREFIX_RES)};
    if (path.starts_with(EngineDriver::PREFIX_JAR))
        return {Source::Package, behind(EngineDriver::PREFIX_JAR)};
    if (Engine::IsOfTheWeb(path)) return {Source::Web, path};
    if (const auto packaged = PathInPackage(path)) return {Source::Package, *packaged};
    return {Source::Usual, path};
}

// A missing resource is no error, so it is only logged when IsDebug is set.
template <class Found>
Found Checked(Found found, std::string_view path) {
    if (!found && EngineDriver::IsDebug)
        Application::Current().Log().Warning("Can Not Read Resource : " + std::string(path));
    return found;
}

// Reads on another thread, because the path may lead to a large file, or into an archive.
Task<ResourceData> LoadOnAnotherThread(Ref<IO::DefaultResourceLoader> loader, std::string path) {
    co_return Checked(co_await ThreadPool::Run([loader, path] { return loader->LoadDataAsync(path); }), path);
}

}  // namespace

void EngineDriver::SetTestDataPath(std::string path) {
    Tests().SetPath(std::move(path));
}

std::string_view EngineDriver::NameInResources(std::string_view path) {
    const std::size_t dot = path.rfind('.');
    if (dot == std::string_view::npos) return {};
    return path.substr(0, dot).substr(std::min(path.find_first_not_of('/'), dot));
}

Ref<IO::Stream> EngineDriver::OpenStream(std::string_view path) {
    const Place place = Locate(path);
    switch (place.Source) {
        case Source::BuiltIn:
            return ResourceSources::StreamOf(ResourceSources::LoadBuiltIn(place.Path));
        case Source::Package:
            return ResourceSources::StreamOf(ResourceSources::LoadFromPackage(place.Path));
        case Source::Web:
            return ResourceSources::OpenTextFromWeb(place.Path);
        case Source::Usual:
            break;
    }
    if (const auto stream = Tests().Open(path)) return stream;
    if (const auto stream = ResourceSources::StreamOf(ResourceSources::LoadBuiltIn(path))) return stream;
    return Checked(mDefaultLoader->OpenStream(path), path);
}

Task<Ref<IO::Stream>> EngineDriver::OpenStreamAsync(std::string path) {
    return Task<Ref<IO::Stream>>::FromResult(OpenStream(path));
}

ResourceData EngineDriver::LoadData(std::string_view path) {
    const Place place = Locate(path);
    switch (place.Source) {
        case Source::BuiltIn:
            return ResourceSources::LoadBuiltIn(place.Path);
        case Source::Package:
            return ResourceSources::LoadFromPackage(place.Path);
        case Source::Web:
            return ResourceSources::LoadFromWeb(place.Path);
        case Source::Usual:
            break;
    }
    if (ResourceData data = Tests().Load(path)) return data;
    if (ResourceData data = ResourceSources::LoadBuiltIn(path)) return data;
    return Checked(mDefaultLoader->LoadData(path), path);
}

Task<ResourceData> EngineDriver::LoadDataAsync(std::string path) {
    // Connects tasks with the frames, so that code which waits on the main thread also goes on there.
    Global::Common::CoroutineAwaiter::AwaiterManager::Instance();
    const Place place = Locate(path);
    switch (place.Source) {
        case Source::BuiltIn:
            return Task<ResourceData>::FromResult(ResourceSources::LoadBuiltIn(place.Path));
        case Source::Package:
            return ResourceSources::LoadFromPackageAsync(std::string(place.Path));
        case Source::Web:
            return ResourceSources::LoadFromWebAsync(std::move(path));
        case Source::Usual:
            break;
    }
    if (Tests().Exists()) return Tests().LoadAsync(std::move(path));
    if (ResourceData data = ResourceSources::LoadBuiltIn(path))
        return Task<ResourceData>::FromResult(std::move(data));
    return LoadOnAnotherThread(mDefaultLoader, std::move(path));
}

}  // namespace Varnis::Engine3D::Impl
