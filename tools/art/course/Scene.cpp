/*
 * Reads the text files that tell how a course looks. ReadScene turns the lines of a course's own
 * file into a Scene, beginning with the defaults and changing only what a line names. ReadHour
 * then takes the hour named in that Scene and looks up its light in a file that all courses share.
 * Both hand each line to Words together with its file and line number, so that a refusal can point
 * to the place.
 */
#include "tools/art/course/Scene.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "tools/art/SourceFile.h"
#include "tools/art/course/Landmarks.h"
#include "tools/art/course/Life.h"

namespace Art {

namespace {

// Relative, so the tool has to run in the folder that holds art.
const std::filesystem::path Folder = "art/courses";

}  // namespace

Scene ReadScene(std::string_view course) {
    Scene scene;
    const std::filesystem::path file = Folder / (std::string(course) + ".txt");
    if (!std::filesystem::exists(file)) return scene;
    // Lines may come in any order. A repeated landmark, goal or life adds one more, while any
    // other repeated line replaces what the earlier one set.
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
        } else if (line.Name == "walls") {
            Scene::Wall& wall = scene.Walls.emplace();
            wall.Top = words.Next("the colour of their top");
            wall.Colour = words.Next("a colour");
            wall.Panels = words.Next("the colour of panels on it");
        } else if (line.Name == "field") {
            // Stored before it is checked; an unknown word ends in Refuse, so no Scene with it is
            // returned.
            scene.Field = words.Next("what is played on it");
            if (scene.Field != "curling" && scene.Field != "court")
                Refuse(words.Where(), "a field is for \"curling\", or a \"court\"");
        } else if (line.Name == "islands") {
            const std::string_view kind = words.Next("what they are like");
            if (kind != "snow" && kind != "clouds")
                Refuse(words.Where(), "islands are green, have \"snow\", or are \"clouds\"");
            // One word sets both flags, so islands never have snow and are clouds at once.
            scene.HasSnow = kind == "snow";
            scene.IsInClouds = kind == "clouds";
        } else if (line.Name == "slide") {
            // The default lanes go first, or the new ones would be added behind them. The loop
            // asks for one colour before it looks for the end, so a slide cannot be left without
            // lanes.
            scene.Slide.clear();
            do scene.Slide.emplace_back(words.Next("the colours of its lanes"));
            while (!words.IsAtEnd());
        } else if (line.Name == "landmark") {
            Scene::Landmark& landmark = scene.Landmarks.emplace_back();
            landmark.Name = words.Next("a landmark");
            if (!IsLandmark(landmark.Name))
                Refuse(words.Where(), "there is no landmark \"" + landmark.Name + "\"");
            landmark.Place = words.NextVector("its place");
            landmark.Size = words.NextNumber("its size");
            // A landmark beside the way is turned a little towards it, unless the file tells its turn.
            constexpr float beside = 10;
            // A turn in the file wins, even 0. Without one, a place at X = -12 gives -25 degrees
            // and one at X = 12 gives 25, while X = 9 keeps the default of 0.
            if (!words.IsAtEnd())
                landmark.Turn = words.NextNumber("how far it is turned");
            else if (std::abs(landmark.Place.X) >= beside)
                landmark.Turn = std::copysign(25.0f, landmark.Place.X);
        } else if (line.Name == "goal") {
            Scene::Goal& goal = scene.Goals.emplace_back();
            goal.Name = words.Next("a landmark");
            if (!IsLandmark(goal.Name)) Refuse(words.Where(), "there is no landmark \"" + goal.Name + "\"");
            goal.Size = words.NextNumber("its size");
            goal.Away = words.NextNumber("how far behind the finish it stands");
            if (!words.IsAtEnd()) goal.Turn = words.NextNumber("how far to the right the way leads there");
        } else if (line.Name == "life") {
            Scene::Life& life = scene.Lives.emplace_back();
            life.Name = words.Next("what lives there");
            if (!IsLife(life.Name)) Refuse(words.Where(), "there are no \"" + life.Name + "\"");
            // The cast drops any fraction, so 3.7 becomes 3.
            life.Count = static_cast<int>(words.NextNumber("how many of them"));
        } else {
            Refuse(words.Where(),
                   "a course has an hour, a sea, ground, walls, a field, slides, islands, landmarks, goals "
                   "and life");
        }
        words.End();
    }
    return scene;
}

// Values that the hour does not name keep the defaults of Daylight::Hour.
Engine::Daylight::Hour ReadHour(const Scene& scene) {
    Engine::Daylight::Hour light;
    const std::string file = (Folder / "hours.txt").string();
    const std::vector<Varnis::TextNode> hours = ReadSource(file);
    // The first hour of that name counts. A course without a file asks for "noon", so hours.txt
    // has to have it.
    const auto hour = std::ranges::find(hours, scene.Hour, &Varnis::TextNode::Name);
    // This must not return, as `hour` is dereferenced next. No line is at fault when a name is
    // absent, so the message points to the first.
    if (hour == hours.end()) Refuse({file, 1}, "there is no hour \"" + scene.Hour + "\"");
    for (const Varnis::TextNode& line : hour->Parts) {
        Words words(line.Value, {file, line.Line});
        if (line.Name == "sky") {
            const auto next = [&] {
                // Each number has to lie between 0 and 255, the range of a byte; fractions are cut
                // off.
                const Vector3 colour = words.NextVector("red, green and blue");
                return Engine::Colour(static_cast<std::uint8_t>(colour.X),
                                      static_cast<std::uint8_t>(colour.Y),
                                      static_cast<std::uint8_t>(colour.Z), 255);
            };
            light.SkyTop = next();
            // A sky line has six numbers, the top colour before the low one. Fog shares the low
            // colour, so that what is far away fades into the sky behind it.
            light.SkyLow = light.Fog = next();
        } else if (line.Name == "air") {
            // Density is the inverse of the distance: 200 metres give 0.005. The distance must not
            // be 0.
            light.FogDensity = 1 / words.NextNumber("how many metres far one sees");
        } else {
            // Picks the field that the line fills. An unknown name leaves null, which has to be
            // refused before the value is written through the pointer.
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
    return light;
}

}  // namespace Art
