#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "simulation/headless/MatchSetup.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// Each function draws one picture into a file, or several into a folder, which must exist. Main.cpp lists
// them.

void DrawFigure(const std::filesystem::path& file);
void DrawOutfits(const std::filesystem::path& file);
// All clothes for one slot of Art::Wardrobe, from all sides and in motion.
void DrawClothes(const std::filesystem::path& file, std::string_view slot);
// The icons of clothes, in full size.
void DrawClothesIcons(const std::filesystem::path& file);
// 24 figures in random clothes, standing and running, from the front and from behind. Another `number`
// chooses other clothes.
void DrawStrangers(const std::filesystem::path& file, int number);
// The scene behind the hub as a player sees it who has turned the camera by `degrees`.
void DrawLobby(const std::filesystem::path& file, float degrees);
// The planet that turns while players wait for a match.
void DrawPlanet(const std::filesystem::path& file);
// The place where players who are out fall after a round. `isFew` is that after the second round.
void DrawKnockout(const std::filesystem::path& file, bool isFew);
// Figures as windows show them, the last six in whole outfits. It needs the bundles of the build.
void DrawViews(const std::filesystem::path& file);
// The moves of figures in the lobby and in windows, six moments of each.
void DrawHomeMoves(const std::filesystem::path& file);
void DrawMoves(const std::filesystem::path& file);
void DrawShows(const std::filesystem::path& file);
void DrawCrossFade(const std::filesystem::path& file);
void DrawEffects(const std::filesystem::path& file);
void DrawObstacleEffects(const std::filesystem::path& file);
// The flight over a course, six times, and ten seconds into a race of bots, as a player sees it and from
// above.
void DrawCourse(const std::filesystem::path& folder, const Simulation::Course& course);
// A runner in each state of the animator of battles, as it comes about in matches.
void DrawRunners(const std::filesystem::path& file);
// The small maps of all obstacles, in the order of their names.
void DrawObstacles(const std::filesystem::path& file);
// A page of GalleryPackage, which has every widget in every state.
void DrawGallery(const std::filesystem::path& file, const std::string& page, bool isEnglish,
                 const Window::Screen& screen);

// The log over a scene, with an error opened; and an obstacle in the window of tools/viewer.
void DrawConsole(const std::filesystem::path& file);
void DrawViewer(const std::filesystem::path& file);
// A file of the 2D runtime, as tools/run canvas shows it. A process can call this only once, before all else.
void DrawCanvas(const std::filesystem::path& file, const std::string& shown);
// A landscape of voxels with one way of each path finder, and the places to which a body came on one of them.
void DrawMaze(const std::filesystem::path& file);
// The scene of a course, with one half under the landscape that was made of it.
void DrawTerrain(const std::filesystem::path& file);

// The names of windows that DrawWindow can fill, with as much content as there is room for, and a little
// more.
std::vector<std::string> FilledWindows();
void DrawWindow(const std::filesystem::path& file, const std::string& window, bool isEnglish);

// ---- The whole client

// A window of the game with data from the server, after some taps:
//
//     Shop full english show_item_list/4 btn_buy
//
// "wait" among them lets three seconds pass. The player is "empty", "usual" or "full", see
// Gate::Server::Household; the screen is chosen as for components. Raises std::invalid_argument for an
// unknown window or an impossible tap, with a list of possible ones.
void DrawOpened(std::span<const std::string_view> words, const std::filesystem::path& file);
// A stretch of a match, frame by frame, on a course of data/battle/Map:
//
//     RainbowSlide from=12 to=14.5 english screen=480x270
//
// Seconds count from the start of the race, or from the moment at which the display says "passed", "out",
// "watch" or "over"; with "draw" from the drawing of the course, half a minute before. "still" keeps the
// player at the start. The other words begin with the first picture: "run=90" runs to the right of the
// camera, "jump" jumps, and "cut" breaks off the connection. "every=0.5" takes a picture only every half
// second. Raises std::invalid_argument for wrong words.
void DrawStretch(std::span<const std::string_view> words, const std::filesystem::path& file);
// Records what a player hears in the lobby and in a race on this course, each in a folder. There are separate
// files for everything, for the player's own sounds, for signals to him, for the sounds of others, for voices
// and for music, and a list of all sounds with their loudness.
void RecordHeard(std::string_view map, const std::filesystem::path& folder);
// All windows, for a player who has as much of everything as possible.
void DrawAllOpened(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// Each moment of a match, with its display.
void DrawMatch(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// The hub, and the display of a race on every kind of course.
void DrawHud(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// The lessons for a new player, for each device that he may use.
void DrawFirstSteps(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// The window in which a new player chooses his looks.
void DrawNewRole(const std::filesystem::path& file, bool isEnglish, const Window::Screen& screen);
// Every line that is spoken in the story. The files are named after its places.
void DrawStory(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// The windows after a race.
void DrawResults(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// Ten moments from the tap on the egg machine until `count` eggs, one or ten, are open. One egg is golden.
void DrawEggs(const std::filesystem::path& file, int count);

// A window with a figure, bars and a chart.
void DrawMotion(const std::filesystem::path& file);
void DrawWindowEffects(const std::filesystem::path& file);
// The curtain between two scenes, as it comes, stays and goes.
void DrawCurtain(const std::filesystem::path& file);
void DrawLoading(const std::filesystem::path& file);

// All pictures in one or several vector drawings of art/ui, in full size and in the smallest size in use.
void DrawSheet(std::span<const std::string_view> drawings, const std::filesystem::path& file);

// Any component of the interface, as words of the command line ask for:
//
//     CommonPackage/coin_item show_add=add btn_add/button=down english screen=2400x1080 notch=90
//
// With a screen, the picture has the size of that screen, which is always so for whole windows. Otherwise it
// is a little larger than the component.
// Raises std::invalid_argument for wrong words.
void DrawComponent(std::span<const std::string_view> words, const std::filesystem::path& file);

}  // namespace Pictures
