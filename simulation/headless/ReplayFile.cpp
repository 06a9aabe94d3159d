#include "simulation/headless/ReplayFile.h"

#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/Utf16.h"
#include "platform/lockstep/run/Transport.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Simulation {
namespace {

using Varnis::FormatException;

// A file begins with this and the digest of the recording behind it.
constexpr std::string_view Head = "BATTLE REPLAY ";
constexpr std::size_t DigestSize = 32;
// In bytes. A match of three rounds takes less than one of the 64 MiB.
constexpr std::uintmax_t LargestSize = 64 << 20;

}  // namespace

void SaveReplay(const std::filesystem::path& path, std::span<const std::uint8_t> recording) {
    Varnis::IO::ReplaceFile(path, [&](Varnis::IO::Stream& file) {
        file.Write(Varnis::BytesOf(std::string(Head) + Varnis::CMD5::CalculateMD5(recording)));
        file.Write(recording);
    });
}

std::vector<std::uint8_t> LoadReplay(const std::filesystem::path& path) {
    // A device may have no end.
    if (const auto kind = std::filesystem::status(path);
        std::filesystem::exists(kind) &&
        (!std::filesystem::is_regular_file(kind) || std::filesystem::file_size(path) > LargestSize))
        throw FormatException(path.string() + " is no replay");
    std::vector<std::uint8_t> file = Varnis::IO::ReadAllBytes(path);
    const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
    if (!text.starts_with(Head)) throw FormatException(path.string() + " is no replay");
    const std::size_t begin = std::min(Head.size() + DigestSize, file.size());
    const std::vector<std::uint8_t> recording(file.begin() + static_cast<std::ptrdiff_t>(begin), file.end());
    // A recording begins with its schema.
    std::uint64_t schema = 0;
    if (recording.size() < sizeof schema ||
        text.substr(Head.size(), DigestSize) != Varnis::CMD5::CalculateMD5(recording))
        throw FormatException(path.string() + " is damaged");
    Lockstep::BitStream(recording).Serialize(schema);
    if (schema != RulesDefinition(".").Schema())
        throw FormatException(path.string() + " was recorded by another version of the game");
    return recording;
}

}  // namespace Simulation
