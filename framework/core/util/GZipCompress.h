#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/stream/Stream.h"

// Data in the gzip format: written as one member, read with all members that follow each other. Damaged data
// raises InvalidDataException, text that is no Base64 FormatException.
namespace Varnis::GZipCompress {

// From the input's position to its end, or to the end of its gzip data. Both streams stay open.
void Compress(IO::Stream& input, IO::Stream& output);
void Decompress(IO::Stream& input, IO::Stream& output);

std::vector<std::uint8_t> Compress(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> Decompress(std::span<const std::uint8_t> bytes);

// Text as the Base64 form of its compressed UTF-8 bytes.
std::string Compress(std::string_view text);
std::string Decompress(std::string_view text);

// A file: writes "NAME.gz" beside it and keeps the file. Hidden files and those that end in ".gz" are left
// out. A folder: does so with every file directly in it; the first failure ends the walk.
void Compress(const std::filesystem::directory_entry& fileOrFolder);

// A file: writes its decompressed content beside it, under its name without the last extension, whatever that
// is. An old file of that name is replaced when everything is decompressed, and stays as it was when anything
// fails. A file without an extension raises IOException. A folder: does so with every file directly in it,
// compressed or not; the first failure ends the walk.
void Decompress(const std::filesystem::directory_entry& fileOrFolder);

}  // namespace Varnis::GZipCompress
