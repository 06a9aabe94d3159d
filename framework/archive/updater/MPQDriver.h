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

// What an updater needs from the machine and from the web. All of it runs on the calling thread, which
// belongs to the updater. Derived drivers do some things in another way; MPQDriverFactory decides which
// driver an updater gets.
class MPQDriver {
public:
    using MPQUpdater = Updater::MPQUpdater;
    using RemoteFileInfo = Updater::RemoteFileInfo;
    using AtomicLong = Concurrent::AtomicLong;

    MPQDriver();
    virtual ~MPQDriver() = default;
    MPQDriver(const MPQDriver&) = delete;
    MPQDriver& operator=(const MPQDriver&) = delete;

    // The free bytes, or all bytes, of the volume that holds the path or would hold it. The largest number
    // when they cannot be found out.
    virtual std::int64_t GetAvaliableSpace(const std::string& path);
    virtual std::int64_t GetTotalSpace(const std::string& path);

    // Finds the MD5 of a file. False when there is none for this file, which is then not checked. A file that
    // cannot be read is an error. Several threads call this at the same time.
    virtual bool RunGetFileMD5(const std::string& fullname, std::string& md5);

    // Unpacks a download into its archive and counts the bytes in `process`. False when the updater is being
    // disposed, or when an error occurs, which is logged. The work is done by Zarcle::Unzip, which has to be
    // registered (see ArchiveAssembly.h).
    virtual bool RunUnzipSingle(MPQUpdater& updater, const RemoteFileInfo& zip_file,
                                const RemoteFileInfo& mpq_file, AtomicLong& process);

    // Appends the missing bytes to a file and counts them in `process`. If the server only sends whole files,
    // the file is written from its beginning. When the updater is being disposed, this ends early, with or
    // without an error. Only derived drivers return false: when they give up without an error.
    virtual bool RunDownloadSingle(const MPQUpdater& updater, const RemoteFileInfo& inf,
                                   std::int64_t exist_size, std::int64_t need_bytes, AtomicLong& process);

    // The text at the address, as UTF-8. An error page raises an IOException with its status.
    virtual std::string DownloadString(const std::string& url);

    // Ends every wait for a server and every digest of a file at once. Later ones fail. Any thread may call
    // this.
    virtual void Stop();

protected:
    // `begin` is the position in the file at which the body begins.
    using BodyConsumer = std::function<void(IO::Stream& body, std::int64_t begin)>;

    // Gives `input` the part of a file that begins with its byte `exist_size`, or the whole file. It comes
    // from the first of the updater's prefixes whose answer has exactly the right length. An IOException when
    // there is none.
    virtual void connect_url(const MPQUpdater& updater, std::string_view key, std::int64_t exist_size,
                             std::int64_t expect_length, const BodyConsumer& input);

    // Sends the request and waits for the answer. Raises an error when none comes, or when the driver was
    // stopped.
    void Connect(const Ref<Http::WebClient>& client);

    const Ref<Log::Logger> log;

private:
    std::mutex stopping_;
    std::atomic<bool> isStopped_{false};
    Ref<Http::WebClient> client_;  // of the last request
};

// Makes the drivers of new updaters. Updaters ask the factory that was constructed last. If it no longer
// exists, they get an MPQDriver. Main thread only.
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
