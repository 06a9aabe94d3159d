#include "framework/io/DefaultResourceLoader.h"

#include <filesystem>
#include <span>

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

bool IsFile(const std::string& path) {
    return std::filesystem::exists(path) && !std::filesystem::is_directory(path);
}

Ref<Stream> OpenFile(const std::string& path) {
    if (!IsFile(path)) return nullptr;
    return MakeRef<FileStream>(path, FileMode::Read);
}

std::optional<std::vector<std::uint8_t>> LoadFile(const std::string& path) {
    if (!IsFile(path)) return std::nullopt;
    FileStream file(path, FileMode::Read);
    std::vector<std::uint8_t> data(file.Length());
    std::size_t filled = 0;
    while (const std::size_t count = file.Read(std::span(data).subspan(filled))) filled += count;
    data.resize(filled);
    return data;
}

std::optional<std::vector<std::string>> List(const std::string& folder, bool fullPath, bool folders) {
    if (!std::filesystem::is_directory(folder)) return std::nullopt;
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
