#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/view/Daylight.h"
#include "tools/art/course/Props.h"

namespace Art {

// What is special to see on a course, and its light. art/courses has a file for each course that is put
// together from pieces; README.md there tells what can stand in it.
struct Scene {
    std::string Hour = "noon";  // a name in art/courses/hours.txt
    // Colours of the palette.
    std::string Sea = "Water", Foam = "Foam";
    std::string Rim, Ground;  // of firm ground; empty for paths and lawns
    std::string Loose;        // of flat ground that moves or gives way; empty for planks
    std::vector<std::string> Slide{"Sky", "LightSky", "Sky", "LightSky"};  // its lanes, from left to right
    struct Wall {
        std::string Top, Colour, Panels;
    };
    std::optional<Wall> Walls;  // without it, walls are of stone
    std::string Field;        // what is painted on the ground: "curling", or "court"; empty for lines on ice
    bool HasSnow = false;     // on the islands around it, and its ground stands on ice
    bool IsInClouds = false;  // clouds take the place of islands and piles
    struct Landmark {
        std::string Name;
        Vector3 Place;  // metres from the start; Y counts from the sea
        float Size = 1;
        float Turn = 0;  // degrees; at 0 it looks back to the start
    };
    std::vector<Landmark> Landmarks;
    // A landmark that one runs to, far behind the finish.
    struct Goal {
        std::string Name;
        float Size = 1;
        float Away = 0;  // metres from the finish
        float Turn = 0;  // degrees, from ahead to the right; it looks back to the finish
    };
    std::vector<Goal> Goals;
    // What swims and flies beside the way.
    struct Life {
        std::string Name;
        int Count = 0;
    };
    std::vector<Life> Lives;
};

// Reads the file of a course. A course without a file gets the defaults of Scene.
Scene ReadScene(std::string_view course);

// The light of its hour.
Engine::Daylight::Hour ReadHour(const Scene& scene);

}  // namespace Art
