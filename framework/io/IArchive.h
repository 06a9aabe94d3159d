#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Files that lie in archives instead of folders. A missing entry gives an empty result, never an error.
class IArchive {
public:
    virtual ~IArchive() = default;

    // `path` must be exactly the one under which the entry is stored.
    virtual bool HasEntry(std::string_view path) const = 0;
    virtual std::optional<std::vector<std::uint8_t>> GetData(std::string_view path) = 0;
    virtual Ref<Stream> OpenStream(std::string_view path) = 0;

    struct Node {
        std::string Name;
        std::string FullPath;  // from the root, with "/" before each name
    };
    struct Folder {
        std::vector<Node> Files;
        std::vector<Node> Directories;
    };
    virtual std::optional<Folder> ListFolder(std::string_view path) const = 0;
};

}  // namespace Varnis::IO
