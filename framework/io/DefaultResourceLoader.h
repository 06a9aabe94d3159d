#pragma once

#include "framework/core/log/Logger.h"
#include "framework/io/IResourceLoader.h"

namespace Varnis::IO {

// Reads plain files and folders. A path that begins with "file://" means just that file. Any other is tried
// as it is, against the current folder, and then behind the root if that begins with "file://"; root and path
// are joined without a separator. What fails is logged and gives nothing.
//
// All objects share one root. It is set up at start-up, before other threads load.
class DefaultResourceLoader : public IResourceLoader {
public:
    // Leaves the root as it is.
    DefaultResourceLoader();
    explicit DefaultResourceLoader(std::string_view root);

    std::string PathRoot() const override;
    void SetPathRoot(std::string_view root) override;

    Ref<Stream> OpenStream(std::string_view path) override;
    std::optional<std::vector<std::uint8_t>> LoadData(std::string_view path) override;
    std::optional<std::vector<std::string>> ListFiles(std::string_view path, bool fullPath) override;
    std::optional<std::vector<std::string>> ListDirectories(std::string_view path, bool fullPath) override;

private:
    // Calls `read` with each place that the path may mean, until it finds something.
    template <class Read>
    auto TryPlaces(std::string_view path, std::string_view failure, Read read);

    Ref<Log::Logger> log_;
};

}  // namespace Varnis::IO
