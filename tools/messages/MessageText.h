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
// Where any type may stand, the name of the type comes first: "int 5". Blocks of bytes are written as 0xffd8.
namespace Tools::Messages {

std::string ToText(const Varnis::Value& value);

// Raises an Exception that names the line.
Varnis::Value FromText(std::string_view text);

}  // namespace Tools::Messages
