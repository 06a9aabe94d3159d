#include "tools/art/course/Landmarks.h"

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

// Asleep on its island, in a nightcap.
Shape SleepingHammer(const Props& props) {
    constexpr float face = -1.33f;
    Shape hammer(0.12f);
    hammer.In({props["Cream"]}, 0.5f)
        .Ball({0, -0.2f, 0}, {3.2f, 1, 2.8f})
        .Ball({1.6f, -0.3f, 0.8f}, {2.4f, 0.8f, 2});
    hammer.In({props["Wood"]}, 0.1f).Limb({0, 0, 0}, 0.62f, {0, 4.4f, 0}, 0.5f);
    hammer.In({props["DarkWood"]}, 0.05f).Disc({0, 4.1f, 0}, 0.75f, 0.25f, 0.12f);
    hammer.In({props["Coral"]}, 0.1f).Box({0, 5.4f, 0}, {2.1f, 1.25f, 1.25f}, 0.35f);
    hammer.In({props["LightCream"]}, 0.05f);
    for (const float side : {-1.0f, 1.0f}) hammer.Box({side * 2.35f, 5.4f, 0}, {0.45f, 1.42f, 1.42f}, 0.3f);
    hammer.In({props["Ink"]});
    for (const float side : {-0.75f, 0.75f})
        hammer.Tube({{side - 0.45f, 5.65f, face},
                     {side - 0.25f, 5.4f, face},
                     {side, 5.3f, face},
                     {side + 0.25f, 5.4f, face},
                     {side + 0.45f, 5.65f, face}},
                    0.1f);
    hammer.Ball({0, 4.75f, face + 0.06f}, {0.2f, 0.24f, 0.12f});
    hammer.In({props["LightCoral"]});
    for (const float side : {-1.45f, 1.45f}) hammer.Ball({side, 5, face + 0.08f}, {0.32f, 0.22f, 0.1f});
    // The cap hangs down beside it.
    hammer.In({props["Sky"], props["LightCream"], Look::Stripes}, 0.3f)
        .Limb({0.5f, 6.6f, 0}, 1.15f, {0.9f, 7.9f, 0}, 0.8f)
        .Limb({0.9f, 7.9f, 0}, 0.8f, {2.3f, 8.3f, -0.1f}, 0.5f)
        .Limb({2.3f, 8.3f, -0.1f}, 0.5f, {3.4f, 7.2f, -0.2f}, 0.26f);
    hammer.In({props["LightCream"]}, 0.1f)
        .Ring({0.42f, 6.72f, 0}, 1.12f, 0.34f, {-0.2f, 1, 0})
        .Ball({3.55f, 6.8f, -0.2f}, Vector3(0.52f));
    return hammer;
}

