/*
 * Fetches an address on a detached thread and hands the result back through a shared Fetch. Start
 * turns anything that is not a web address into a file path, starts the thread and registers the
 * request with the frame loop. Run passes the parts of the file or the web answer to one receiver,
 * which collects them in memory or writes them to a NewFile. The response belongs to the thread
 * until isDone is set, so reading goes through Answer.
 */
#include "platform/engine/WebRequest.h"

#include <array>
#include <cerrno>
#include <fstream>
#include <string_view>
#include <system_error>
#include <thread>
#include <utility>

#include "platform/engine/Application.h"
#include "platform/engine/Escapes.h"
#include "platform/engine/WholeFile.h"

namespace Engine {

namespace {

// The largest answer that is kept in memory, in bytes, since a server may send without end.
constexpr std::size_t kMaxBody = 64 << 20;

std::string PathIn(std::string_view address) {
    constexpr std::string_view kJarScheme = "jar:";
    constexpr std::string_view kFileScheme = "file://";
    if (address.starts_with(kJarScheme)) address.remove_prefix(kJarScheme.size());
    if (!address.starts_with(kFileScheme)) return std::string(address);
    return DecodeEscapes(address.substr(kFileScheme.size()));
}

void Fail(const std::filesystem::path& file) {
    throw std::system_error(errno, std::generic_category(), file.string());
}

void ReadFile(const std::string& path, const IWebClient::Receiver& receive) {
    errno = 0;
    std::ifstream file(path, std::ios::binary);
    if (!file.is_open()) Fail(path);
    std::array<char, 64 * 1024> part;
    // The last read comes up short and sets the stream's fail state, yet its bytes still count:
    // 100,000 bytes arrive as 65,536 and 34,464, and the read after that gets none and ends the
    // loop.
    while (file.read(part.data(), part.size()), file.gcount() > 0) {
        receive(
            {reinterpret_cast<const std::uint8_t*>(part.data()), static_cast<std::size_t>(file.gcount())});
    }
    // A folder can be opened as a file, and only fails when it is read.
    if (file.bad()) Fail(path);
}

std::span<const std::uint8_t> BytesOf(const std::string& body) {
    return {reinterpret_cast<const std::uint8_t*>(body.data()), body.size()};
}

std::shared_ptr<Texture> ReadPicture(const std::string& body) {
    try {
        return Texture::Read(BytesOf(body));
    } catch (const std::invalid_argument&) {
        return nullptr;
    }
}

// A file that gets its name when it is complete.
class NewFile {
public:
    explicit NewFile(const std::filesystem::path& path) : path_(path), temporary_(path) {
        temporary_ += ".part";
    }
    // An open stream means that Finish did not succeed, so the partial file is removed. That is
    // why Finish closes the stream only after PutInPlace.
    ~NewFile() {
        if (!stream_.is_open()) return;
        stream_.close();
        std::error_code ignored;
        std::filesystem::remove(temporary_, ignored);
    }

    void Write(std::span<const std::uint8_t> part) {
        if (!stream_.is_open()) stream_.open(temporary_, std::ios::binary);
        stream_.write(reinterpret_cast<const char*>(part.data()), static_cast<std::streamsize>(part.size()));
        if (!stream_) Fail(path_);
    }
    void Finish() {
        if (!stream_.is_open()) return;
        // PutInPlace opens the file anew to sync it, so bytes still in the stream's buffer have to
        // be written out first.
        if (!stream_.flush()) Fail(path_);
        PutInPlace(temporary_, path_);
        stream_.close();
    }

private:
    const std::filesystem::path path_;
    std::filesystem::path temporary_;
    std::ofstream stream_;
};

}  // namespace

std::shared_ptr<WebRequest> WebRequest::Get(std::string address) {
    return Start(std::move(address), Kind::Bytes, {});
}

std::shared_ptr<WebRequest> WebRequest::GetPicture(std::string address) {
    return Start(std::move(address), Kind::Picture, {});
}

std::shared_ptr<WebRequest> WebRequest::Download(std::string address, std::filesystem::path file) {
    return Start(std::move(address), Kind::Bytes, std::move(file));
}

// The thread shares ownership of fetch_ and does not touch the request itself, which may therefore
// be destroyed first.
std::shared_ptr<WebRequest> WebRequest::Start(std::string address, Kind kind, std::filesystem::path file) {
    Application& application = Application::Current();
    const std::shared_ptr<WebRequest> request(new WebRequest(application.Loop()));
    if (!IsOfTheWeb(address)) address = application.FileOf(PathIn(address));
    // The thread is detached, so that a stalled server does not hold up the end of the game.
    std::thread([fetch = request->fetch_, webClient = application.WebClient(), address = std::move(address),
                 kind, file = std::move(file)] {
        fetch->Run(webClient.get(), address, kind, file);
    }).detach();
    // The request is both the instruction and the waiter, so the frame loop keeps it alive until it is done.
    application.Loop().Wait(request, *request);
    return request;
}

void WebRequest::Fetch::Run(IWebClient* webClient, const std::string& address, Kind kind,
                            const std::filesystem::path& file) {
    const bool isOfTheWeb = IsOfTheWeb(address);
    // Used only when an exception ends the run. A file counts as missing until its first part
    // arrives, which sets 200; a web request that breaks off reports 0.
    int code = isOfTheWeb ? 0 : 404;
    try {
        NewFile newFile(file);
        const auto receive = [&](std::span<const std::uint8_t> part) {
            if (isCancelled) throw std::runtime_error("The request was given up");
            if (!isOfTheWeb) code = 200;
            if (file.empty()) {
                if (isOfTheWeb && response.body.size() + part.size() > kMaxBody)
                    throw std::runtime_error("The answer is too long");
                response.body.append(reinterpret_cast<const char*>(part.data()), part.size());
            } else {
                newFile.Write(part);
            }
        };
        if (!isOfTheWeb) {
            ReadFile(address, receive);
            response.code = 200;
        } else if (webClient != nullptr) {
            response.code = webClient->Get(address, receive);
        } else {
            throw std::runtime_error("There is no web client for " + address);
        }
        if (response.code >= 200 && response.code < 300) {
            newFile.Finish();
        } else {
            response.error = "The server answered " + std::to_string(response.code);
        }
        if (kind == Kind::Picture && response.error.empty()) response.picture = ReadPicture(response.body);
    } catch (const std::exception& error) {
        response = {code, error.what(), {}, nullptr};
    }
    // Has to be the last access to the response here: the release pairs with the acquire in
    // IsDone, so whoever sees true also sees the finished response.
    isDone.store(true, std::memory_order_release);
}

const WebRequest::Response& WebRequest::Answer() const noexcept {
    static const auto& none = *new Response();
    return IsDone() ? fetch_->response : none;
}

std::span<const std::uint8_t> WebRequest::Bytes() const noexcept {
    return BytesOf(Answer().body);
}

void WebRequest::Release() {
    fetch_->isCancelled = true;
    // Until isDone is set the thread may be writing to the response, so only the flag may be
    // touched; the thread looks at it when the next part arrives. Code and error survive a
    // release.
    if (!IsDone()) return;
    fetch_->response.body = std::string();
    fetch_->response.picture = nullptr;
}

}  // namespace Engine
