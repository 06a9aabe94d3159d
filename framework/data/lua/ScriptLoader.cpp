#include "framework/data/lua/ScriptLoader.h"

#include <filesystem>
#include <map>
#include <mutex>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/TextEncoding.h"

namespace Varnis::ScriptLoader {

namespace {

using Content = std::shared_ptr<const std::string>;

struct FileCache {
    std::mutex Lock;
    std::map<std::string, Content, std::less<>> Files;
};

FileCache& Cache() {
    static auto& cache = *new FileCache();
    return cache;
}

Content Read(std::string_view file) {
    std::error_code ignored;
    if (!std::filesystem::is_regular_file(file, ignored)) return nullptr;
    try {
        const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(file);
        std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        if (text.starts_with(CUtils::UTF8_BOM)) text.remove_prefix(CUtils::UTF8_BOM.size());
        return std::make_shared<const std::string>(text);
    } catch (const IOException&) {
        return nullptr;
    }
}

}  // namespace

Content LoadFile(std::string_view file) {
    FileCache& cache = Cache();
    std::scoped_lock lock(cache.Lock);
    auto found = cache.Files.find(file);
    if (found == cache.Files.end()) found = cache.Files.emplace(file, Read(file)).first;
    return found->second;
}

void Reload() {
    FileCache& cache = Cache();
    std::scoped_lock lock(cache.Lock);
    cache.Files.clear();
}

void Reload(std::string_view file) {
    FileCache& cache = Cache();
    std::scoped_lock lock(cache.Lock);
    const auto found = cache.Files.find(file);
    if (found != cache.Files.end()) cache.Files.erase(found);
}

}  // namespace Varnis::ScriptLoader
