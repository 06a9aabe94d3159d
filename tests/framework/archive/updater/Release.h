#pragma once

#include <chrono>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "framework/archive/ArchiveAssembly.h"
#include "framework/archive/updater/MPQUpdater.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/Utf16.h"
#include "framework/net/http/server/HttpServer.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::MPQ::Updater {

inline std::string Compress(std::string_view content) {
    IO::MemoryStream output;
    IO::GZipStream zlib(IO::Borrow(output), IO::CompressionMode::Compress, IO::CompressionFormat::ZLib);
    zlib.Write(BytesOf(content));
    zlib.Dispose();
    return std::string(AsText(output.Data()));
}

// An update server whose release changes, and the folders of a player.
class Release {
    std::string lines_;
    std::mutex lock_;
    std::string requests_;

public:
    Release() { ReflectionUtil::RegistAssembly(ArchiveAssembly()); }

    // ---- The server

    void Put(const std::string& key, const std::string& content) {
        folder.Write("server/" + key, content);
        List(key, content);
    }
    // The server has only the compressed file; the list names the plain one, too.
    void PutArchive(const std::string& key, const std::string& content) {
        Put(key + ".z", Compress(content));
        List(key, content);
    }
    void List(const std::string& key, std::string_view content) {
        AddLine(CMD5::CalculateMD5(content) + ":" + std::to_string(content.size()) + ":" + key);
    }
    void AddLine(const std::string& line) { lines_ += line + "\n"; }
    // Replaces the list that players read by the files that were put since the last call.
    void Publish() {
        folder.Write("server/update_version.txt", "BEGIN\n" + lines_ + "END");
        lines_.clear();
    }

    // Returns what was downloaded since the last call, with the range if there was one: "/a.bin 40- /b.bin".
    // Requests for the list are left out.
    std::string Requests() {
        const std::scoped_lock lock(lock_);
        return std::exchange(requests_, "");
    }

    // ---- The player

    std::string Url() const { return server.AddressOf("/"); }
    std::string ListUrl() const { return Url() + "update_version.txt"; }
    std::string Save() const { return (folder / "save").string(); }
    std::string Bundle() const { return (folder / "bundle").string(); }
    std::unique_ptr<MPQUpdater> NewUpdater() const {
        return std::make_unique<MPQUpdater>(std::vector{Url()}, ListUrl(), Save(), Bundle(), true);
    }

    const TempFolder folder;
    Http::HttpServer server{
        {.Folder = folder / "server", .OnRequest = [this](const Http::HttpServer::Request& request) {
             const std::scoped_lock lock(lock_);
             if (request.Target() == "/update_version.txt") return;
             if (!requests_.empty()) requests_ += " ";
             requests_ += request.Target();
             const std::size_t range = request.Head.find("Range: bytes=");
             if (range == std::string::npos) return;
             const std::string value = request.Head.substr(range + 13);
             requests_ += " " + value.substr(0, value.find('\r'));
         }}};
};

// Runs an updater to its end and returns its events, one after another: "VALIDATING COMPLETE ".
inline std::string RunToEnd(MPQUpdater& updater) {
    std::string events;
    const Listener<MPQUpdater&, const MPQUpdaterEvent&> note = [&](MPQUpdater&, const MPQUpdaterEvent& e) {
        events += e.EventType > MPQUpdaterEventType{} ? e.Message.Str() + " " : e.ToString();
    };
    updater.OnEvent.Add(note);
    updater.Start();
    while (updater.IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    updater.Update();
    updater.OnEvent.Remove(note);
    return events;
}

}  // namespace Varnis::MPQ::Updater
