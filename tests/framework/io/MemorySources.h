/*
 * Serves files, folders and web pages from maps in memory, so that tests of loading need neither a
 * disk nor a network. The contents are passed in once and do not change afterwards. Each read
 * copies them into a new vector or stream, so a caller can change what it got without affecting
 * later reads.
 */
#pragma once

#include <map>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/IArchive.h"
#include "framework/io/IHttpClient.h"

// Contents by their path or URL.
using Contents = std::map<std::string, std::string, std::less<>>;

inline std::vector<std::uint8_t> BytesIn(std::string_view text) {
    return {text.begin(), text.end()};
}

inline Varnis::Ref<Varnis::IO::Stream> StreamOf(std::string_view text) {
    const auto stream = Varnis::MakeRef<Varnis::IO::MemoryStream>();
    stream->Write(Varnis::BytesOf(text));
    // Writing leaves the position at the end, where a reader would find nothing.
    stream->SetPosition(0);
    return stream;
}

// An archive that can list only the folder "/dir", which contains a file and a folder.
class MemoryArchive : public Varnis::IO::IArchive {
public:
    explicit MemoryArchive(Contents entries) : entries_(std::move(entries)) {}

    // The transparent comparison of Contents finds a string_view without making a string of it.
    bool HasEntry(std::string_view path) const override { return entries_.contains(path); }
    std::optional<std::vector<std::uint8_t>> GetData(std::string_view path) override {
        const auto entry = entries_.find(path);
        // No entry gives no value, while an empty entry gives an empty vector.
        if (entry == entries_.end()) return std::nullopt;
        return BytesIn(entry->second);
    }
    Varnis::Ref<Varnis::IO::Stream> OpenStream(std::string_view path) override {
        const auto entry = entries_.find(path);
        return entry != entries_.end() ? StreamOf(entry->second) : nullptr;
    }
    std::optional<Folder> ListFolder(std::string_view path) const override {
        // The listing is fixed and does not look at the entries. A test that goes on to read
        // "/dir/file" has to supply it.
        if (path != "/dir") return std::nullopt;
        return Folder{{{"file", "/dir/file"}}, {{"sub", "/dir/sub"}}};
    }

private:
    const Contents entries_;
};

// A web that knows some pages. Other URLs get an error page, and there is no server at "http://down".
class MemoryHttp : public Varnis::IO::IHttpClient {
public:
    explicit MemoryHttp(Contents pages) : pages_(std::move(pages)) {}

    Varnis::Ref<Varnis::IO::IHttpResponse> Get(std::string_view url) override {
        // Only the beginning is compared, so all paths on that server fail too.
        if (url.starts_with("http://down")) throw Varnis::IOException("Connection refused");
        const auto page = pages_.find(url);
        if (page == pages_.end()) return Varnis::MakeRef<Response>(404, "<html>Not found</html>");
        // Known pages answer with 206, not 200, and Exist accepts only that.
        return Varnis::MakeRef<Response>(206, page->second);
    }
    Varnis::Task<Varnis::Ref<Varnis::IO::IHttpResponse>> GetAsync(std::string url) override {
        // The task uses this object, which therefore has to outlive it. The URL is moved into the
        // task, so the string of the caller may end before.
        return Varnis::ThreadPool::Run([this](const std::string& address) { return Get(address); },
                                       std::move(url));
    }
    // Throws like Get if there is no server, instead of returning false.
    bool Exist(std::string_view url) override { return Get(url)->StatusCode() == 206; }

private:
    class Response : public Varnis::IO::IHttpResponse {
    public:
        Response(std::int32_t status, std::string body) : status_(status), body_(std::move(body)) {}
        std::int32_t StatusCode() const override { return status_; }
        // Each call gives a new stream that starts at the beginning.
        Varnis::Ref<Varnis::IO::Stream> InputStream() override { return StreamOf(body_); }
        std::vector<std::uint8_t> ReadContentToEnd() override { return BytesIn(body_); }

    private:
        const std::int32_t status_;
        const std::string body_;
    };

    // Constant, so that several tasks can read it at the same time without a lock.
    const Contents pages_;
};
