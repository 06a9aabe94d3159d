#pragma once

#include <span>
#include <string_view>

namespace Render {

// A file of shaders/. The build puts all of them into this library.
struct ShaderText {
    std::string_view File;
    std::string_view Text;
};
std::span<const ShaderText> ShaderTexts();

}  // namespace Render
