#include "framework/io/DefaultResourceLoader.h"

#include <filesystem>
#include <system_error>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/TextOrder.h"

namespace Varnis::IO {

namespace {

constexpr std::string_view PREFIX_FILE = "file://";

std::string& Root() {
    static auto& root = *new std::string;
    return root;
}

// A path that cannot even be looked at names no file.
bool IsFile(const std::string& path) {
    std::error_code error;
    const std::filesystem::file_status status = std::filesystem::status(path, error);
    return std::filesystem::exists(status) && !std::filesystem::is_directory(status);
}

Ref<Stream> OpenFile(const std::string& path) {
    if (!IsFile(path)) return nullptr;
    return MakeRef<FileStream>(path, FileMode::Read);
}

std::optional<std::vector<std::uint8_t>> LoadFile(const std::string& path) {
    if (!IsFile(path)) return std::nullopt;
    return ReadAllBytes(path);
}

std::optional<std::vector<std::string>> List(const std::string& folder, bool fullPath, bool folders) {
    std::error_code error;
    if (!std::filesystem::is_directory(folder, error)) return std::nullopt;
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.is_directory() != folders) continue;
        const auto& path = entry.path();
        names.push_back((fullPath ? std::filesystem::absolute(path) : path.filename()).string());
    }
    return names;
}

}  // namespace

DefaultResourceLoader::DefaultResourceLoader() : log_(Log::LoggerFactory::GetLogger("res")) {}

DefaultResourceLoader::DefaultResourceLoader(std::string_view root) : DefaultResourceLoader() {
    Root() = root;
}

std::string DefaultResourceLoader::PathRoot() const {
    return Root();
}

void DefaultResourceLoader::SetPathRoot(std::string_view root) {
    Root() = root;
}

template <class Read>
auto DefaultResourceLoader::TryPlaces(std::string_view path, std::string_view failure, Read read) {
    const bool isFilePath = StartsWithIgnoreCase(path, PREFIX_FILE);
    std::string place(isFilePath ? path.substr(PREFIX_FILE.size()) : path);
    try {
        auto found = read(place);
        if (!found && !isFilePath && StartsWithIgnoreCase(Root(), PREFIX_FILE)) {
            place = Root().substr(PREFIX_FILE.size()).append(path);
            found = read(place);
        }
        return found;
    } catch (const std::exception& error) {
        log_->Error(std::string(failure) + place);
        log_->Error(error);
        return decltype(read(place))();
    }
}

Ref<Stream> DefaultResourceLoader::OpenStream(std::string_view path) {
    return TryPlaces(path, "TryOpenStream From : ", OpenFile);
}

std::optional<std::vector<std::uint8_t>> DefaultResourceLoader::LoadData(std::string_view path) {
    return TryPlaces(path, "TryLoadData From : ", LoadFile);
}

std::optional<std::vector<std::string>> DefaultResourceLoader::ListFiles(std::string_view path,
                                                                         bool fullPath) {
    return TryPlaces(path, "TryListFiles From : ", [&](const std::string& folder) {
        return List(folder, fullPath, false);
    });
}

std::optional<std::vector<std::string>> DefaultResourceLoader::ListDirectories(std::string_view path,
                                                                               bool fullPath) {
    return TryPlaces(path, "TryListDirectories From : ", [&](const std::string& folder) {
        return List(folder, fullPath, true);
    });
}

}  // namespace Varnis::IO
