#include <exception>
#include <fstream>
#include <iostream>
#include <stdexcept>

#include "framework/core/util/Help.h"
#include "tools/art/fonts/FontSource.h"

constexpr std::string_view Usage =
    R"(font SOURCE RESULT    makes a font, for instance of art/fonts/game.txt
)";

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    if (argc != 3) {
        std::cerr << Usage;
        return 2;
    }
    try {
        const std::vector<std::uint8_t> bytes = Fonts::WriteFont(Art::ReadFontSource(argv[1]));
        std::ofstream file(argv[2], std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        file.close();
        if (!file) throw std::runtime_error(std::string(argv[2]) + " cannot be written");
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
