#pragma once

#include <span>
#include <string_view>

#include "tools/objects/Differences.h"

// What the forms of objects do not keep, by their design. Any other difference is a fault.

struct Loss {
    std::string_view Reason;
    bool (*Explains)(const Difference& difference);
};

std::span<const Loss> LossesOfBytes();
std::span<const Loss> LossesOfXml();
std::span<const Loss> LossesOfJson();
