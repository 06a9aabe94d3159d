/*
 * Draws each scene in the terminal at one pixel per unit and, if a file is named, once more at ten
 * pixels per unit for that file. An exception ends the program with its stack trace and the exit
 * code 1.
 */
#include <cstdio>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/util/Help.h"
#include "tools/draw/Scenes.h"

constexpr std::string_view Usage =
    R"(draw                 shapes, a way around walls, a search for what is near and a ray, here in the terminal
draw PICTURE.png     the same, also in a file
)";

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    using namespace Varnis;
    try {
        std::vector<Picture> large;
        for (const Scene& scene : Scenes) {
            Picture small(1);
            scene.Draw(small);
            std::printf("\n%s\n", scene.Caption);
            std::fflush(stdout);
            small.Print();
            // The large pictures are kept until the loop ends, since Save writes them into one
            // file.
            if (argc > 1) scene.Draw(large.emplace_back(10));
        }
        if (argc > 1) Picture::Save(argv[1], large);
        return 0;
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
        return 1;
    }
}
