#pragma once

#include <cstdint>

namespace Kavra::Data {

// Classic cups, those for toys and timed ones, from 1 on: the first digit of a cup's number.
constexpr std::int32_t KindOfCup(std::int32_t cup) {
    constexpr std::int32_t kOfOneKind = 1000;
    return cup / kOfOneKind;
}

}  // namespace Kavra::Data
