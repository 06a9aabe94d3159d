#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"

// The head at the beginning of a file, by which readers recognise the format. It is written without a length.
// An ASCII head has one byte for each character, a head of plain text two.
//
// TryLoad… always consumes as many bytes as the head has, even if they differ from it.
namespace Varnis::IO::IOUtil {

void SaveFileHead(IOutputStream& output, std::string_view head);
bool TryLoadFileHead(IInputStream& input, std::string_view head);

void SaveFileHead(IOutputStream& output, std::span<const std::uint8_t> head);
bool TryLoadFileHead(IInputStream& input, std::span<const std::uint8_t> head);

void SaveFileHeadASCII(IOutputStream& output, std::string_view headASCII);
bool TryLoadFileHeadASCII(IInputStream& input, std::string_view headASCII);

// Compares the head and sets the position back, even if the input ends inside the head.
bool TryPickFileHead(IInputStream& input, std::span<const std::uint8_t> head);
bool TryPickFileHeadASCII(IInputStream& input, std::string_view headASCII);

std::vector<std::uint8_t> GetFileHead(IInputStream& input, std::int32_t bytes);
std::string GetFileHeadASCII(IInputStream& input, std::int32_t bytes);

// Like TryLoad…, and `readed` gets the bytes that the input has there.
bool TryValidateFileHead(IInputStream& input, std::span<const std::uint8_t> head_start,
                         std::vector<std::uint8_t>& readed);
bool TryValidateFileHeadASCII(IInputStream& input, std::string_view head_start, std::string& readed);

}  // namespace Varnis::IO::IOUtil
