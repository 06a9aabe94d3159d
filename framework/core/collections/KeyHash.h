#pragma once

#include <cstdint>
#include <cstring>
#include <string_view>

// The hashes of keys. They differ from one run of the program to the next, so that nobody can send keys
// chosen to have equal hashes, which would make a map slow. Nothing that a user sees depends on them.
namespace Varnis::KeyHash {

// Random numbers of this run. They are made before all other static objects, whose maps may need them.
struct Secrets {
    Secrets();
    std::uint64_t Text;
    std::uint64_t Factor;  // odd
};
extern const Secrets Secret;

// Spreads a hash over 32 bits. std::hash of a number is the number itself.
inline std::uint32_t Mixed(std::uint64_t hash) noexcept {
    return static_cast<std::uint32_t>((hash * Secret.Factor) >> 32);
}

namespace Detail {

template <class Word>
std::uint64_t Load(const char* place) noexcept {
    Word word;
    std::memcpy(&word, place, sizeof word);
    return word;
}
inline std::uint64_t Folded(std::uint64_t value) noexcept {
    const unsigned __int128 product = static_cast<unsigned __int128>(value) * Secret.Factor;
    return static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64);
}

}  // namespace Detail

inline std::uint64_t OfText(std::string_view text) noexcept {
    using Detail::Load;
    const char* place = text.data();
    const char* const end = place + text.size();
    std::uint64_t hash = Secret.Text;
    if (text.size() >= 8) {
        for (; end - place > 8; place += 8) hash = Detail::Folded(hash ^ Load<std::uint64_t>(place));
        return Detail::Folded(hash ^ Load<std::uint64_t>(end - 8)) + text.size();
    }
    if (text.size() >= 4) {
        hash ^= Load<std::uint32_t>(place) << 32 | Load<std::uint32_t>(end - 4);
    } else {
        for (; place != end; ++place) hash = hash << 8 ^ Load<std::uint8_t>(place);
    }
    return Detail::Folded(hash) + text.size();
}

}  // namespace Varnis::KeyHash
