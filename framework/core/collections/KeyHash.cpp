#include "framework/core/collections/KeyHash.h"

#include <random>

namespace Varnis::KeyHash {

namespace {

std::uint64_t Random64() {
    std::random_device random;
    return std::uint64_t{random()} << 32 | random();
}

}  // namespace

Secrets::Secrets() : Text(Random64()), Factor(Random64() | 1) {}

// Made before all other static objects.
[[gnu::init_priority(101)]] const Secrets Secret;

}  // namespace Varnis::KeyHash
