#include "framework/archive/updater/MPQDriver.h"

#include <exception>
#include <filesystem>
#include <limits>
#include <optional>

#include "framework/archive/updater/MPQUpdater.h"
#include "framework/archive/zip/Unzip.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/TextJoin.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/files/StreamReads.h"
#include "framework/net/http/WebClient.h"
#include "framework/reflect/ReflectionUtil.h"

namespace Varnis::MPQ {

namespace {

constexpr std::int64_t kUnknownSpace = std::numeric_limits<std::int64_t>::max();
constexpr std::int32_t kCopyBuffer = 1 << 20;

std::filesystem::space_info SpaceAt(const std::string& path) {
    std::filesystem::path place = std::filesystem::absolute(path);
    while (!std::filesystem::exists(place) && place.has_relative_path()) place = place.parent_path();
    return std::filesystem::space(place);
}

std::string AddressOf(const std::string& root, std::string_view key) {
    std::string url = root;
    for (const char letter : key) {
        // These characters have a meaning of their own in addresses.
        if (letter == '?')
            url += "%3F";
        else if (letter == '#')
            url += "%23";
        else if (letter == '%')
            url += "%25";
        else
            url += letter;
    }
    return Http::WebClient::FormatPath(url);
}

// A reference that does not own the object, for functions that are called by name.
template <class T>
Ref<T> Lend(T& object) {
    return std::shared_ptr<T>(std::shared_ptr<void>(), &object);
}

}  // namespace

MPQDriver::MPQDriver() : log(Log::LoggerFactory::GetLogger("MPQ")) {}

std::int64_t MPQDriver::GetAvaliableSpace(const std::string& path) {
    log->Info("GetAvaliableSpace : " + path);
    try {
        return static_cast<std::int64_t>(SpaceAt(path).available);
    } catch (const std::exception&) {
        log->Info("GetAvaliableSpace : failed return max");
        return kUnknownSpace;
    }
}

std::int64_t MPQDriver::GetTotalSpace(const std::string& path) {
    log->Info("GetTotalSpace : " + path);
    try {
        return static_cast<std::int64_t>(SpaceAt(path).capacity);
    } catch (const std::exception&) {
        log->Info("GetTotalSpace : failed return max");
        return kUnknownSpace;
    }
}

bool MPQDriver::RunGetFileMD5(const std::string& fullname, std::string& md5) {
    // The digest of a large file takes seconds, so a stop has to end it.
    struct StoppableFile : IO::FileStream {
        StoppableFile(const std::string& name, const std::atomic<bool>& stopped)
            : FileStream(name, IO::FileMode::Read), IsStopped(stopped) {}

        std::size_t Read(std::span<std::uint8_t> buffer) override {
            if (IsStopped) throw OperationCanceledException();
            return FileStream::Read(buffer);
        }

        const std::atomic<bool>& IsStopped;
    };
    StoppableFile file(fullname, isStopped_);
    md5 = CMD5::CalculateMD5(file);
    return true;
}

bool MPQDriver::RunUnzipSingle(MPQUpdater& updater, const RemoteFileInfo& zip_file,
                               const RemoteFileInfo& mpq_file, AtomicLong& process) {
    const RoutineInfo* const unzip =
        ReflectionUtil::GetStaticMethod("Varnis.Zarcle.Unzip;Zarcle_RunUnzipMPQ");
    if (unzip == nullptr) return false;
    try {
        const Value arguments[] = {Lend(updater), zip_file, mpq_file, Lend(process)};
        return unzip->Call(arguments).As<bool>();
    } catch (const std::exception& error) {
        log->Error(error);
        return false;
    }
}

// ---- Downloads

bool MPQDriver::RunDownloadSingle(const MPQUpdater& updater, const RemoteFileInfo& inf,
                                  std::int64_t exist_size, std::int64_t need_bytes, AtomicLong& process) {
    std::optional<IO::FileStream> file(std::in_place, inf.file, IO::FileMode::Write);
    file->SetPosition(file->Length());

    const auto progress = [&](std::int32_t bytes) {
        process += bytes;
        // Bytes that have come are written, even after a stop.
        return bytes > 0 || !updater.IsDisposing();
    };
    connect_url(updater, inf.key, exist_size, need_bytes, [&](IO::Stream& body, std::int64_t begin) {
        // The bytes that came before a failure stay in the file, so the next server would send the wrong
        // part.
        if (!file) throw IOException("The download has been cut off.");
        try {
            const std::int64_t again = exist_size - begin;
            if (again > 0) {
                file->SetLength(begin);
                process += -again;
            }
            IO::IOUtil::ReadTo(body, *file, need_bytes + again, progress, kCopyBuffer);
            file->Dispose();
        } catch (...) {
            file.reset();
            throw;
        }
    });
    return true;
}

void MPQDriver::connect_url(const MPQUpdater& updater, std::string_view key, std::int64_t exist_size,
                            std::int64_t expect_length, const BodyConsumer& input) {
    for (const std::string& root : updater.UrlRoots()) {
        const std::string url = AddressOf(root, key);
        try {
            const auto client = MakeRef<Http::WebClient>(Http::Url(url));
            client->TimeoutMS = updater.DownloadTimeoutSEC * 1000;
            if (exist_size > 0)
                client->Request.Params.Put("Range", "bytes=" + std::to_string(exist_size) + "-");
            Connect(client);
            Http::HttpResponse& response = *client->Response;
            const std::int64_t length = response.ContentLength;
            const bool isWhole =
                exist_size > 0 && response.StatusCode() == 200 && length == exist_size + expect_length;
            if (length != expect_length && !isWhole)
                throw IOException("下载HTTP.ContentLength尺寸不匹配 : " + std::to_string(length) + "\n" +
                                  url + "\n" + response.Status);
            input(*response.InputStream(), isWhole ? 0 : exist_size);
            client->Dispose();
            return;
        } catch (const std::exception& error) {
            if (updater.IsDisposing()) throw;
            log->Error("下载出错 : " + url + "\n  " + error.what(), error);
        }
    }
    throw IOException("Can not download : " + CUtils::ArrayToString(updater.UrlRoots()) + std::string(key));
}

std::string MPQDriver::DownloadString(const std::string& url) {
    const Http::Url address(url);
    const auto client = MakeRef<Http::WebClient>(address);
    client->Request.Referer = address.ToString();
    Connect(client);
    if (client->Response->StatusCode() / 100 != 2) throw IOException(client->Response->Status);
    return ReplaceInvalidUtf8(AsText(client->Response->ReadContentToEnd()));
}

void MPQDriver::Connect(const Ref<Http::WebClient>& client) {
    {
        const std::scoped_lock lock(stopping_);
        if (isStopped_) throw OperationCanceledException();
        client_ = client;
    }
    client->Connect();
    if (client->Error) std::rethrow_exception(client->Error);
}

void MPQDriver::Stop() {
    const std::scoped_lock lock(stopping_);
    isStopped_ = true;
    if (client_) client_->Stop();
}

// ---- Factories

namespace {

MPQDriverFactory*& CurrentFactory() {
    static MPQDriverFactory* factory = nullptr;
    return factory;
}

}  // namespace

MPQDriverFactory::MPQDriverFactory() {
    CurrentFactory() = this;
}

MPQDriverFactory::~MPQDriverFactory() {
    if (CurrentFactory() == this) CurrentFactory() = nullptr;
}

MPQDriverFactory& MPQDriverFactory::Instance() {
    if (CurrentFactory() != nullptr) return *CurrentFactory();
    static auto& usual = *new MPQDriverFactory();
    return usual;
}

std::unique_ptr<MPQDriver> MPQDriverFactory::CreateDriver() {
    return std::make_unique<MPQDriver>();
}

}  // namespace Varnis::MPQ
