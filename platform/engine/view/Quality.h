#pragma once

#include <array>
#include <cstdint>

namespace Engine {

struct Machine;

// How much work the drawing of a frame may take.
struct Quality {
    enum class Shadow { None, Hard, Soft };

    int Level = 3;
    // The values below follow from the level, but can be changed afterwards.
    Shadow Shadows = Shadow::Soft;
    int Samples = 4;            // a pixel, for smooth edges; 0 or 1 for none
    float OutlineReach = 1000;  // metres; figures farther away have no outline

    float FineUpTo = 14;  // metres; objects farther away are drawn with fewer triangles

    // Set by the game for slow and fast machines, but not used by our own shaders.
    int PixelLights = 4;
    int TextureReduction = 0;  // how many times pictures are halved
    bool SoftParticles = true;
    bool Reflections = true;
    bool BillboardsFaceCamera = true;
    int WaitsForDisplay = 0;  // refreshes of the display for each frame

    // The settings of a level, from 0, the fastest, to 3, the best. Other numbers count as the nearest of
    // these.
    static constexpr Quality Of(int level) {
        constexpr std::array<Quality, 4> levels = {Quality{.Level = 0,
                                                           .Shadows = Shadow::None,
                                                           .Samples = 0,
                                                           .OutlineReach = 20,
                                                           .FineUpTo = 0,
                                                           .PixelLights = 2,
                                                           .SoftParticles = false,
                                                           .Reflections = false,
                                                           .BillboardsFaceCamera = false},
                                                   Quality{.Level = 1,
                                                           .Shadows = Shadow::Hard,
                                                           .Samples = 0,
                                                           .OutlineReach = 20,
                                                           .PixelLights = 2,
                                                           .SoftParticles = false,
                                                           .Reflections = false,
                                                           .BillboardsFaceCamera = false},
                                                   Quality{.Level = 2,
                                                           .Shadows = Shadow::Soft,
                                                           .Samples = 2,
                                                           .OutlineReach = 40,
                                                           .SoftParticles = false},
                                                   Quality{}};
        return levels[static_cast<std::size_t>(level < 0 ? 0 : level > 3 ? 3 : level)];
    }
    // A quality with which the game runs smoothly on this machine.
    static Quality For(const Machine& machine);
};

// The hardware of a machine, for the choice of a quality. 0 is unknown.
struct Machine {
    std::uint32_t GraphicsVendor = 0;  // the PCI number of the maker
    std::uint32_t GraphicsMegabytes = 0;
    bool DrawsInSoftware = false;  // without a graphics card
    std::uint32_t Megabytes = 0;
    std::uint32_t Processors = 0;

    // Describes this machine, with the graphics device that the application uses.
    static Machine Describe();
};

}  // namespace Engine
