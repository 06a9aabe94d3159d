#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Finds resources by path. What is missing or cannot be read gives nothing, never an error.
class IResourceLoader {
public:
    virtual ~IResourceLoader() = default;

    // What stands before paths that are found nowhere else.
    virtual std::string PathRoot() const = 0;
    virtual void SetPathRoot(std::string_view root) = 0;

    // Null when there is no such resource; else a stream that the caller owns.
    virtual Ref<Stream> OpenStream(std::string_view path) = 0;
    virtual std::optional<std::vector<std::uint8_t>> LoadData(std::string_view path) = 0;

    // What lies directly in a folder: names, or full paths with `fullPath`, in the order in which the source
    // lists them.
    virtual std::optional<std::vector<std::string>> ListFiles(std::string_view path, bool fullPath) = 0;
    virtual std::optional<std::vector<std::string>> ListDirectories(std::string_view path, bool fullPath) = 0;
};

}  // namespace Varnis::IO
