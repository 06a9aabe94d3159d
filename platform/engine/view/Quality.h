#pragma once

#include <array>
#include <cstdint>

namespace Engine {

struct Machine;

// How much work each picture may make.
struct Quality {
    enum class Shadow { None, Hard, Soft };

    int Level = 3;
    // What follows from a level, until somebody changes it.
    Shadow Shadows = Shadow::Soft;
    int Samples = 4;            // for each pixel, for smooth edges
    float OutlineReach = 1000;  // figures further away have no outline

    float FineUpTo = 14;  // metres; what is further away shows with fewer triangles

    // Kept for those who ask; our own shaders have no use for them.
    int PixelLights = 4;
    int TextureReduction = 0;  // how many times pictures are halved
    bool SoftParticles = true;
    bool Reflections = true;
    bool BillboardsFaceCamera = true;
    int WaitsForDisplay = 0;  // how many times for each frame

    // From 0, the quickest, to 3, the best one; others count as the nearest of these.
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
    // One that plays smoothly there.
    static Quality For(const Machine& machine);
};

// What the machine has, for those who choose a quality by it. 0 is unknown.
struct Machine {
    std::uint32_t GraphicsVendor = 0;  // its number on the bus
    std::uint32_t GraphicsMegabytes = 0;
    bool DrawsInSoftware = false;  // without a graphics card
    std::uint32_t Megabytes = 0;
    std::uint32_t Processors = 0;

    // Of this one; the graphics are those that the application draws with.
    static Machine Describe();
};

}  // namespace Engine
