#include <algorithm>
#include <charconv>
#include <cmath>
#include <ctime>
#include <exception>
#include <functional>
#include <iostream>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/await/Process.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/TextOrder.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/PointsToPass.h"
#include "tools/art/figures/Wardrobe.h"
#include "tools/pictures/Pictures.h"

namespace {

struct Picture {
    std::string Name;
    std::string_view Shows;
    std::function<void(const std::filesystem::path& place)> Draw;
    bool IsFolder = false;  // a folder with several pictures, not a file
};

void AddWindows(std::vector<Picture>& pictures) {
    for (const std::string& window : Pictures::FilledWindows())
        for (const bool isEnglish : {false, true})
            pictures.push_back(
                {"window-" + window + (isEnglish ? "-english" : ""), "a window with much in it",
                 [=](const std::filesystem::path& file) { Pictures::DrawWindow(file, window, isEnglish); }});
}

// Draws in a process of its own, since each process has only one platform that writes
// (EngineDriver::SetDirver).
void DrawApart(const std::string& canvas) {
    const Varnis::TaskCompletionSource<int> exitCode;
    Varnis::Process::Start({std::filesystem::read_symlink("/proc/self/exe"), "canvas/" + canvas})
        .OnExited([exitCode](int code) { exitCode.SetResult(code); });
    if (Varnis::TaskExt::WaitForResult(exitCode.GetTask()) != 0)
        throw std::runtime_error("It cannot be drawn");
}

// Adds a picture in both languages, each on a common screen and on a long one with a notch.
void AddOnAllScreens(std::vector<Picture>& pictures, const std::string& name, std::string_view shows,
                     const std::function<void(const std::filesystem::path& place, bool isEnglish,
                                              const Window::Screen& screen)>& draw,
                     bool isFolder = false) {
    constexpr Window::Screen common{.size = {1920, 1080}}, narrow{.size = {2400, 1080}, .lostLeft = 90};
    for (const bool isEnglish : {false, true})
        for (const bool hasNotch : {false, true})
            pictures.push_back(
                {name + (isEnglish ? "-english" : "") + (hasNotch ? "-notch" : ""), shows,
                 [=](const auto& place) { draw(place, isEnglish, hasNotch ? narrow : common); }, isFolder});
}

// Adds pages with every widget in every state.
void AddGallery(std::vector<Picture>& pictures) {
    constexpr std::pair<std::string_view, std::string_view> Pages[] = {
        {"buttons", "buttons, red dots, boxes to tick"},
        {"things", "items, portraits, currencies, bars"},
        {"cells", "prizes, goods and tasks"},
        {"people", "what lobby and lists share: bars, tabs, portraits, chat, tips"},
        {"panels", "tabs, dialogs, rows, letters"},
        {"texts", "letters, markup, texts that are too long, inputs"},
        {"lists", "lists in the middle of scrolling, drop-down boxes"},
        {"icons", "icons and toys"}};
    for (const auto& [page, shows] : Pages)
        AddOnAllScreens(pictures, "gallery-" + std::string(page), shows,
                        [page = std::string(page)](const auto& file, bool isEnglish, const auto& screen) {
                            Pictures::DrawGallery(file, page, isEnglish, screen);
                        });
}

// The names of courses that are put together from pieces.
std::vector<std::string> MadeOfPieces() {
    std::vector<std::string> maps;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data/battle/Map"))
        if (entry.path().extension() == ".course")
            maps.push_back("Map" +
                           std::filesystem::path(entry.path()).replace_extension().string().substr(15));
    std::ranges::sort(maps);
    return maps;
}

// The course as matches play it. One that no table names is played as a race.
Simulation::Course CourseOf(const std::string& map) {
    const Kavra::Data::GameDataManager tables(nullptr, "data", true);
    for (const auto& row : tables.MapTemplates.Values())
        if (map.ends_with("/" + row->MapId.Str()))
            return {map, static_cast<Simulation::LevelType>(row->MapType), row->TimeLim,
                    Kavra::Data::PointsToPass(*row)};
    return {map, Simulation::LevelType::Speed, 180};
}

std::vector<Picture> AllPictures() {
    std::vector<Picture> pictures = {
        {"figure", "a dressed figure from four sides", Pictures::DrawFigure},
        {"outfits", "everybody dressed, and from behind as in a race", Pictures::DrawOutfits},
        {"clothes-icons", "what one chooses clothes by", Pictures::DrawClothesIcons},
        {"moves", "everybody walking, jumping and lying", Pictures::DrawMoves},
        {"shows", "everybody who has won, and lost", Pictures::DrawShows},
        {"strangers", "24 people dressed by chance; \"strangers-2\" has others",
         [](const std::filesystem::path& file) { Pictures::DrawStrangers(file, 1); }},
        {"lobby", "somebody at home, behind the hub",
         [](const std::filesystem::path& file) { Pictures::DrawLobby(file, 0); }},
        {"lobby-behind", "the same from the other side",
         [](const std::filesystem::path& file) { Pictures::DrawLobby(file, 200); }},
        {"planet", "what turns behind those who wait for a match", Pictures::DrawPlanet},
        {"knockout", "where those who are out fall after a round",
         [](const std::filesystem::path& file) { Pictures::DrawKnockout(file, false); }},
        {"knockout-few", "the same after the second round",
         [](const std::filesystem::path& file) { Pictures::DrawKnockout(file, true); }},
        {"views", "people as windows show them", Pictures::DrawViews},
        {"home", "what everybody does in the lobby and in windows", Pictures::DrawHomeMoves},
        {"crossfade", "figures that walk, that begin to jump, and in the air", Pictures::DrawCrossFade},
        {"effects", "the effects of a character at their height", Pictures::DrawEffects},
        {"obstacle-effects", "the effects of obstacles and the water at their height",
         Pictures::DrawObstacleEffects},
        {"window-effects", "the effects of windows at their height", Pictures::DrawWindowEffects},
        {"curtain", "the curtain between two scenes, four times", Pictures::DrawCurtain},
        {"egg", "a golden egg, from the tap until it is open",
         [](const std::filesystem::path& file) { Pictures::DrawEggs(file, 1); }},
        {"eggs", "ten eggs, from the tap until they are open",
         [](const std::filesystem::path& file) { Pictures::DrawEggs(file, 10); }},
        {"loading", "what one sees while the game loads", Pictures::DrawLoading},
        {"motion", "a window with a figure, bars and a chart", Pictures::DrawMotion},
        {"obstacles", "every small map of an obstacle", Pictures::DrawObstacles},
        {"runners", "what bots are seen to do in matches, each once", Pictures::DrawRunners},
        {"console", "the log over a scene, with an error opened", Pictures::DrawConsole},
        {"viewer", "an obstacle in the viewer, with its preview", Pictures::DrawViewer},
        {"maze", "both ways through a maze of voxels, and the trail of a body", Pictures::DrawMaze},
        {"terrain", "half of a course under the voxels that were made of it", Pictures::DrawTerrain}};
    for (const auto& [name, shows] :
         {std::pair("card.gui.bin", "a screen of the UI editor in the 2D runtime"),
          {"toys.xml", "a cell project there"},
          {"letter.xml", "a letter there"}})
        pictures.push_back({"canvas-" + std::string(name), shows, [name](const auto&) { DrawApart(name); }});
    for (const std::string_view slot : Art::Wardrobe::Slots)
        pictures.push_back(
            {"clothes-" + Varnis::ToLower(slot), "all that one can wear there, from all sides",
             [slot](const std::filesystem::path& file) { Pictures::DrawClothes(file, slot); }});
    AddGallery(pictures);
    AddWindows(pictures);
    AddOnAllScreens(pictures, "new-role", "how one chooses what he looks like", Pictures::DrawNewRole);
    AddOnAllScreens(pictures, "first-steps", "what somebody new is taught, by keys, game pad and finger",
                    Pictures::DrawFirstSteps, true);
    AddOnAllScreens(pictures, "windows", "every window, for a player who has everything",
                    Pictures::DrawAllOpened, true);
    AddOnAllScreens(pictures, "match", "a match from the flight to the champion", Pictures::DrawMatch, true);
    AddOnAllScreens(pictures, "hud", "the hub, and the display of all kinds of races", Pictures::DrawHud,
                    true);
    AddOnAllScreens(pictures, "story", "every line of the story", Pictures::DrawStory, true);
    AddOnAllScreens(pictures, "results", "the windows behind a race", Pictures::DrawResults, true);
    std::vector<Simulation::Course> courses(Simulation::Courses.begin(), Simulation::Courses.end());
    // The first courses of a new player.
    courses.push_back({"Map/Meadow/Meadow", Simulation::LevelType::Speed, 90});
    courses.push_back({"Map/FirstSteps/FirstSteps", Simulation::LevelType::Speed, 180});
    const auto add = [&](std::string_view map, std::function<Simulation::Course()> find) {
        pictures.push_back(
            {Varnis::ToLower(map.substr(map.rfind('/') + 1)),
             "a course: the flight over it, what a runner sees on his way, and bots after ten seconds",
             [find = std::move(find)](const auto& folder) { Pictures::DrawCourse(folder, find()); }, true});
    };
    static const std::vector<std::string> made = MadeOfPieces();
    for (const std::string& map : made) add(map, [&map] { return CourseOf(map); });
    for (const Simulation::Course& course : courses)
        if (std::ranges::find(made, course.Map) == made.end()) add(course.Map, [course] { return course; });
    return pictures;
}

// "strangers-2" and the like. They are drawn only if they are named.
void AddStrangers(std::vector<Picture>& pictures, std::string_view name) {
    constexpr std::string_view beginning = "strangers-";
    if (!name.starts_with(beginning)) return;
    int number = 0;
    const std::string_view digits = name.substr(beginning.size());
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error != std::errc() || end != digits.data() + digits.size()) return;
    pictures.push_back(
        {std::string(name), "24 people dressed by chance",
         [number](const std::filesystem::path& file) { Pictures::DrawStrangers(file, number); }});
}

