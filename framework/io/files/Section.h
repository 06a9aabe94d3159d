#pragma once

#include <cstdint>

#include "framework/core/stream/Stream.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"

// Sections of a file: an S64 length, then that many bytes. A section may contain others.
namespace Varnis::IO {

// Writes a section. Close fills in the length, so the stream must be able to seek:
//
//     BeginSavePosition section(stream);
//     WriteBody(stream);
//     section.Close();
//
// Without Close the length stays 0.
class BeginSavePosition {
public:
    explicit BeginSavePosition(Stream& stream);
    explicit BeginSavePosition(const OutputStream& output) : BeginSavePosition(*output.GetStream()) {}

    // Bytes written so far.
    std::int64_t Length() const { return stream_.Position() - start_; }

    void Close();

private:
    Stream& stream_;
    std::int64_t start_;
};

// Reads the length of a section, and leaves the stream at the beginning of its content. The caller must read
// exactly that many bytes.
class BeginLoadPosition {
public:
    explicit BeginLoadPosition(Stream& stream);
    explicit BeginLoadPosition(const InputStream& input) : BeginLoadPosition(*input.GetStream()) {}

    // The length that the data states: it may be negative, or longer than the rest of the stream.
    std::int64_t Length() const noexcept { return length_; }

private:
    std::int64_t length_;
};

// For formats that state the size of a body: Close raises an Exception unless exactly `expect` bytes were
// read since the constructor.
class BeginValidateBodySize {
public:
    BeginValidateBodySize(const IInputStream& input, std::int64_t expect)
        : input_(input), start_(input.Position()), expect_(expect) {}

    void Close() const;

private:
    const IInputStream& input_;
    std::int64_t start_;
    std::int64_t expect_;
};

}  // namespace Varnis::IO
