#pragma once

#include <string>
#include <string_view>

#include "framework/core/types/Value.h"

// Objects as text that people read and change, and that loses nothing:
//
//     Kavra.Data.Info.ClientEnterGameResponse {
//         s2c_code: 200
//         s2c_msg: null
//         names: [
//             "Ana"
//         ]
//         points: {
//             7: 0.5
//         }
//     }
//
// If a field can hold any type, the value begins with the name of its type: "int 5". Blocks of bytes are
// written as 0xffd8.
namespace Tools::Messages {

std::string ToText(const Varnis::Value& value);

// Raises an Exception that names the line.
Varnis::Value FromText(std::string_view text);

}  // namespace Tools::Messages
