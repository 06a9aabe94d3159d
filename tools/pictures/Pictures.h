#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "simulation/headless/MatchSetup.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// Each draws one picture into a file, or several into a folder, which is there. Main.cpp lists them.

void DrawFigure(const std::filesystem::path& file);
void DrawOutfits(const std::filesystem::path& file);
// Everything for one slot of Art::Wardrobe, from all sides and in motion.
void DrawClothes(const std::filesystem::path& file, std::string_view slot);
// What one chooses clothes by, as large as it is.
void DrawClothesIcons(const std::filesystem::path& file);
// 24 people whom chance has dressed, standing and running, from the front and from behind. Another number
// dresses others.
void DrawStrangers(const std::filesystem::path& file, int number);
// What lies behind the hub, as a player sees it, and when he has turned the camera so far around.
void DrawLobby(const std::filesystem::path& file, float degrees);
// What turns behind those who wait for a match.
void DrawPlanet(const std::filesystem::path& file);
// Where those who are out fall after a round.
void DrawKnockout(const std::filesystem::path& file, bool isFew);
// People as windows show them, the last six in whole outfits. It needs the bundles of the build.
void DrawViews(const std::filesystem::path& file);
// What everybody does in the lobby and in windows, six moments of each.
void DrawHomeMoves(const std::filesystem::path& file);
void DrawMoves(const std::filesystem::path& file);
void DrawShows(const std::filesystem::path& file);
void DrawCrossFade(const std::filesystem::path& file);
void DrawEffects(const std::filesystem::path& file);
void DrawObstacleEffects(const std::filesystem::path& file);
// The flight over a course, six times, and ten seconds into a race of bots, as a player sees it and from
// above.
void DrawCourse(const std::filesystem::path& folder, const Simulation::Course& course);
// Somebody in each state of the animator of battles, as matches bring them about.
void DrawRunners(const std::filesystem::path& file);
// The small maps of all obstacles, in the order of their names.
void DrawObstacles(const std::filesystem::path& file);
// A page of GalleryPackage, which has every widget in every state.
void DrawGallery(const std::filesystem::path& file, const std::string& page, bool isEnglish,
                 const Window::Screen& screen);

// The log over a scene, with an error opened; and an obstacle in the window of tools/viewer.
void DrawConsole(const std::filesystem::path& file);
void DrawViewer(const std::filesystem::path& file);
// A file of the 2D runtime, as tools/run canvas shows it. One in a process, before anything else.
void DrawCanvas(const std::filesystem::path& file, const std::string& shown);
// A landscape of voxels with a way of each path finder, and where somebody went on one of them.
void DrawMaze(const std::filesystem::path& file);
// The scene of a course, with one half under the landscape that was made of it.
void DrawTerrain(const std::filesystem::path& file);

// Windows that every screen can open, with as much in them as there is room for, and a little more.
std::vector<std::string> FilledWindows();
void DrawWindow(const std::filesystem::path& file, const std::string& window, bool isEnglish);

// ---- The whole client

// A window of the game with what the server says, behind some taps:
//
//     Shop full english show_item_list/4 btn_buy
//
// "wait" among them lets three seconds pass. The player is "empty", "usual" or "full", see
// Gate::Server::Household; the screen is chosen as for components. std::invalid_argument, with what there is
// instead, for a window or a tap that cannot be.
void DrawOpened(std::span<const std::string_view> words, const std::filesystem::path& file);
// A stretch of a match, frame by frame, on a course of data/battle/Map:
//
//     RainbowSlide from=12 to=14.5 english screen=480x270
//
// Seconds count from the start of the race, or from "passed", "out", "watch" or "over", when the display says
// that. "still" keeps the player at the start. From the first picture on the player can do something else
// than race: "run=90" goes to the right of his camera, "jump" jumps. "cut" takes his connection away. What
// lasts longer has fewer pictures with "every=0.5". std::invalid_argument for what cannot be.
void DrawStretch(std::span<const std::string_view> words, const std::filesystem::path& file);
// What a player hears of the lobby and of a race on that course, each in a folder: everything, what he does,
// what counts for him, what others do, voices and music, with a list of all sounds and how loud they are.
void RecordHeard(std::string_view map, const std::filesystem::path& folder);
// All windows, for a player with as much as there can be.
void DrawAllOpened(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// Each moment of a match, with its display.
void DrawMatch(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// The hub, and the display of a race on every kind of course.
void DrawHud(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// What somebody new is taught, by whatever he holds.
void DrawFirstSteps(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// How somebody new chooses what he looks like.
void DrawNewRole(const std::filesystem::path& file, bool isEnglish, const Window::Screen& screen);
// Every line of the story, by its place.
void DrawStory(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// The windows behind a race.
void DrawResults(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen);
// Ten moments from the tap on the egg machine until one egg is open, or ten are. One of them is golden.
void DrawEggs(const std::filesystem::path& file, int count);

// A window with a figure, bars and a chart.
void DrawMotion(const std::filesystem::path& file);
void DrawWindowEffects(const std::filesystem::path& file);
// The curtain between two scenes, as it comes, stays and goes.
void DrawCurtain(const std::filesystem::path& file);
void DrawLoading(const std::filesystem::path& file);

// All pictures of a vector drawing of art/ui, or of several, as large as they are and as small as they get.
void DrawSheet(std::span<const std::string_view> drawings, const std::filesystem::path& file);

// Any component of the interface, as words of the command line ask for:
//
//     CommonPackage/coin_item show_add=add btn_add/button=down english screen=2400x1080 notch=90
//
// On a screen it has the size of that, as whole windows always have; otherwise the picture is a little larger
// than the component.
// std::invalid_argument for what cannot be.
void DrawComponent(std::span<const std::string_view> words, const std::filesystem::path& file);

}  // namespace Pictures