// False if the picture cannot be drawn. The reason is printed.
bool Draw(const Picture& picture) {
    std::filesystem::path place = "build/pictures/" + picture.Name;
    if (!picture.IsFolder) place += ".png";
    try {
        std::filesystem::create_directories(picture.IsFolder ? place : place.parent_path());
        const std::clock_t start = std::clock();
        picture.Draw(place);
        const double seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
        std::cout << place.string() << ": " << picture.Shows << " (" << std::lround(seconds * 10) / 10.0
                  << " s of one core)" << std::endl;
        return true;
    } catch (const std::exception& error) {
        std::cerr << "pictures: " << picture.Name << ": " << error.what() << std::endl;
        return false;
    }
}

// Returns the exit code.
int DrawNamed(std::span<const std::string_view> words) {
    try {
        const std::filesystem::path folder = "build/pictures";
        std::filesystem::create_directories(folder);
        std::string name(words[0]);
        std::ranges::replace(name, '/', '-');
        const std::filesystem::path file = folder / (name + ".png");
        if (constexpr std::string_view game = "game/"; words[0].starts_with(game)) {
            std::vector<std::string_view> rest(words.begin(), words.end());
            rest[0].remove_prefix(game.size());
            Pictures::DrawOpened(rest, file);
        } else if (constexpr std::string_view match = "match/"; words[0].starts_with(match)) {
            std::vector<std::string_view> rest(words.begin(), words.end());
            rest[0].remove_prefix(match.size());
            Pictures::DrawStretch(rest, file);
        } else if (constexpr std::string_view heard = "heard/"; words[0].starts_with(heard)) {
            Pictures::RecordHeard(words[0].substr(heard.size()), folder / words[0]);
        } else if (name.ends_with(".xml") || name.ends_with(".bin")) {
            Pictures::DrawCanvas(file, "build/art/res/" + std::string(words[0]));
        } else if (name.ends_with(".svg")) {
            Pictures::DrawSheet(words, file);
        } else {
            Pictures::DrawComponent(words, file);
        }
        std::cout << file.string() << std::endl;
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "pictures: " << error.what() << '\n';
        return 1;
    }
}

}  // namespace

