#include <cstdio>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "tools/draw/Scenes.h"

// draw [PICTURE.png]
int main(int argc, char** argv) {
    using namespace Varnis;
    try {
        std::vector<Picture> large;
        for (const Scene& scene : Scenes) {
            Picture small(1);
            scene.Draw(small);
            std::printf("\n%s\n", scene.Caption);
            std::fflush(stdout);
            small.Print();
            if (argc > 1) scene.Draw(large.emplace_back(10));
        }
        if (argc > 1) Picture::Save(argv[1], large);
        return 0;
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
        return 1;
    }
}
