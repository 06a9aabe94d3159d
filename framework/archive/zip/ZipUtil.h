#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/Visitors.h"
#include "framework/core/stream/SequentialStream.h"

struct zip;
struct zip_file;
struct zip_source;

namespace Varnis::Zarcle {

// Zip archives. An archive that cannot be read or written raises an IOException.
namespace ZipUtil {

struct ZipEntry {
    std::string Name;
    std::int64_t Length;  // in bytes, unpacked
};

// An archive that gets more entries. Close writes all of them in one step, so that the old archive stays
// whole until then. Without Close nothing is written.
class ZipFile {
public:
    // `isNew` drops the entries of an old archive.
    explicit ZipFile(const std::string& file, bool isNew = false);

    // An entry of the same name is replaced. Files are read when Close is called. A file that cannot be
    // opened, or a name that is no UTF-8, is an error at once.
    void Add(const std::string& name, std::span<const std::uint8_t> data);
    void AddFile(const std::string& name, const std::string& file);
    void Close();

private:
    void AddSource(const std::string& name, zip_source* source);

    const std::string file_;
    std::unique_ptr<zip, void (*)(zip*)> archive_;
};

// Reads one entry from its beginning to its end.
class OpenStream : public IO::SequentialStream {
public:
    OpenStream(std::shared_ptr<zip> archive, std::uint64_t index);
    ~OpenStream() override;

    const std::string& EntryName() const noexcept { return entry_.Name; }

    std::size_t Read(std::span<std::uint8_t> buffer) override;
    std::int64_t Position() const override { return pos_; }
    std::int64_t Length() const override { return entry_.Length; }
    // Write and Flush raise NotSupportedException, as a change of the position or the length does.
    void Write(std::span<const std::uint8_t> data) override;
    void Flush() override;

protected:
    void Disposing() override;

private:
    std::shared_ptr<zip> zfile_;
    ZipEntry entry_;
    zip_file* etream_;
    std::int64_t pos_ = 0;
};

using Select = std::function<bool(const ZipEntry& entry)>;

// The archive at this path, or a new and empty one.
std::unique_ptr<ZipFile> CreateZipFile(const std::string& file);

// The first entry in the archive, or the first one that `select` accepts. Null when there is none.
Ref<OpenStream> LoadZipFirstEntry(const std::string& file);
Ref<OpenStream> LoadZipEntry(const std::string& file, const Select& select);
bool ExistEntry(const std::string& file, const Select& select);

// Calls `select` with each entry until it returns true. Gives whether it has returned true.
bool ForEachZipEntry(const std::string& file, const BreakPredicate<const ZipEntry&, OpenStream&>& select);

// A program that puts the files of a folder into a new archive. `args` are the folder and the archive. An
// error is written to the console; the result is then false, and an old archive stays.
bool Main(std::span<const std::string> args);

}  // namespace ZipUtil

}  // namespace Varnis::Zarcle