constexpr std::string_view Usage =
    R"(pictures                     draws all pictures into build/pictures
pictures NAME...             those alone; a wrong name lists all
pictures --names             the names of all pictures, for ./check, which draws them on all cores
pictures art/ui/….svg        a sheet of pictures of the interface
pictures PACKAGE/COMPONENT   a component of the interface
pictures game/WINDOW …       a window of the game, behind some taps: game/Shop full english btn_buy
pictures match/MAP …         a match, frame by frame: match/RainbowSlide passed to=3

docs/windows.md tells the other words.
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    const std::vector<std::string_view> names(arguments + 1, arguments + count);
    if (!names.empty() && names[0].find('/') != std::string_view::npos) return DrawNamed(names);
    std::vector<Picture> pictures = AllPictures();
    if (names == std::vector<std::string_view>{"--names"}) {
        for (const Picture& picture : pictures) std::cout << picture.Name << '\n';
        return 0;
    }
    for (const std::string_view name : names) AddStrangers(pictures, name);
    const auto isUnknown = [&](std::string_view name) {
        return std::ranges::find(pictures, name, &Picture::Name) == pictures.end();
    };
    if (const auto unknown = std::ranges::find_if(names, isUnknown); unknown != names.end()) {
        std::cerr << "pictures: there is no picture \"" << *unknown << "\", only these:\n";
        for (const Picture& picture : pictures)
            std::cerr << "    " << picture.Name << ": " << picture.Shows << '\n';
        return 2;
    }
    int result = 0;
    for (const Picture& picture : pictures)
        if ((names.empty() || std::ranges::find(names, picture.Name) != names.end()) && !Draw(picture))
            result = 1;
    return result;
}
