#pragma once

#include <string>
#include <string_view>

#include "framework/core/util/Format.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The text for a key, in the player's language. Places such as "{0}" in it are filled with the values.
template <class... Values>
std::string Lang(std::string_view key, const Values&... values) {
    std::string text = Kavra::Data::GameDataManager::Lang(key);
    if constexpr (sizeof...(Values) > 0)
        return Varnis::Format(text, values...);
    else
        return text;
}

}  // namespace Quen
