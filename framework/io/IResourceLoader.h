#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"
#include "framework/core/threading/Task.h"

namespace Varnis::IO {

using ResourceData = std::optional<std::vector<std::uint8_t>>;
using ResourceNames = std::optional<std::vector<std::string>>;

// Finds resources by path. What is missing or cannot be read gives nothing, never an error; a task then ends
// with nothing.
class IResourceLoader {
public:
    virtual ~IResourceLoader() = default;

    // The prefix for paths that are found nowhere else.
    virtual std::string PathRoot() const = 0;
    virtual void SetPathRoot(std::string_view root) = 0;

    virtual std::string GetParent(std::string_view path) = 0;

    // A stream that the caller owns.
    virtual Ref<Stream> OpenStream(std::string_view path) = 0;
    virtual Task<Ref<Stream>> OpenStreamAsync(std::string path) = 0;
    virtual ResourceData LoadData(std::string_view path) = 0;
    virtual Task<ResourceData> LoadDataAsync(std::string path) = 0;

    // What lies directly in a folder: names, or full paths with `fullPath`, in the order in which the source
    // lists them.
    virtual ResourceNames ListFiles(std::string_view path, bool fullPath) = 0;
    virtual ResourceNames ListDirectories(std::string_view path, bool fullPath) = 0;
    // These list at once. Only loaders that have to wait override them.
    virtual Task<ResourceNames> ListFilesAsync(std::string path, bool fullPath) {
        return Task<ResourceNames>::FromResult(ListFiles(path, fullPath));
    }
    virtual Task<ResourceNames> ListDirectoriesAsync(std::string path, bool fullPath) {
        return Task<ResourceNames>::FromResult(ListDirectories(path, fullPath));
    }
};

}  // namespace Varnis::IO
