#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "framework/core/types/Value.h"

namespace Tools::Messages {

// An object as text, read from bytes that begin with its type. For faulty bytes, `Text` has the part that
// could be read, and `Error` says where and why reading ended.
struct Shown {
    std::string Text;
    std::string Error;
};
Shown Show(std::span<const std::uint8_t> bytes);

std::vector<std::uint8_t> Pack(const Varnis::Value& object);

}  // namespace Tools::Messages
