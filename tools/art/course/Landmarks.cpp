#include "tools/art/course/Landmarks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Daylight.h"
#include "tools/art/SourceFile.h"
#include "tools/art/course/Nature.h"

namespace Art {

namespace {

const std::filesystem::path Folder = "art/courses";

// ---- landmarks, each on 0

// On its hill, with its sails towards those who come.
Shape Windmill(const Props& props) {
    constexpr float high = 4, ahead = 2.2f;
    Shape mill = MillHouse(props, high, ahead);
    mill.In({props["LightCream"], props["Wood"], Look::Stripes}, 0.05f);
    for (const float turn : {20.0f, 110.0f})
        mill.Box({0, high, -ahead}, {0.45f, 4.6f, 0.1f}, 0.08f, {0, 0, turn});
    return mill;
}

// A bow over the way, from cloud to cloud. Its feet stand 30 m to both sides.
Shape Rainbow(const Props& props) {
    constexpr std::array colours = {"Coral", "Ginger", "Sun", "Leaf", "Sky", "Grape"};
    constexpr float radius = 33, width = 1.1f;
    constexpr int steps = 24;
    Shape rainbow(0.5f);
    for (std::size_t i = 0; i < colours.size(); ++i) {
        const float reach = radius - 1.7f * width * static_cast<float>(i);
        std::vector<Vector3> points;
        for (int step = 0; step <= steps; ++step) {
            const float angle = std::numbers::pi_v<float> * static_cast<float>(step) / steps;
            points.emplace_back(-reach * std::cos(angle), reach * std::sin(angle), 0);
        }
        rainbow.In({props[colours[i]], props[colours[i]], Look::Backdrop}, 0.05f).Tube(points, width);
    }
    rainbow.In({props["LightCream"], props["LightCream"], Look::Cloud}, 1.2f);
    for (const float side : {-1.0f, 1.0f})
        rainbow.Ball({side * 29, 0, 0}, {7, 4.5f, 4.5f})
            .Ball({side * 34, -0.6f, 1}, {5, 3.2f, 4})
            .Ball({side * 24.5f, -0.8f, -1}, {3.6f, 2.6f, 3.4f});
    return rainbow;
}

// Asleep, in its nightcap. The sky does not swallow it, however far away it is.
Shape Moon(const Props& props) {
    const auto lit = [&](std::string_view colour) {
        return Paint{props[colour], props[colour], Look::Backdrop};
    };
    Shape moon(0.3f);
    moon.In(lit("LightSun"), 0.2f).Ball({}, {10, 10, 3}).Ball({6.4f, 1.6f, 0}, {8.4f, 8.4f, 6}).Cut();
    moon.In(lit("Ink"), 0.05f)
        .Tube({{-6.6f, 1.6f, -2.3f}, {-5.8f, 0.9f, -2.5f}, {-4.8f, 0.8f, -2.5f}, {-4, 1.4f, -2.3f}}, 0.26f)
        .Tube({{-5.4f, -3.2f, -2.5f}, {-4.6f, -3.8f, -2.4f}, {-3.6f, -3.7f, -2.3f}}, 0.26f);
    moon.In(lit("Candy"), 0.1f).Ball({-6.4f, -1.4f, -2.1f}, {1, 0.8f, 0.5f});
    moon.In(lit("Grape"), 0.3f)
        .Limb({-3.4f, 8.4f, 0}, 3.6f, {-6.6f, 13, 0}, 1.9f)
        .Limb({-6.6f, 13, 0}, 1.9f, {-11.4f, 12, 0}, 0.9f);
    moon.In(lit("LightCream"), 0.3f)
        .Tube({{-7, 6.9f, 0}, {-3.6f, 8, 0}, {0, 9, 0}}, 1.3f)
        .Ball({-12.2f, 10.8f, 0}, Vector3(1.6f));
    return moon;
}

struct Kind {
    std::string_view Name;
    Shape (*Make)(const Props&);
};
constexpr std::array Kinds = {Kind{"windmill", Windmill}, Kind{"rainbow", Rainbow}, Kind{"moon", Moon}};

}  // namespace

Scene ReadScene(std::string_view course) {
    Scene scene;
    const std::filesystem::path file = Folder / (std::string(course) + ".txt");
    if (!std::filesystem::exists(file)) return scene;
    for (const Varnis::TextNode& line : ReadSource(file)) {
        Words words(line.Value, {file.string(), line.Line});
        if (line.Name == "hour") {
            scene.Hour = words.Next("an hour");
        } else if (line.Name == "sea") {
            scene.Sea = words.Next("a colour");
            scene.Foam = words.Next("the colour of its foam");
        } else if (line.Name == "slide") {
            scene.Slide.clear();
            do scene.Slide.emplace_back(words.Next("the colours of its lanes"));
            while (!words.IsAtEnd());
        } else if (line.Name == "landmark") {
            Scene::Landmark& landmark = scene.Landmarks.emplace_back();
            landmark.Name = words.Next("a landmark");
            if (std::ranges::find(Kinds, landmark.Name, &Kind::Name) == Kinds.end())
                Refuse(words.Where(), "there is no landmark \"" + landmark.Name + "\"");
            landmark.Place = words.NextVector("its place");
            landmark.Size = words.NextNumber("its size");
        } else {
            Refuse(words.Where(), "a course has an hour, a sea, slides and landmarks");
        }
        words.End();
    }
    return scene;
}

void AddHour(GameObject& course, const Scene& scene) {
    if (scene.Hour.empty()) return;
    const std::string file = (Folder / "hours.txt").string();
    const std::vector<Varnis::TextNode> hours = ReadSource(file);
    const auto hour = std::ranges::find(hours, scene.Hour, &Varnis::TextNode::Name);
    if (hour == hours.end()) Refuse({file, 1}, "there is no hour \"" + scene.Hour + "\"");
    auto& light = course.AddComponent<Engine::Daylight>()->Light;
    for (const Varnis::TextNode& line : hour->Parts) {
        Words words(line.Value, {file, line.Line});
        if (line.Name == "sky") {
            const auto next = [&] {
                const Vector3 colour = words.NextVector("red, green and blue");
                return Engine::Colour(static_cast<std::uint8_t>(colour.X),
                                      static_cast<std::uint8_t>(colour.Y),
                                      static_cast<std::uint8_t>(colour.Z), 255);
            };
            light.SkyTop = next();
            light.SkyLow = light.Fog = next();
        } else {
            Vector3* const value = line.Name == "sun"      ? &light.Sun
                                   : line.Name == "light"  ? &light.SunLight
                                   : line.Name == "above"  ? &light.Above
                                   : line.Name == "beside" ? &light.Beside
                                   : line.Name == "below"  ? &light.Below
                                                           : nullptr;
            if (!value) Refuse(words.Where(), "an hour has no \"" + line.Name + "\"");
            *value = words.NextVector("three numbers");
        }
        words.End();
    }
}

void AddLandmarks(Props& props, GameObject& land, const Site& site, const Scene& scene) {
    if (scene.Landmarks.empty()) return;
    GameObject& landmarks = *land.Home().Create("Landmarks", land);
    const Vector3 start(site.Centre().X, site.WaterLevel(), site.Centre().Z - site.Half().Z);
    for (const Scene::Landmark& landmark : scene.Landmarks) {
        const Vector3 place = start + landmark.Place;
        props.Show(landmarks, std::ranges::find(Kinds, landmark.Name, &Kind::Name)->Make(props),
                   {place, {0, 25 * std::clamp(landmark.Place.X, -1.0f, 1.0f), 0}, landmark.Size},
                   Shadow::Falls, 0.03f);
    }
}

Shape MillHouse(const Props& props, float axleHeight, float axleLength) {
    Shape mill(0.1f);
    mill.In({props["LightCream"]}, 0.1f).Limb({0, 0.2f, 0}, 1.7f, {0, axleHeight - 0.4f, 0}, 1.35f);
    mill.In({props["Wood"]}, 0.15f)
        .Limb({0, axleHeight + 0.5f, 0}, 1.6f, {0, axleHeight + 2.4f, 0}, 0.25f)
        .Disc({0, 0.1f, 0}, 2, 0.2f, 0.1f);
    mill.In({props["DarkWood"]}, 0.05f).Limb({0, axleHeight, 0}, 0.3f, {0, axleHeight, -axleLength}, 0.25f);
    mill.In({props["Sun"]}, 0.05f).Ball({0, axleHeight, -axleLength - 0.2f}, Vector3(0.45f));
    return mill;
}

}  // namespace Art
