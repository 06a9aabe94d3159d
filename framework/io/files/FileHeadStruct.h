#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "framework/core/stream/Stream.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"

namespace Varnis::IO {

// Base of files that hold one thing: a head in ASCII, one byte for each letter, then an S32 version and the
// content. Derived classes keep the content and define how it is written.
//
//     FileHeadStruct::Save(mesh, path);
//     const auto copy = FileHeadStruct::Load<MeshFile>(path);
//
// Loading and saving remove the limits for collections and blocks of bytes, and a caller's stream stays
// without them.
class FileHeadStruct {
public:
    virtual ~FileHeadStruct() = default;

    // Written to the file and read from it, but never checked.
    std::int32_t Version = 0;

    // The types that the content is made of.
    virtual Ref<const IExternalizableFactory> Codec() const = 0;
    // ASCII only.
    virtual std::string Head() const = 0;

    void Write(IOutputStream& output) const;
    // A different head raises an Exception.
    void Read(IInputStream& input);

    static void Save(const FileHeadStruct& file, IOutputStream& output);
    // The stream stays open.
    static void Save(const FileHeadStruct& file, Stream& output);
    static std::vector<std::uint8_t> Save(const FileHeadStruct& file);
    // Overwrites an existing file from its start. If that file is longer, its last bytes stay.
    static void Save(const FileHeadStruct& file, const std::filesystem::path& path);

    // Makes an FT and fills it from a reader of values, a byte stream, the bytes of a file, or a file at a
    // path.
    template <class FT, class Source>
    static FT Load(Source&& source) {
        FT file;
        Load(file, source);
        return file;
    }
    static void Load(FileHeadStruct& file, IInputStream& input);
    static void Load(FileHeadStruct& file, Stream& input);
    static void Load(FileHeadStruct& file, std::span<const std::uint8_t> data);
    static void Load(FileHeadStruct& file, const std::filesystem::path& path);

protected:
    FileHeadStruct() = default;
    FileHeadStruct(const FileHeadStruct&) = default;
    FileHeadStruct& operator=(const FileHeadStruct&) = default;

    virtual void ReadContent(IInputStream& input) = 0;
    virtual void WriteContent(IOutputStream& output) const = 0;
};

}  // namespace Varnis::IO
