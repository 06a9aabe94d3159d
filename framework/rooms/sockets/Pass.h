#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>

namespace Varnis::Rooms {

// Stands in front of every datagram and proves which client it belongs to. The server sends it to the client
// as the first message of their connection.
struct Pass {
    static constexpr std::size_t Size = 12;

    std::uint32_t Number = 0;
    std::uint64_t Key = 0;

    void Write(std::uint8_t* place) const {
        std::memcpy(place, &Number, sizeof Number);
        std::memcpy(place + sizeof Number, &Key, sizeof Key);
    }
    static std::optional<Pass> Read(std::span<const std::uint8_t> bytes) {
        if (bytes.size() < Size) return std::nullopt;
        Pass pass;
        std::memcpy(&pass.Number, bytes.data(), sizeof pass.Number);
        std::memcpy(&pass.Key, bytes.data() + sizeof pass.Number, sizeof pass.Key);
        return pass;
    }
    bool operator==(const Pass&) const = default;
};

}  // namespace Varnis::Rooms
