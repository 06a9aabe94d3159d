#include "simulation/model/records/FixedText.h"

namespace Simulation {

std::string ToText(Lockstep::Fixed value) {
    const bool isNegative = value.Raw < 0;
    const std::uint64_t raw = isNegative ? 0 - static_cast<std::uint64_t>(value.Raw) : value.Raw;
    std::string text = (isNegative ? "-" : "") + std::to_string(raw >> 16);
    if ((raw & 0xffff) != 0) text += '.';
    for (std::uint64_t rest = (raw & 0xffff) * 10; rest != 0; rest = (rest & 0xffff) * 10)
        text += static_cast<char>('0' + (rest >> 16));
    return text;
}

}  // namespace Simulation
