#pragma once

#include <string>
#include <string_view>

#include "framework/io/IResourceLoader.h"

// Where the engine driver looks for resources, besides the framework's own loader. A missing resource gives
// nothing, and is no error.
namespace Varnis::Engine3D::Impl::ResourceSources {

// A stream that keeps these bytes; null when there is no data.
Ref<IO::Stream> StreamOf(IO::ResourceData data);

// The PlainBytes with this path that are built into the program.
IO::ResourceData LoadBuiltIn(std::string_view path);

// A file in the installed package of the app. LoadFromPackageAsync reads it on another thread.
IO::ResourceData LoadFromPackage(std::string_view path);
Task<IO::ResourceData> LoadFromPackageAsync(std::string path);

// The answer of the web to a full address. Errors and error pages count as missing.
IO::ResourceData LoadFromWeb(std::string_view address);
Task<IO::ResourceData> LoadFromWebAsync(std::string address);
Ref<IO::Stream> OpenTextFromWeb(std::string_view address);

// A folder for developers, whose files are found before all others.
class TestFolder {
public:
    // An empty path stands for no folder.
    void SetPath(std::string path) { path_ = std::move(path); }

    bool Exists() const;
    IO::ResourceData Load(std::string_view path) const;
    Task<IO::ResourceData> LoadAsync(std::string path) const;
    Ref<IO::Stream> Open(std::string_view path) const;

private:
    // The full path of a file in the folder; empty when there is none.
    std::string Find(std::string_view path) const;

    std::string path_;
};

}  // namespace Varnis::Engine3D::Impl::ResourceSources
