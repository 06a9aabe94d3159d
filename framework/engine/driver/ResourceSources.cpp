/*
 * Looks for a resource in one place per function: the program itself, the app's package, the web,
 * or a developer's folder. The loaders give a ResourceData, in which no value means missing and an
 * empty vector means a resource without content, and StreamOf keeps that difference. In the test
 * folder, Find first settles whether the file exists, and an error after that is logged before the
 * file counts as missing.
 */
#include "framework/engine/driver/ResourceSources.h"

#include <chrono>
#include <filesystem>
#include <thread>
#include <utility>

#include "framework/core/await/Awaiter.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/WWWHelper.h"
#include "platform/engine/WebRequest.h"
#include "platform/engine/assets/PlainBytes.h"

namespace Varnis::Engine3D::Impl::ResourceSources {

namespace {

using Engine::WebRequest;
using IO::ResourceData;

constexpr std::string_view kTestPath = "Load Data From Test Path : ";

std::vector<std::uint8_t> CopyOf(std::span<const std::byte> bytes) {
    const auto* const first = reinterpret_cast<const std::uint8_t*>(bytes.data());
    return {first, first + bytes.size()};
}

// Logs what was found, when IsDebug is set.
void NoteFound(std::string_view source, std::string_view path, std::int64_t size) {
    if (EngineDriver::IsDebug)
        Engine::Application::Current().Log().Information(std::string(source) + std::string(path) + " -> " +
                                                         std::to_string(size) + " (bytes)");
}

ResourceData Noted(ResourceData data, std::string_view source, std::string_view path) {
    if (data) NoteFound(source, path, static_cast<std::int64_t>(data->size()));
    return data;
}

// On a machine without a Java side there is no package, so its files are missing.
template <class Ask>
auto AskPackage(Ask ask) -> decltype(ask(WWWHelper::Instance())) {
    try {
        return ask(WWWHelper::Instance());
    } catch (const Engine::JavaError&) {
        // Every JavaError raised by ask ends here, not just that of a missing Java side, and gives
        // false or no data.
        return {};
    }
}

ResourceData ReadFromPackage(const std::string& path) {
    return AskPackage([&](WWWHelper& files) { return files.getJavaData(path); });
}

ResourceData BodyOf(const WebRequest& request) {
    // Only the error text decides: an empty body without an error is data of length 0.
    if (!request.Error().empty()) return std::nullopt;
    const auto body = request.Bytes();
    return std::vector<std::uint8_t>(body.begin(), body.end());
}

void ReportBrokenTestFile(const std::exception& error, const std::string& file) {
    Engine::Log& log = Engine::Application::Current().Log();
    log.Error(error.what());
    log.Error(std::string(kTestPath) + file);
}

}  // namespace

Ref<IO::Stream> StreamOf(ResourceData data) {
    if (!data) return nullptr;
    struct Kept {
        explicit Kept(std::vector<std::uint8_t> bytes)
            : Bytes(std::move(bytes)), Stream(std::span<const std::uint8_t>(Bytes)) {}
        // Declared before Stream, because members are built in this order and Stream is given a
        // view of these bytes.
        const std::vector<std::uint8_t> Bytes;
        IO::MemoryStream Stream;
    };
    const auto kept = std::make_shared<Kept>(*std::move(data));
    // The pointer leads to Stream but owns the whole Kept, so the bytes live as long as anyone
    // holds the stream.
    return std::shared_ptr<IO::Stream>(kept, &kept->Stream);
}

ResourceData LoadBuiltIn(std::string_view path) {
    const auto text = EngineDriver::LoadFromResources<Engine::PlainBytes>(path);
    if (text == nullptr) return std::nullopt;
    return Noted(CopyOf(text->Bytes), "Load Data From Engine Resources : ", path);
}

// ---- The package of the app

ResourceData LoadFromPackage(std::string_view path) {
    return Noted(ReadFromPackage(std::string(path)), "Load Data From JAR : ", path);
}

Task<ResourceData> LoadFromPackageAsync(std::string path) {
    // In AndroidWWWHelper this check also opens the Java class, so the worker below finds it open
    // and need not ask for the current application, which only the main thread may do.
    if (!AskPackage([&](WWWHelper& files) { return files.isFileExists(path); })) co_return std::nullopt;
    co_return Noted(co_await ThreadPool::Run(ReadFromPackage, path), "Load Data From JAR : ", path);
}

// ---- The web

ResourceData LoadFromWeb(std::string_view address) {
    // Blocks the calling thread until the request is done, looking about once a millisecond.
    const auto request = WebRequest::Get(std::string(address));
    while (!request->IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return BodyOf(*request);
}

Task<ResourceData> LoadFromWebAsync(std::string address) {
    const auto request = co_await WebRequest::Get(std::move(address));
    co_return BodyOf(*request);
}

Ref<IO::Stream> OpenTextFromWeb(std::string_view address) {
    const ResourceData body = LoadFromWeb(address);
    if (!body) return nullptr;
    // The whole body is decoded first, so what is read from the stream is the decoded text.
    const std::string text = CUtils::DecodeUTF8(*body);
    return StreamOf(std::vector<std::uint8_t>(text.begin(), text.end()));
}

// ---- The test folder

bool TestFolder::Exists() const {
    std::error_code error;
    return !path_.empty() && std::filesystem::is_directory(path_, error);
}

std::string TestFolder::Find(std::string_view path) const {
    // Must come first: with an empty path_, the joined path would start at the root of the file
    // system.
    if (!Exists()) return "";
    std::error_code error;
    // With /work as the current folder and data as path_, a/../b.txt becomes /work/data/b.txt. If
    // this fails, the path is empty and the test below finds no file.
    const auto file = std::filesystem::absolute(path_ + "/" + std::string(path), error).lexically_normal();
    return std::filesystem::is_regular_file(file, error) ? file.string() : "";
}

ResourceData TestFolder::Load(std::string_view path) const {
    const std::string file = Find(path);
    if (file.empty()) return std::nullopt;
    try {
        // The file can vanish or be unreadable after Find has seen it, so reading stays inside the
        // try.
        return Noted(IO::ReadAllBytes(file), kTestPath, file);
    } catch (const std::exception& error) {
        ReportBrokenTestFile(error, file);
        return std::nullopt;
    }
}

Task<ResourceData> TestFolder::LoadAsync(std::string path) const {
    const std::string file = Find(path);
    if (file.empty()) co_return std::nullopt;
    try {
        // The lambda has its own copy of the name. After the wait only local values are used, so
        // the folder object is no longer needed.
        co_return Noted(co_await ThreadPool::Run([file] { return IO::ReadAllBytes(file); }), kTestPath, file);
    } catch (const std::exception& error) {
        ReportBrokenTestFile(error, file);
    }
    co_return std::nullopt;
}

Ref<IO::Stream> TestFolder::Open(std::string_view path) const {
    const std::string file = Find(path);
    if (file.empty()) return nullptr;
    try {
        // The file is opened but not read as a whole. An error from Length is caught like one from
        // opening.
        const auto stream = MakeRef<IO::FileStream>(file, IO::FileMode::Read);
        NoteFound(kTestPath, file, stream->Length());
        return stream;
    } catch (const std::exception& error) {
        ReportBrokenTestFile(error, file);
        return nullptr;
    }
}

}  // namespace Varnis::Engine3D::Impl::ResourceSources
