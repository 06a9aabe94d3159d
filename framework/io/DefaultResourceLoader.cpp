#include "framework/io/DefaultResourceLoader.h"

#include <filesystem>
#include <type_traits>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/TextOrder.h"
#include "framework/io/ResourcePath.h"
#include "framework/io/files/CFiles.h"

namespace Varnis::IO {

namespace {

struct SharedSettings {
    std::string Root = std::filesystem::current_path().string();
    Ref<IArchive> Archives;
    Ref<IHttpClient> Http;
};

SharedSettings& Shared() {
    static auto& settings = *new SharedSettings;
    return settings;
}

ResourceNames ListFolder(const std::string& folder, bool fullPath, bool directories) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        // A link that leads nowhere is no folder.
        std::error_code error;
        if (entry.is_directory(error) != directories) continue;
        names.push_back(fullPath ? CFiles::FullName(entry.path()) : entry.path().filename().string());
    }
    return names;
}

ResourceNames NamesOf(const std::vector<IArchive::Node>& nodes, bool fullPath) {
    std::vector<std::string> names;
    for (const IArchive::Node& node : nodes) names.push_back(fullPath ? node.FullPath : node.Name);
    return names;
}

// False for an error page, which does not count as a resource.
bool IsFound(Log::Logger& log, const IHttpResponse& response, const std::string& url) {
    const std::int32_t status = response.StatusCode();
    const bool isFound = status >= 200 && status < 300;
    // The query is not logged, because it may hold secrets.
    if (!isFound) log.Warn("Status " + std::to_string(status) + " From : " + url.substr(0, url.find('?')));
    return isFound;
}

// Returns take(response), or an empty result if the request fails. The functions for the web get all that
// they need as arguments, because their tasks may outlive the loader.
template <class Take>
auto FromWeb(Log::Logger& log, const Ref<IHttpClient>& http, const std::string& url, Take take) {
    try {
        const Ref<IHttpResponse> response = http ? http->Get(url) : nullptr;
        if (response && IsFound(log, *response, url)) return take(*response);
    } catch (const std::exception& error) {
        log.Error(error);
    }
    return std::invoke_result_t<Take, IHttpResponse&>();
}

ResourceData LoadFromWeb(const Ref<Log::Logger>& log, const Ref<IHttpClient>& http, const std::string& url) {
    return FromWeb(*log, http, url,
                   [](IHttpResponse& response) { return ResourceData(response.ReadContentToEnd()); });
}

Task<Ref<Stream>> OpenFromWeb(Ref<Log::Logger> log, Ref<IHttpClient> http, std::string url) {
    if (!http) co_return nullptr;
    try {
        const Ref<IHttpResponse> response = co_await http->GetAsync(url);
        if (IsFound(*log, *response, url)) co_return response->InputStream();
    } catch (const std::exception& error) {
        log->Error(error);
    }
    co_return nullptr;
}

std::optional<IArchive::Folder> FolderInArchives(const std::string& path) {
    const Ref<IArchive>& archives = Shared().Archives;
    return archives ? archives->ListFolder(path) : std::nullopt;
}

// An empty result; for an asynchronous operation, a finished task that holds one.
template <class Result>
Result Nothing() {
    if constexpr (IsTask<Result>) {
        return Result::FromResult(typename Result::ResultType());
    } else {
        return Result();
    }
}

}  // namespace

DefaultResourceLoader::DefaultResourceLoader() : log_(Log::LoggerFactory::GetLogger("res")) {}

DefaultResourceLoader::DefaultResourceLoader(std::string_view root) : DefaultResourceLoader() {
    SetRoot(root);
}

DefaultResourceLoader::DefaultResourceLoader(Ref<IArchive> fs) : DefaultResourceLoader(PREFIX_MPQ) {
    SetMPQ(std::move(fs));
}

void DefaultResourceLoader::SetRoot(std::string_view root) {
    Shared().Root = root;
}

void DefaultResourceLoader::SetMPQ(Ref<IArchive> fs) {
    Shared().Archives = std::move(fs);
}

void DefaultResourceLoader::SetHttp(Ref<IHttpClient> http) {
    Shared().Http = std::move(http);
}

std::string DefaultResourceLoader::PathRoot() const {
    return Shared().Root;
}

