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

// Zip archives. What cannot be read or written raises an IOException.
namespace ZipUtil {

struct ZipEntry {
    std::string Name;
    std::int64_t Length;  // unpacked
};

// An archive that gets more entries. They are written together, in one step, so that the old archive stays
// whole until then. Nothing is written without Close.
class ZipFile {
public:
    // `isNew` drops what an old archive holds.
    explicit ZipFile(const std::string& file, bool isNew = false);

    // A name that is there already gets the new content. Files are read by Close. One that cannot be opened,
    // or has a name that is no UTF-8, is an error at once.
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
    // These raise NotSupportedException, like a change of the position or the length.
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

// In the order of the archive. Null when there is no such entry.
Ref<OpenStream> LoadZipFirstEntry(const std::string& file);
Ref<OpenStream> LoadZipEntry(const std::string& file, const Select& select);
bool ExistEntry(const std::string& file, const Select& select);

// Calls `select` with each entry until it answers true, which is then the result.
bool ForEachZipEntry(const std::string& file, const BreakPredicate<const ZipEntry&, OpenStream&>& select);

// Puts the files of a folder into a new archive: "Path ZipFile". Tells on the console what fails; the answer
// is false then, and an old archive stays.
bool Main(std::span<const std::string> args);

}  // namespace ZipUtil

}  // namespace Varnis::Zarcle
