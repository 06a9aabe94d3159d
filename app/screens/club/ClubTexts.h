#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// How clubs are described, on all pages of their window.
namespace Quen::ClubTexts {

// Its name with its stars, as markup. Empty for a rank that no sheet knows.
std::string Rank(std::int32_t level);
// "12/30", or without a limit for a level that no sheet knows.
std::string Members(std::int64_t count, std::int32_t level);
// What a leader has written, as long as a notice can be.
std::string Notice(std::string_view typed);

}  // namespace Quen::ClubTexts
