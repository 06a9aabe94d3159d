#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Texts about clubs, shared by the pages of their window.
namespace Quen::ClubTexts {

// The name of a rank with its stars, as markup. Empty for an unknown rank.
std::string Rank(std::int32_t level);
// "12/30", or only the first number for an unknown level of the club.
std::string Members(std::int64_t count, std::int32_t level);
// The leader's notice, cut to the longest length that the design tables allow.
std::string Notice(std::string_view typed);

}  // namespace Quen::ClubTexts