// A tower with a clock on each side, a minute before twelve, and the works that drive it.
Shape ClockTower(const Props& props) {
    constexpr float pi = std::numbers::pi_v<float>, wall = 2.2f, high = 7;
    Shape tower(0.13f);
    tower.In({props["LightStone"]}, 0.2f).Box({0, 4, 0}, {wall, 5.2f, wall}, 0.3f);
    tower.In({props["Stone"]}, 0.1f)
        .Box({0, 0.2f, 0}, {2.7f, 0.9f, 2.7f}, 0.25f)
        .Box({0, 4.7f, 0}, {2.45f, 0.2f, 2.45f}, 0.12f)
        .Box({0, 9.3f, 0}, {2.6f, 0.3f, 2.6f}, 0.15f);
    tower.In({props["Grape"]}, 0.2f).Limb({0, 9.8f, 0}, 2.5f, {0, 13, 0}, 0.3f);
    tower.In({props["Sun"]}).Ball({0, 13.6f, 0}, Vector3(0.45f));

    // `at` gives a point in front of one of the walls: to the right, up and outwards.
    const auto onEachWall = [](const auto& add) {
        for (const float degrees : {0.0f, 90.0f, 180.0f, 270.0f})
            add([turn = Engine::Space::Euler({0, degrees, 0})](float right, float up, float out) {
                return Engine::Space::Turn(turn, {right, up, -wall - out});
            });
    };
    // A hand of the clock, or two teeth of a wheel.
    const auto addRay = [&](const auto& at, const Vector3& from, float degrees, float start, float end,
                            float radius) {
        const float x = std::sin(degrees * pi / 180), y = std::cos(degrees * pi / 180);
        tower.Limb(at(from.X + start * x, from.Y + start * y, from.Z), radius,
                   at(from.X + end * x, from.Y + end * y, from.Z), radius);
    };
    constexpr Vector3 face(0, high, 0.16f), wheel(-0.75f, 2.7f, 0.15f), smallWheel(0.98f, 2.05f, 0.15f);
    tower.In({props["LightCream"]});
    onEachWall([&](const auto& at) {
        tower.Disc(at(0, high, -0.2f), 1.8f, 0.35f, 0.1f, at(0, 0, 1) - at(0, 0, 0));
    });
    tower.In({props["Sun"]}, 0.05f);
    onEachWall([&](const auto& at) {
        const Vector3 out = at(0, 0, 1) - at(0, 0, 0);
        tower.Ring(at(0, high, 0.08f), 1.85f, 0.2f, out)
            .Disc(at(wheel.X, wheel.Y, wheel.Z), 0.95f, 0.16f, 0.06f, out)
            .Disc(at(smallWheel.X, smallWheel.Y, smallWheel.Z), 0.5f, 0.16f, 0.06f, out);
        for (int i = 0; i < 5; ++i) addRay(at, wheel, 36 * static_cast<float>(i), -1.15f, 1.15f, 0.15f);
        for (int i = 0; i < 3; ++i)
            addRay(at, smallWheel, 60 * static_cast<float>(i) + 20, -0.7f, 0.7f, 0.15f);
    });
    tower.In({props["Ink"]});
    onEachWall([&](const auto& at) {
        addRay(at, face, -3, -0.25f, 0.95f, 0.13f);
        addRay(at, face, -14, -0.3f, 1.4f, 0.1f);
        for (int hour = 0; hour < 12; ++hour)
            addRay(at, {0, high, 0.12f}, 30 * static_cast<float>(hour), 1.42f, 1.52f, 0.08f);
        tower.Ball(at(wheel.X, wheel.Y, 0.3f), Vector3(0.2f));
    });
    return tower;
}

struct Kind {
    std::string_view Name;
    Shape (*Make)(const Props&);
};
constexpr std::array Kinds = {Kind{"clock", ClockTower}, Kind{"hammer", SleepingHammer},
                              Kind{"windmill", Windmill}};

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
        } else if (line.Name == "landmark") {
            Scene::Landmark& landmark = scene.Landmarks.emplace_back();
            landmark.Name = words.Next("a landmark");
            if (std::ranges::find(Kinds, landmark.Name, &Kind::Name) == Kinds.end())
                Refuse(words.Where(), "there is no landmark \"" + landmark.Name + "\"");
            landmark.Place = words.NextVector("its place");
            landmark.Size = words.NextNumber("its size");
            landmark.Turn = words.IsAtEnd() ? landmark.Place.X > 0 ? 25.0f : -25.0f
                                            : words.NextNumber("how far it is turned");
        } else {
            Refuse(words.Where(), "a course has an hour, a sea and landmarks");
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
    // Courses that are put together begin at 0.
    const Vector3 start(0, site.WaterLevel(), 0);
    for (const Scene::Landmark& landmark : scene.Landmarks) {
        const Vector3 place = start + landmark.Place;
        props.Show(landmarks, std::ranges::find(Kinds, landmark.Name, &Kind::Name)->Make(props),
                   {place, {0, landmark.Turn, 0}, landmark.Size}, Shadow::Falls, 0.03f);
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
