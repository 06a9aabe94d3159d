#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/log/Logger.h"
#include "framework/core/stream/Stream.h"
#include "framework/core/threading/AtomicNumber.h"

namespace Varnis::Http {
class WebClient;
}

namespace Varnis::MPQ {

namespace Updater {
class MPQUpdater;
struct RemoteFileInfo;
}  // namespace Updater

// What an updater needs of the machine and the web. Everything is done on the calling thread, which is one of
// the run's own. Derived drivers do some of it in another way; MPQDriverFactory says which driver updaters
// get.
class MPQDriver {
public:
    using MPQUpdater = Updater::MPQUpdater;
    using RemoteFileInfo = Updater::RemoteFileInfo;
    using AtomicLong = Concurrent::AtomicLong;

    MPQDriver();
    virtual ~MPQDriver() = default;
    MPQDriver(const MPQDriver&) = delete;
    MPQDriver& operator=(const MPQDriver&) = delete;

    // Bytes of the volume that holds the path, or would hold it. The largest number when nobody knows.
    virtual std::int64_t GetAvaliableSpace(const std::string& path);
    virtual std::int64_t GetTotalSpace(const std::string& path);

    // False when there is no digest for this file; it is not checked then. A file that cannot be read is an
    // error. Several threads call this at a time.
    virtual bool RunGetFileMD5(const std::string& fullname, std::string& md5);

    // Unpacks a download into its archive and counts the bytes in `process`. False when that fails, which
    // goes to the log, and when the updater is being disposed. It is Unzip that does it, see
    // ArchiveAssembly.h.
    virtual bool RunUnzipSingle(MPQUpdater& updater, const RemoteFileInfo& zip_file,
                                const RemoteFileInfo& mpq_file, AtomicLong& process);

    // Appends the bytes that a file misses and counts them in `process`. When the server only sends whole
    // files, this one begins anew. Ends early, with or without an error, when the updater is being disposed.
    // False is for derived drivers that give up without an error.
    virtual bool RunDownloadSingle(const MPQUpdater& updater, const RemoteFileInfo& inf,
                                   std::int64_t exist_size, std::int64_t need_bytes, AtomicLong& process);

    // UTF-8.
    virtual std::string DownloadString(const std::string& url);

    // Ends the wait for a server, whatever that does, and the digest of a file. Every later one fails. From
    // any thread.
    virtual void Stop();

protected:
    // `begin` is the place in the file of the body's first byte.
    using BodyConsumer = std::function<void(IO::Stream& body, std::int64_t begin)>;

    // Gives a file from its byte `exist_size` on to `input`, or the whole file, from the first of the
    // updater's prefixes that answers with exactly the length of one of them. An IOException when none does.
    virtual void connect_url(const MPQUpdater& updater, std::string_view key, std::int64_t exist_size,
                             std::int64_t expect_length, const BodyConsumer& input);

    // Sends the request and waits for the answer. Raises what prevents one, as a stop does.
    void Connect(const Ref<Http::WebClient>& client);

    const Ref<Log::Logger> log;

private:
    std::mutex stopping_;
    std::atomic<bool> isStopped_{false};
    Ref<Http::WebClient> client_;  // of the last request
};

// Makes the drivers of new updaters. The factory that was constructed last is the one that they ask; when it
// is gone, they get the usual driver. For the main thread.
class MPQDriverFactory {
public:
    MPQDriverFactory();
    virtual ~MPQDriverFactory();
    MPQDriverFactory(const MPQDriverFactory&) = delete;
    MPQDriverFactory& operator=(const MPQDriverFactory&) = delete;

    static MPQDriverFactory& Instance();

    virtual std::unique_ptr<MPQDriver> CreateDriver();
};

}  // namespace Varnis::MPQ
