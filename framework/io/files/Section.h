#pragma once

#include <cstdint>

#include "framework/core/stream/Stream.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"

// Parts of a file that bring their length: S64, then so many bytes. They may stand one inside the other.
namespace Varnis::IO {

// Writes a section. The length is filled in at the end, so the stream must be able to seek:
//
//     BeginSavePosition section(stream);
//     WriteBody(stream);
//     section.Close();
//
// One that is given up half-way keeps the length 0.
class BeginSavePosition {
public:
    explicit BeginSavePosition(Stream& stream);
    explicit BeginSavePosition(const OutputStream& output) : BeginSavePosition(*output.GetStream()) {}

    // Written so far.
    std::int64_t Length() const { return stream_.Position() - start_; }

    void Close();

private:
    Stream& stream_;
    std::int64_t start_;
};

// Reads the length of a section and stands at its beginning. Taking no more and no less than that is up to
// the reader.
class BeginLoadPosition {
public:
    explicit BeginLoadPosition(Stream& stream);
    explicit BeginLoadPosition(const InputStream& input) : BeginLoadPosition(*input.GetStream()) {}

    // As the data says, so perhaps negative or longer than what follows.
    std::int64_t Length() const noexcept { return length_; }

private:
    std::int64_t length_;
};

// For formats that state the size of a body: Close raises an Exception unless exactly so many bytes were read
// since the beginning.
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