std::string DefaultResourceLoader::GetParent(std::string_view path) {
    const std::string whole = Resource::FormatPath(path);
    return whole.substr(0, whole.rfind('/'));
}

// ---- Which source

DefaultResourceLoader::Source DefaultResourceLoader::TakeScheme(std::string& path, Kind kind) {
    if (StartsWithIgnoreCase(path, PREFIX_FILE)) {
        path.erase(0, PREFIX_FILE.size());
        return Source::Files;
    }
    if (StartsWithIgnoreCase(path, PREFIX_MPQ)) {
        path.erase(0, PREFIX_MPQ.size());
        return Source::Archives;
    }
    const bool isAddress =
        StartsWithIgnoreCase(path, PREFIX_HTTP) || StartsWithIgnoreCase(path, PREFIX_HTTPS);
    return isAddress && kind == Kind::File ? Source::Web : Source::None;
}

DefaultResourceLoader::Source DefaultResourceLoader::Locate(std::string& path, Kind kind) {
    const Source named = TakeScheme(path, kind);
    if (named != Source::None) return named;
    const bool isFile = kind == Kind::File;
    if (isFile ? TryExistWithFileSystem(path) : TryExistDirWithFileSystem(path)) return Source::Files;
    if (isFile ? TryExistWithMPQ(path) : TryExistDirWithMPQ(path)) return Source::Archives;
    std::string root = PathRoot();
    const Source behindRoot = TakeScheme(root, kind);
    path.insert(0, root);
    return behindRoot;
}

template <class Read>
auto DefaultResourceLoader::Find(std::string_view path, Kind kind, std::string_view failure, Read read) {
    using Result = std::invoke_result_t<Read, Source, const std::string&>;
    std::string place(path);
    try {
        return read(Locate(place, kind), place);
    } catch (const std::exception& error) {
        log_->Error(std::string(failure) + place);
        log_->Error(error);
        return Nothing<Result>();
    }
}

// ---- What callers ask for

Ref<Stream> DefaultResourceLoader::Open(Source source, const std::string& place) {
    switch (source) {
        case Source::Files:
            return TryOpenFromFileSystem(place);
        case Source::Archives:
            return TryOpenFromMPQ(place);
        case Source::Web:
            return TryOpenFromHttp(place);
        case Source::None:
            break;
    }
    return nullptr;
}

ResourceData DefaultResourceLoader::Load(Source source, const std::string& place) {
    switch (source) {
        case Source::Files:
            return TryLoadFromFileSystem(place);
        case Source::Archives:
            return TryLoadFromMPQ(place);
        case Source::Web:
            return TryLoadFromHttp(place);
        case Source::None:
            break;
    }
    return std::nullopt;
}

Ref<Stream> DefaultResourceLoader::OpenStream(std::string_view path) {
    return Find(path, Kind::File, "TryOpenStream From : ", [this](Source source, const std::string& place) {
        return Open(source, place);
    });
}

Task<Ref<Stream>> DefaultResourceLoader::OpenStreamAsync(std::string path) {
    return Find(path, Kind::File, "TryOpenStream From : ", [this](Source source, const std::string& place) {
        return source == Source::Web ? TryOpenFromHttpAsync(place)
                                     : Task<Ref<Stream>>::FromResult(Open(source, place));
    });
}

ResourceData DefaultResourceLoader::LoadData(std::string_view path) {
    return Find(path, Kind::File, "TryLoadData From : ", [this](Source source, const std::string& place) {
        return Load(source, place);
    });
}

Task<ResourceData> DefaultResourceLoader::LoadDataAsync(std::string path) {
    return Find(path, Kind::File, "LoadDataAsync From : ", [this](Source source, const std::string& place) {
        return source == Source::Web ? TryLoadFromHttpAsync(place)
                                     : Task<ResourceData>::FromResult(Load(source, place));
    });
}

ResourceNames DefaultResourceLoader::ListFiles(std::string_view path, bool fullPath) {
    return Find(path, Kind::Folder,
                "TryListFiles From : ", [&](Source source, const std::string& place) -> ResourceNames {
                    if (source == Source::Files) return TryListFileSystem(place, fullPath);
                    if (source == Source::Archives) return TryListMPQ(place, fullPath);
                    return std::nullopt;
                });
}

