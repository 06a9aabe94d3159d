#pragma once

#include <span>
#include <string_view>

#include "framework/reflect/graphs/Differences.h"

// What is lost, by design, when an object is written in one of these formats and read back. Any other
// difference is a fault.
namespace Varnis {

struct Loss {
    std::string_view Reason;
    bool (*Explains)(const Difference& difference);
};

std::span<const Loss> LossesOfBytes();
std::span<const Loss> LossesOfXml();
std::span<const Loss> LossesOfJson();

}  // namespace Varnis
