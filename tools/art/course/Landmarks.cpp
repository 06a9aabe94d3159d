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

// Somebody has cut off a corner, hemmed the rest, and left a flower to say sorry.
Shape CutCloud(const Props& props) {
    constexpr float edge = 0.9f, depth = 1.35f;  // of the corner, to the right and up from there
    Shape cloud(0.16f);
    cloud.In({props["LightCream"], props["LightCream"], Look::Cloud}, 0.5f)
        .Ball({0, 0.4f, 0}, {3.6f, 2.8f, 1.5f})
        .Ball({-3.1f, 1.9f, 0}, {1.9f, 1.8f, 1.4f})
        .Ball({-3.5f, -0.9f, 0}, {2, 1.8f, 1.4f})
        .Ball({-0.9f, 3, 0}, {2.1f, 1.9f, 1.4f})
        .Ball({2.2f, 2.6f, 0}, {2.3f, 2.2f, 1.4f})
        .Ball({3.3f, -0.6f, 0}, {2.1f, 2, 1.4f})
        .Ball({0.5f, -1.9f, 0}, {2.6f, 1.5f, 1.4f})
        .Box({edge + 5, edge + 5, 0}, {5, 5, 4}, 0.02f)
        .Cut();
    // Its seam runs along the front.
    cloud.In({props["Coral"]}, 0.02f);
    for (int i = 0; i < 5; ++i) {
        const float start = edge + 0.15f + 0.75f * static_cast<float>(i), end = start + 0.4f;
        cloud.Limb({edge - 0.35f, start, -depth}, 0.11f, {edge - 0.35f, end, -depth}, 0.11f);
        cloud.Limb({start, edge - 0.35f, -depth}, 0.11f, {end, edge - 0.35f, -depth}, 0.11f);
    }
    const Vector3 flower(-1.6f, 0.6f, -1.5f);
    cloud.In({props["Candy"]}, 0.05f);
    for (int i = 0; i < 5; ++i) {
        const float angle = std::numbers::pi_v<float> * (0.5f + 0.4f * static_cast<float>(i));
        cloud.Ball(flower + Vector3(0.62f * std::cos(angle), 0.62f * std::sin(angle), 0),
                   {0.46f, 0.46f, 0.2f});
    }
    cloud.In({props["Sun"]}).Ball(flower - Vector3(0, 0, 0.1f), {0.36f, 0.36f, 0.22f});
    return cloud;
}

// A tall one that leans, a low one, and a window of ice between them.
Shape Iceberg(const Props& props) {
    Shape ice(0.3f);
    ice.In({props["DarkIce"]}, 0.4f).Box({0.4f, 0, 0}, {7.4f, 0.7f, 3.6f}, 0.6f);
    ice.In({props["Ice"]}, 0.5f)
        .Box({-2.8f, 4.2f, 0}, {2.1f, 5.6f, 2.4f}, 0.5f, {6, 24, -12})
        .Box({-4.8f, 1.8f, 0.4f}, {1.9f, 3, 2.2f}, 0.5f, {0, -18, 16})
        .Box({4, 2.2f, 0}, {1.9f, 3.4f, 2.2f}, 0.5f, {-5, 30, 14})
        .Box({1.2f, 5, 0}, {3.6f, 1, 1.7f}, 0.5f, {0, 8, -14});
    ice.In({props["White"]}, 0.4f)
        .Box({-1.5f, 9.7f, -0.6f}, {2.25f, 0.6f, 2.55f}, 0.5f, {6, 24, -12})
        .Box({-5.7f, 4.8f, 0.4f}, {2, 0.5f, 2.3f}, 0.4f, {0, -18, 16})
        .Box({3.1f, 5.5f, 0.3f}, {2, 0.5f, 2.3f}, 0.4f, {-5, 30, 14});
    return ice;
}

// A tower that sleeps below a quilt of finish flags. Its lamp still glows through the hem.
Shape LampInBed(const Props& props) {
    constexpr float top = 22, width = 4.6f, step = 4.4f;
    Shape tower(0.22f);
    // Red and white, from the sea up.
    for (int i = 0; i < 5; ++i) {
        const float low = step * static_cast<float>(i), high = low + step;
        const auto radius = [](float height) { return 5.4f - 0.055f * height; };
        tower.In({props[i % 2 == 0 ? "LightCream" : "Coral"]}, 0.02f)
            .Limb({0, low, 0}, radius(low), {0, high, 0}, radius(high));
    }
    tower.In({props["Cream"]}, 0.4f).Ball({0, 0, 0}, {9, 2.4f, 8}).Ball({5, -0.6f, 2}, {5, 2, 5});
    tower.In({props["DarkStone"]}, 0.05f).Disc({0, top, 0}, 5.6f, 0.35f, 0.2f);
    tower.In({props["Sun"]}, 0.05f).Disc({0, top + 1.5f, 0}, 3.2f, 1.4f, 0.4f);
    // The quilt hangs over the lamp, in folds.
    Shape& quilt = tower.In({props["Ink"], props["LightCream"], Look::Squares}, 0.7f);
    quilt.Ball({0, top + 4.4f, 0}, {width, 3.1f, width});
    for (int i = 0; i < 9; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / 9;
        const Vector3 out(std::cos(angle), 0, std::sin(angle));
        quilt.Limb(out * 3 + Vector3(0, top + 4.6f, 0), 1.3f,
                   out * 4.4f + Vector3(0, top + (i % 2 == 0 ? 1.4f : 2.2f), 0), 0.75f);
    }
    // The pillow.
    tower.In({props["Candy"]}, 0.3f).Box({0, top + 7.6f, 0}, {2.4f, 0.7f, 1.6f}, 0.65f, {0, 20, 8});
    return tower;
}

struct Kind {
    std::string_view Name;
    Shape (*Make)(const Props&);
};
constexpr std::array Kinds = {Kind{"cloud", CutCloud}, Kind{"hammer", SleepingHammer},
                              Kind{"iceberg", Iceberg}, Kind{"lamp", LampInBed}, Kind{"windmill", Windmill}};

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
        } else if (line.Name == "ground") {
            scene.Rim = words.Next("the colour of its rim");
            scene.Ground = words.Next("a colour");
        } else if (line.Name == "loose") {
            scene.Loose = words.Next("a colour");
        } else if (line.Name == "islands") {
            const std::string_view kind = words.Next("what they are like");
            if (kind != "snow" && kind != "clouds")
                Refuse(words.Where(), "islands are green, have \"snow\", or are \"clouds\"");
            scene.HasSnow = kind == "snow";
            scene.IsInClouds = kind == "clouds";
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
            Refuse(words.Where(), "a course has an hour, a sea, ground, islands and landmarks");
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