ResourceNames DefaultResourceLoader::ListDirectories(std::string_view path, bool fullPath) {
    return Find(path, Kind::Folder,
                "TryListDirectories From : ", [&](Source source, const std::string& place) -> ResourceNames {
                    if (source == Source::Files) return TryListDirFileSystem(place, fullPath);
                    if (source == Source::Archives) return TryListDirMPQ(place, fullPath);
                    return std::nullopt;
                });
}

// ---- Files

bool DefaultResourceLoader::TryExistWithFileSystem(const std::string& path) {
    // A path that cannot be examined counts as missing. So does a device, because reading it may never end.
    std::error_code error;
    return std::filesystem::is_regular_file(path, error);
}

bool DefaultResourceLoader::TryExistDirWithFileSystem(const std::string& dir) {
    std::error_code error;
    return std::filesystem::is_directory(dir, error);
}

ResourceData DefaultResourceLoader::TryLoadFromFileSystem(const std::string& path) {
    if (!TryExistWithFileSystem(path)) return std::nullopt;
    return ReadAllBytes(path);
}

Ref<Stream> DefaultResourceLoader::TryOpenFromFileSystem(const std::string& path) {
    if (!TryExistWithFileSystem(path)) return nullptr;
    return MakeRef<FileStream>(path, FileMode::Read);
}

ResourceNames DefaultResourceLoader::TryListFileSystem(const std::string& path, bool fullPath) {
    if (!TryExistDirWithFileSystem(path)) return std::nullopt;
    return ListFolder(path, fullPath, false);
}

ResourceNames DefaultResourceLoader::TryListDirFileSystem(const std::string& path, bool fullPath) {
    if (!TryExistDirWithFileSystem(path)) return std::nullopt;
    return ListFolder(path, fullPath, true);
}

// ---- Archives

bool DefaultResourceLoader::TryExistWithMPQ(const std::string& path) {
    const Ref<IArchive>& archives = Shared().Archives;
    return archives && archives->HasEntry(path);
}

bool DefaultResourceLoader::TryExistDirWithMPQ(const std::string& dir) {
    return FolderInArchives(dir).has_value();
}

ResourceData DefaultResourceLoader::TryLoadFromMPQ(const std::string& path) {
    const Ref<IArchive>& archives = Shared().Archives;
    return archives ? archives->GetData(path) : std::nullopt;
}

Ref<Stream> DefaultResourceLoader::TryOpenFromMPQ(const std::string& path) {
    const Ref<IArchive>& archives = Shared().Archives;
    return archives ? archives->OpenStream(path) : nullptr;
}

ResourceNames DefaultResourceLoader::TryListMPQ(const std::string& path, bool fullPath) {
    const auto folder = FolderInArchives(path);
    return folder ? NamesOf(folder->Files, fullPath) : std::nullopt;
}

ResourceNames DefaultResourceLoader::TryListDirMPQ(const std::string& path, bool fullPath) {
    const auto folder = FolderInArchives(path);
    return folder ? NamesOf(folder->Directories, fullPath) : std::nullopt;
}

// ---- The web

bool DefaultResourceLoader::TryExistWithHttp(const std::string& url) {
    const Ref<IHttpClient>& http = Shared().Http;
    try {
        return http && http->Exist(url);
    } catch (const std::exception& error) {
        log_->Error(error);
        return false;
    }
}

ResourceData DefaultResourceLoader::TryLoadFromHttp(const std::string& url) {
    return LoadFromWeb(log_, Shared().Http, url);
}

Task<ResourceData> DefaultResourceLoader::TryLoadFromHttpAsync(const std::string& url) {
    return ThreadPool::Run(LoadFromWeb, log_, Shared().Http, url);
}

Ref<Stream> DefaultResourceLoader::TryOpenFromHttp(const std::string& url) {
    return FromWeb(*log_, Shared().Http, url, [](IHttpResponse& response) { return response.InputStream(); });
}

Task<Ref<Stream>> DefaultResourceLoader::TryOpenFromHttpAsync(const std::string& url) {
    return OpenFromWeb(log_, Shared().Http, url);
}

}  // namespace Varnis::IO
