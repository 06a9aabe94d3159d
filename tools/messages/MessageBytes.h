#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "framework/core/types/Value.h"

namespace Tools::Messages {

// What an object with its head says. Of faulty bytes `Text` holds what could be read, and `Error` where it
// ended and why.
struct Shown {
    std::string Text;
    std::string Error;
};
Shown Show(std::span<const std::uint8_t> bytes);

std::vector<std::uint8_t> Pack(const Varnis::Value& object);

}  // namespace Tools::Messages
