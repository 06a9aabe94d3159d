#include <stdexcept>
#include <string_view>

#include "platform/engine/assets/Texture.h"

// A picture that can be read can also be written, and is the same after that.
void Try(std::string_view input) {
    try {
        const auto* const bytes = reinterpret_cast<const std::uint8_t*>(input.data());
        const auto picture = Engine::Texture::Read({bytes, input.size()});
        // Large pictures take too long.
        if (picture->Width() * picture->Height() > 100'000) return;
        const auto again = Engine::Texture::Read(picture->ToPng());
        if (!std::ranges::equal(picture->Bytes(), again->Bytes()))
            throw std::logic_error("the picture changed");
    } catch (const std::invalid_argument&) {
    }
}
