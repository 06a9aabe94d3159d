#include "framework/archive/zip/ZipUtil.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <new>
#include <optional>
#include <utility>
#include <zip.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Format.h"
#include "framework/io/files/CFiles.h"

namespace Varnis::Zarcle::ZipUtil {

namespace {

namespace CFiles = IO::CFiles;

// An archive without entries consists of the end mark only.
constexpr std::uint8_t kEmptyArchive[22] = {'P', 'K', 5, 6};

// `what` names the file or the entry that has failed, if it is known.
[[noreturn]] void Fail(zip_error_t& error, const std::string& what = {}) {
    throw IOException(zip_error_strerror(&error) + (what.empty() ? "" : ": " + what));
}

zip_t* Open(const std::string& file, int flags) {
    int code = 0;
    zip_t* const archive = zip_open(file.c_str(), flags, &code);
    if (archive != nullptr) return archive;
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    const std::string reason = zip_error_strerror(&error);
    zip_error_fini(&error);
    throw IOException(reason + ": " + file);
}

std::shared_ptr<zip_t> OpenToRead(const std::string& file) {
    return {Open(file, ZIP_RDONLY), zip_discard};
}

std::uint64_t CountOf(zip_t& archive) {
    return static_cast<std::uint64_t>(zip_get_num_entries(&archive, 0));
}

ZipEntry EntryAt(zip_t& archive, std::uint64_t index) {
    zip_stat_t facts;
    if (zip_stat_index(&archive, index, 0, &facts) != 0) Fail(*zip_get_error(&archive));
    return {facts.name, static_cast<std::int64_t>(facts.size)};
}

// The index of the first entry that `select` accepts.
std::optional<std::uint64_t> Find(zip_t& archive, const Select& select) {
    for (std::uint64_t index = 0; index < CountOf(archive); ++index)
        if (select(EntryAt(archive, index))) return index;
    return std::nullopt;
}

}  // namespace

// ---- Reading

OpenStream::OpenStream(std::shared_ptr<zip> archive, std::uint64_t index)
    : zfile_(std::move(archive)),
      entry_(EntryAt(*zfile_, index)),
      etream_(zip_fopen_index(zfile_.get(), index, 0)) {
    if (etream_ == nullptr) Fail(*zip_get_error(zfile_.get()));
}

OpenStream::~OpenStream() {
    OpenStream::Disposing();
}

std::size_t OpenStream::Read(std::span<std::uint8_t> buffer) {
    if (etream_ == nullptr) throw ObjectDisposedException("Cannot access a closed stream.");
    const zip_int64_t count = zip_fread(etream_, buffer.data(), buffer.size());
    if (count < 0) Fail(*zip_file_get_error(etream_));
    pos_ += count;
    return static_cast<std::size_t>(count);
}

void OpenStream::Write(std::span<const std::uint8_t>) {
    throw NotSupportedException();
}
void OpenStream::Flush() {
    throw NotSupportedException();
}

void OpenStream::Disposing() {
    if (etream_ != nullptr) zip_fclose(std::exchange(etream_, nullptr));
    zfile_ = nullptr;
}

Ref<OpenStream> LoadZipFirstEntry(const std::string& file) {
    return LoadZipEntry(file, [](const ZipEntry&) { return true; });
}

Ref<OpenStream> LoadZipEntry(const std::string& file, const Select& select) {
    const std::shared_ptr<zip_t> archive = OpenToRead(file);
    const std::optional<std::uint64_t> index = Find(*archive, select);
    return index ? MakeRef<OpenStream>(archive, *index) : nullptr;
}

bool ExistEntry(const std::string& file, const Select& select) {
    return Find(*OpenToRead(file), select).has_value();
}

bool ForEachZipEntry(const std::string& file, const BreakPredicate<const ZipEntry&, OpenStream&>& select) {
    const std::shared_ptr<zip_t> archive = OpenToRead(file);
    for (std::uint64_t index = 0; index < CountOf(*archive); ++index) {
        OpenStream stream(archive, index);
        if (select(EntryAt(*archive, index), stream)) return true;
    }
    return false;
}

// ---- Writing

ZipFile::ZipFile(const std::string& file, bool isNew)
    : file_(file), archive_(Open(file, isNew ? ZIP_CREATE | ZIP_TRUNCATE : 0), zip_discard) {}

void ZipFile::Add(const std::string& name, std::span<const std::uint8_t> data) {
    // The library frees its copy, but not an empty one, so there is none for empty data.
    void* const copy = data.empty() ? nullptr : std::malloc(data.size());
    if (copy == nullptr && !data.empty()) throw std::bad_alloc();
    std::copy(data.begin(), data.end(), static_cast<std::uint8_t*>(copy));
    AddSource(name, zip_source_buffer(archive_.get(), copy, data.size(), 1));
}

void ZipFile::AddFile(const std::string& name, const std::string& file) {
    // Opened here once, because Close would not tell which file it cannot read.
    IO::FileStream(file, IO::FileMode::Read);
    AddSource(name, zip_source_file(archive_.get(), file.c_str(), 0, -1));
}

void ZipFile::AddSource(const std::string& name, zip_source* source) {
    zip_t* const archive = archive_.get();
    if (source == nullptr) Fail(*zip_get_error(archive), name);
    const zip_int64_t index =
        zip_file_add(archive, name.c_str(), source, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8);
    if (index < 0) {
        zip_source_free(source);
        Fail(*zip_get_error(archive), name);
    }
    const auto entry = static_cast<std::uint64_t>(index);
    zip_set_file_compression(archive, entry, ZIP_CM_DEFLATE, 9);
    zip_file_set_mtime(archive, entry, std::time(nullptr), 0);
}

void ZipFile::Close() {
    if (CountOf(*archive_) == 0) {
        // Without entries the library would delete the file.
        archive_.reset();
        return CFiles::WriteAllBytes(file_, kEmptyArchive);
    }
    if (zip_close(archive_.get()) != 0) Fail(*zip_get_error(archive_.get()), file_);
    archive_.release();
}

std::unique_ptr<ZipFile> CreateZipFile(const std::string& file) {
    if (!std::filesystem::exists(file)) CFiles::WriteAllBytes(file, kEmptyArchive);
    return std::make_unique<ZipFile>(file);
}

bool Main(std::span<const std::string> args) {
    if (args.size() < 2) {
        std::cout << "Usage: CreateZipFile Path ZipFile\n";
        return false;
    }
    const std::string& folder = args[0];
    const std::string& target = args[1];
    if (!std::filesystem::is_directory(folder)) {
        std::cout << Format("Cannot find directory '{0}'\n", folder);
        return false;
    }
    try {
        ZipFile archive(target, true);
        for (const CFiles::Path& file : CFiles::ListAllFiles(folder, false))
            if (!CFiles::FileEquals(file, target)) archive.AddFile(file.filename().string(), file.string());
        archive.Close();
        return true;
    } catch (const std::exception& error) {
        std::cout << Format("Exception during processing {0}\n", error.what());
        return false;
    }
}

}  // namespace Varnis::Zarcle::ZipUtil
