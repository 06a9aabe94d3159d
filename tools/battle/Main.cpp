/*
 * Plays a match from the command line, or compares two dumped frames. main turns the arguments
 * into Options; Play then takes the inputs from a script, from bots or from a recording, loads the
 * data and advances one run tick by tick. On the way it prints checksums and saves the snapshots
 * asked for, and after the last tick it writes the dump and the recording. The exit status is 0
 * for success, 1 for a failed run or differing frames, and 2 for wrong usage.
 */
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <limits>
#include <string>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/NumberText.h"
#include "simulation/headless/ReplayFile.h"
#include "simulation/headless/ScriptedView.h"
#include "simulation/model/frame/FrameDump.h"
#include "simulation/model/text/BattleData.h"

using namespace Simulation;
using Varnis::IO::ReadAllBytes;

namespace {

constexpr std::string_view Usage =
    R"(battle [OPTION...] MAP... SCRIPT    plays a match by a script of inputs, a round on each of the maps
battle [OPTION...] --bots NUMBER MAP...    plays a match of so many bots
battle [OPTION...] --replay FILE    plays a recorded match again, up to the first tick that comes out differently
battle --compare DUMP DUMP          names the first field in which two frames differ

  --data FOLDER          where maps and assets lie; data/battle otherwise
  --level TYPE           Speed, Oppose, Eliminate or Integral; Speed otherwise
  --pass NUMBER          so many pass a round; half of all otherwise
  --seed NUMBER          another match; 1 otherwise
  --ticks NUMBER         ends with that tick; otherwise a second after the script, or with the round of the bots
  --checksums NUMBER     prints a checksum every so many ticks; 30 otherwise
  --snapshot TICK FILE   keeps the frame of that tick; may be given several times
  --from FILE            goes on from such a frame
  --record FILE          keeps the match, for --replay
  --dump FILE            writes the last frame as text

MAP is the name of a map in the folder, as "MillRace" or "Hammer", or its file. tools/battle/Meadow.script shows how a
script is written.
)";

// Thrown for arguments that make no sense. It does not derive from std::exception, so main catches
// it apart from other errors, prints the usage along with it and returns 2 instead of 1.
struct UsageError {
    std::string Text;
};

struct Options {
    std::string Data = "data/battle";
    std::vector<std::string> Files;
    int Bots = 0;
    LevelType Level = LevelType::Speed;
    int Pass = 0;  // 0 for half of all
    int Seed = 1;
    int Ticks = 0;  // 0 for no limit of its own
    int Checksums = 30;
    // Several files may want the same tick, hence a multimap. Play removes the entries it has
    // saved, so the first one left at the end is the earliest tick that was missed.
    std::multimap<int, std::string> Snapshots;
    std::string From, Record, Replay, Dump;
    std::vector<std::string> Compared;
};

// Reads the words from left to right. The lambdas share `next` with the loop below, so an option
// takes its values out of the list before the loop goes on to the next word.
Options ReadOptions(const std::vector<std::string>& arguments) {
    Options options;
    auto next = arguments.begin();
    const auto text = [&] {
        // Something has been read before a value is asked for, so there is a last argument to name
        // here.
        if (next == arguments.end()) throw UsageError{arguments.back() + " needs a value"};
        return *next++;
    };
    // Zero is refused, which leaves it free to mean "not given" in Bots, Pass and Ticks, and keeps
    // Checksums usable as a divisor in Play.
    const auto number = [&] {
        const std::string digits = text();
        int value = 0;
        if (!Varnis::TryParseNumber(digits, value) || value < 1)
            throw UsageError{"\"" + digits + "\" is not a number (1 or more)"};
        return value;
    };
    const std::map<std::string_view, std::function<void()>> known = {
        {"--data", [&] { options.Data = text(); }},
        {"--bots", [&] { options.Bots = number(); }},
        {"--level",
         [&] {
             const std::string name = text();
             const Varnis::EnumMember* const level = Varnis::TypeOf<LevelType>().MemberOf(name, true);
             if (!level) throw UsageError{"there is no type of level \"" + name + "\""};
             options.Level = static_cast<LevelType>(level->Number);
         }},
        {"--pass", [&] { options.Pass = number(); }},
        {"--seed", [&] { options.Seed = number(); }},
        {"--ticks", [&] { options.Ticks = number(); }},
        {"--checksums", [&] { options.Checksums = number(); }},
        {"--snapshot",
         [&] {
             // The tick is read in a statement of its own, because C++ does not fix the order in
             // which the arguments of a call are evaluated. Within emplace, the file could be read
             // first.
             const int tick = number();
             options.Snapshots.emplace(tick, text());
         }},
        {"--from", [&] { options.From = text(); }},
        {"--record", [&] { options.Record = text(); }},
        {"--replay", [&] { options.Replay = text(); }},
        {"--dump", [&] { options.Dump = text(); }},
        {"--compare",
         [&] {
             // Braces evaluate from left to right, so the dumps stay in the order in which they
             // were given.
             options.Compared = {text(), text()};
         }},
    };
    while (next != arguments.end()) {
        const std::string word = *next++;
        // A value that begins with "-" is no problem for an option that expects one, since text()
        // has taken it already. Only words that no option has claimed are looked up here.
        if (const auto option = known.find(word); option != known.end())
            option->second();
        else if (word.starts_with("-"))
            throw UsageError{"there is no option " + word};
        else
            options.Files.push_back(word);
    }
    // A comparison plays nothing, so the demands on maps and scripts below do not apply to it.
    if (!options.Compared.empty()) return options;
    if (options.Bots > 32) throw UsageError{"32 take part at most"};
    // Bots need no script, so one map is enough for them. Otherwise the last file is the script,
    // and at least one map has to stand before it.
    if (options.Replay.empty() && options.Files.size() < (options.Bots > 0 ? 1 : 2))
        throw UsageError{"a match needs a map and a script"};
    if (!options.Replay.empty() && !(options.Files.empty() && options.From.empty()))
        throw UsageError{"a recorded match has a start, maps and inputs of its own"};
    return options;
}

