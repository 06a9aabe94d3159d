#include "tools/art/course/Landmarks.h"

#include <array>
#include <filesystem>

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

// A kiosk on the quay. Somebody has put his nightcap on it, down to the window.
Shape Nightcap(const Props& props) {
    Shape kiosk(0.14f);
    kiosk.In({props["Wood"]}, 0.1f).Disc({0, 0.3f, 0}, 3.6f, 0.4f, 0.2f);
    kiosk.In({props["LightCream"]}, 0.1f).Box({0, 2.6f, 0}, {2.3f, 2.3f, 2}, 0.35f);
    kiosk.In({props["Ink"]}).Box({0, 3, -1.95f}, {1.5f, 0.8f, 0.12f}, 0.1f);
    kiosk.In({props["Sun"]}, 0.05f).Box({0, 2, -2.3f}, {1.9f, 0.14f, 0.5f}, 0.1f);
    kiosk.In({props["Grape"]}, 0.7f)
        .Limb({0, 4.9f, 0}, 2.7f, {0.4f, 7, 0}, 1.9f)
        .Limb({0.4f, 7, 0}, 1.9f, {2, 8.7f, -0.2f}, 1.1f)
        .Limb({2, 8.7f, -0.2f}, 1.1f, {4, 8.3f, -0.5f}, 0.7f)
        .Limb({4, 8.3f, -0.5f}, 0.7f, {4.9f, 6.5f, -0.7f}, 0.4f);
    kiosk.In({props["LightGrape"]}, 0.05f)
        .Ring({0.25f, 6.3f, 0}, 2.12f, 0.3f, {0.2f, 1, 0})
        .Ring({1.2f, 8, -0.1f}, 1.4f, 0.26f, {0.7f, 0.7f, -0.1f});
    kiosk.In({props["LightCream"]}, 0.2f)
        .Ring({0, 4.4f, 0}, 2.75f, 0.62f)
        .Ball({5, 5.7f, -0.7f}, Vector3(0.95f));
    return kiosk;
}

struct Kind {
    std::string_view Name;
    Shape (*Make)(const Props&);
};
constexpr std::array Kinds = {Kind{"windmill", Windmill}, Kind{"iceberg", Iceberg},
                              Kind{"nightcap", Nightcap}};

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
            if (words.Next("snow") != "snow") Refuse(words.Where(), "islands are green, or have \"snow\"");
            scene.HasSnow = true;
        } else if (line.Name == "landmark") {
            Scene::Landmark& landmark = scene.Landmarks.emplace_back();
            landmark.Name = words.Next("a landmark");
            if (std::ranges::find(Kinds, landmark.Name, &Kind::Name) == Kinds.end())
                Refuse(words.Where(), "there is no landmark \"" + landmark.Name + "\"");
            landmark.Place = words.NextVector("its place");
            landmark.Size = words.NextNumber("its size");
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
    const Vector3 start(site.Centre().X, site.WaterLevel(), site.Centre().Z - site.Half().Z);
    for (const Scene::Landmark& landmark : scene.Landmarks) {
        const Vector3 place = start + landmark.Place;
        props.Show(landmarks, std::ranges::find(Kinds, landmark.Name, &Kind::Name)->Make(props),
                   {place, {0, place.X > start.X ? 25.0f : -25.0f, 0}, landmark.Size}, Shadow::Falls, 0.03f);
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
