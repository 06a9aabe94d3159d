#pragma once

#include <span>
#include <string_view>

#include "framework/reflect/graphs/Differences.h"

// What the forms of objects do not keep, by their design. Any other difference is a fault.
namespace Varnis {

struct Loss {
    std::string_view Reason;
    bool (*Explains)(const Difference& difference);
};

std::span<const Loss> LossesOfBytes();
std::span<const Loss> LossesOfXml();
std::span<const Loss> LossesOfJson();

}  // namespace Varnis