std::string LoadText(const std::string& path) {
    const std::vector<std::uint8_t> bytes = ReadAllBytes(path);
    return {bytes.begin(), bytes.end()};
}

void Save(const std::string& path, std::string_view bytes) {
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    // Flushing first brings out errors that would otherwise show only when the destructor closes
    // the file, where nobody would hear of them. A file that could not be opened fails here, too.
    if (!file.flush()) throw Varnis::IOException("cannot write " + path);
}

void Save(const std::string& path, std::span<const std::uint8_t> bytes) {
    Save(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

// A file with a snapshot begins with the number of its frame.
void SaveSnapshot(const std::string& path, const Frame& frame) {
    // A variable, since Serialize works in both directions: a stream made without bytes writes the
    // value, and one made from bytes, as in LoadSnapshot, fills it in.
    std::int32_t number = frame.Number();
    std::vector<std::uint8_t> snapshot;
    frame.Snapshot(snapshot);
    Lockstep::BitStream stream;
    stream.Serialize(number);
    stream.Serialize(snapshot);
    Save(path, stream.Written());
}

// Reads the two parts in the order in which SaveSnapshot writes them, and puts them in place of
// the start in `parameters`. A file that ends too early makes the stream throw std::out_of_range,
// which becomes an error that names the file.
void LoadSnapshot(const std::string& path, Lockstep::StartParameters& parameters) {
    const std::vector<std::uint8_t> bytes = ReadAllBytes(path);
    Lockstep::BitStream stream(bytes);
    try {
        stream.Serialize(parameters.InitialFrame);
        stream.Serialize(parameters.FrameData);
    } catch (const std::out_of_range&) {
        throw Varnis::FormatException(path + " is no snapshot");
    }
}

// Whether a file is a map, either written out or put together from pieces.
bool IsMap(const std::filesystem::path& file) {
    return file.extension() == ".map" || file.extension() == ".course";
}

// The path of a map in the folder of data. `map` is its file, or only its name.
std::string PathOf(const std::string& map, const std::string& data, const std::vector<BattleFile>& files) {
    using std::filesystem::weakly_canonical;
    // Brings a file into the form of the paths in the list. With data/battle as the folder,
    // data/battle/a/Hammer.map becomes a/Hammer.map. A bare name such as Hammer is matched by its
    // stem instead, and the first map that fits is taken.
    const std::filesystem::path place = weakly_canonical(map).lexically_relative(weakly_canonical(data));
    for (const BattleFile& file : files) {
        const std::filesystem::path path = file.Path;
        if (IsMap(path) && (path == place || path.stem() == map)) return file.Path;
    }
    throw Varnis::IOException("there is no map " + map + " in " + data);
}

// Leaves out the maps that are not played: all of them take longer to read than a short match. The names of
// those that are become their paths in the folder.
Lockstep::AssetDatabase LoadData(Options& options) {
    std::vector<BattleFile> files = LoadBattleFiles(options.Data);
    // Taken before any map is left out, so that the digest covers the whole folder and does not
    // depend on which maps are played.
    const std::uint64_t digest = DigestOf(files);
    for (std::string& map : options.Files) map = PathOf(map, options.Data, files);
    // Which maps a recording needs is not known from the options, so all of them stay for a
    // replay.
    if (options.Replay.empty())
        std::erase_if(files, [&](const BattleFile& file) {
            return IsMap(file.Path) && !std::ranges::count(options.Files, file.Path);
        });
    Lockstep::AssetDatabase assets = ReadBattleData(options.Data, files);
    // Replaces whatever digest came from the shortened list of files.
    assets.Digest = digest;
    return assets;
}

Lockstep::StartParameters ParametersOf(const Options& options, const ScriptedView& view) {
    Lockstep::StartParameters parameters;
    if (options.Replay.empty()) {
        // Has to come before LoadSnapshot, since this assignment would overwrite the frame that
        // the snapshot brings.
        parameters = view.Parameters();
        if (!options.From.empty()) LoadSnapshot(options.From, parameters);
    } else {
        parameters.GameMode = Lockstep::RunMode::Replay;
        parameters.ReplayProvider = std::make_shared<std::vector<std::uint8_t>>(LoadReplay(options.Replay));
    }
    parameters.RecordingFlags = !options.Record.empty();
    return parameters;
}

// The last tick that is played; some matches end earlier. `second` is the length of a second in ticks.
int LastTick(const Options& options, const InputScript& script, int second) {
    if (options.Ticks > 0) return options.Ticks;
    // The length of a recording is not known here, so it gets no limit by ticks.
    if (!options.Replay.empty()) return std::numeric_limits<int>::max();
    // LongestRound counts seconds. For a script, at 60 ticks a second, a last input at tick 300
    // gives 360.
    return options.Bots > 0 ? MatchDriver::LongestRound * second : script.LastTick() + second;
}

// False if the run has ended too early.
bool Play(Options options) {
    InputScript script;
    if (options.Replay.empty() && options.Bots == 0) {
        const std::string file = options.Files.back();
        script = InputScript(file, LoadText(file));
        if (script.PlayerCount() == 0) throw Varnis::FormatException(file + " has no line");
        // Only maps may remain, since LoadData looks up each file that is left and throws for one
        // that is no map.
        options.Files.pop_back();
    }
    // Has to run before the maps are collected, as it turns the names in options.Files into paths
    // within the folder.
    const Lockstep::AssetDatabase assets = LoadData(options);
    ScriptedView::Maps maps;
    for (std::filesystem::path map : options.Files)
        maps.push_back({FindBattleAsset(assets, map.replace_extension().string())->Guid});
    ScriptedView view(assets, maps, script, std::cout);
    view.AddBots(options.Bots);
    view.Rules.Seed = options.Seed;
    view.Rules.LevelType = options.Level;
    // Half is rounded up: 7 players give (7 + 1) / 2 = 4, and a single player gives 1 rather than
    // 0.
    view.Rules.MaxPassCount =
        static_cast<std::uint8_t>(options.Pass > 0 ? options.Pass : (view.Rules.PlayerCount + 1) / 2);
    Lockstep::StartParameters parameters = ParametersOf(options, view);
    // Read now, because the parameters are moved into the run below.
    const int second = parameters.DeterministicConfig.TicksPerSecond;
    const auto tick = Lockstep::TickLength(second);
    const int last = LastTick(options, script, second);
    const Lockstep::Runner& run = view.Runs.Start("battle", std::move(parameters));

    std::cout << std::setfill('0');
    const Frame* frame = nullptr;
    bool wasPlayed = false;
    std::size_t rounds = 0;
    for (int reached = -1; reached < last;) {
        view.Runs.Update(tick);
        frame = view.VerifiedFrame();
        if (!frame) return false;  // the last line tells why
        // A recorded match ends when it reaches no new frame.
        if (std::exchange(reached, frame->Number()) == reached) break;
        const bool isPlayed = frame->Global().State != EGameplayState::None;
        // A round is over when a frame that is not played follows one that is. For a match of
        // bots, the run ends once that has happened as many times as there are maps.
        if (options.Bots > 0 && std::exchange(wasPlayed, isPlayed) && !isPlayed && ++rounds == maps.size())
            break;
        // With 30, this prints ticks 0, 30, 60 and so on. The width of 16 digits, filled up with
        // the zeros set above, holds for the checksum alone, while std::hex would stay in force
        // for the tick numbers without std::dec.
        if (reached % options.Checksums == 0)
            std::cout << reached << " checksum " << std::hex << std::setw(16) << frame->Checksum() << std::dec
                      << '\n';
        const auto [begin, end] = options.Snapshots.equal_range(reached);
        for (auto snapshot = begin; snapshot != end; ++snapshot) SaveSnapshot(snapshot->second, *frame);
        // What is saved is removed, so that anything left after the loop was never reached.
        options.Snapshots.erase(begin, end);
    }
    // Checked before the dump and the recording are written, so a missed tick leaves neither of
    // them behind.
    if (!options.Snapshots.empty())
        throw Varnis::ArgumentException("tick " + std::to_string(options.Snapshots.begin()->first) +
                                        " was not among those that were played");
    if (!options.Dump.empty()) Save(options.Dump, DumpFrame(*frame));
    if (!options.Record.empty()) SaveReplay(options.Record, run.Recording());
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    try {
        const Options options = ReadOptions({argv + 1, argv + argc});
        // Two dumps are compared without loading any data; Play runs only if there are none.
        if (options.Compared.empty()) return Play(options) ? 0 : 1;
        const std::string difference =
            FirstDifference(LoadText(options.Compared[0]), LoadText(options.Compared[1]));
        std::cout << (difference.empty() ? "both frames are equal" : difference) << '\n';
        return difference.empty() ? 0 : 1;
    } catch (const UsageError& error) {
        std::cerr << "battle: " << error.Text << "\n\n" << Usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "battle: " << error.what() << '\n';
        return 1;
    }
}
