#pragma once

#include <chrono>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"

namespace Desktop {

// An invisible display with a window manager, shared by the whole test program. Other programs press keys
// there and move the mouse, as a player would.
class VirtualDisplay {
public:
    static constexpr Varnis::Geometry::Size2D Size = {1280, 1024};

    // The first call starts the display and sets DISPLAY to it.
    static const VirtualDisplay& Get();

    // Runs commands of xdotool, such as "key w". False if they fail.
    bool Do(const std::string& commands) const;
    // Closes the window with this title, as its X does.
    bool Close(const std::string& title) const;

    // The smallest rectangle around all pixels of this colour (0xRRGGBB). Positions count from the top left.
    Varnis::Geometry::Rectangle Find(unsigned colour) const;

private:
    VirtualDisplay();

    const std::string folder_;
};

// The program is killed when this process ends.
inline std::FILE* StartBeside(const std::string& command) {
    return popen(("exec setpriv --pdeathsig KILL " + command + " 2>/dev/null").c_str(), "r");
}

inline const VirtualDisplay& VirtualDisplay::Get() {
    static const VirtualDisplay* const display = new VirtualDisplay;
    return *display;
}

inline VirtualDisplay::VirtualDisplay() : folder_(std::filesystem::temp_directory_path() / "display") {
    std::filesystem::create_directories(folder_);
    const std::string screen = std::to_string(Size.X) + "x" + std::to_string(Size.Y) + "x24";
    std::FILE* const server =
        StartBeside("Xvfb -displayfd 1 -noreset -nolisten tcp -fbdir '" + folder_ + "' -screen 0 " + screen);
    int number = -1;
    if (std::fscanf(server, "%d", &number) != 1)
        throw std::runtime_error("The virtual display does not start");
    setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
    unsetenv("WAYLAND_DISPLAY");
    StartBeside("blackbox");
    // The window manager is ready when it knows the number of the desktop.
    for (int attempt = 0; !Do("get_desktop"); ++attempt) {
        if (attempt == 200) throw std::runtime_error("The window manager does not start");
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
}

inline bool VirtualDisplay::Do(const std::string& commands) const {
    return std::system(("xdotool " + commands + " >/dev/null 2>&1").c_str()) == 0;
}

inline bool VirtualDisplay::Close(const std::string& title) const {
    return std::system(("wmctrl -c '" + title + "' >/dev/null 2>&1").c_str()) == 0;
}

inline Varnis::Geometry::Rectangle VirtualDisplay::Find(unsigned colour) const {
    // The server keeps its picture in a file: a head of numbers, a table of colours, and a number for each
    // pixel.
    std::ifstream file(folder_ + "/Xvfb_screen0", std::ios::binary);
    std::uint32_t head[25];
    file.read(reinterpret_cast<char*>(head), sizeof head);
    const auto headNumber = [&](int index) { return __builtin_bswap32(head[index]); };
    file.seekg(headNumber(0) + headNumber(19) * 12);
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(Size.X * Size.Y));
    file.read(reinterpret_cast<char*>(pixels.data()), static_cast<std::streamsize>(pixels.size() * 4));
    if (!file) throw std::runtime_error("The picture of the virtual display cannot be read");

    Varnis::Geometry::Rectangle found;
    for (int y = 0; y < Size.Y; ++y) {
        for (int x = 0; x < Size.X; ++x) {
            if ((pixels[static_cast<std::size_t>(y * Size.X + x)] & 0xFFFFFF) != colour) continue;
            const Varnis::Geometry::Rectangle pixel(x, y, 1, 1);
            found = found.IsEmpty() ? pixel : Varnis::Geometry::Rectangle::Union(found, pixel);
        }
    }
    return found;
}

}  // namespace Desktop
