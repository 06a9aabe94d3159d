#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <functional>
#include <iomanip>
#include <iostream>
#include <set>
#include <sstream>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/NumberText.h"
#include "framework/io/LanguageManager.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/model/text/BattleData.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/PointsToPass.h"
#include "tools/course/PlayedRound.h"
#include "tools/course/StoryGames.h"

using namespace Simulation;
using Kavra::Data::GameDataManager;
using Tools::Course::Field;
using Tools::Course::PlayedRound;

namespace {

constexpr std::string_view Usage =
    R"(course [--rounds NUMBER] [--broken] [NAME...]            plays rounds on courses, and says which promises they keep
course --story [--rounds NUMBER] [--broken] [PLACE...]   plays places of the story, and says how often stars come
course --missing                                         names the obstacles that stand in no course

  --rounds NUMBER    so many on each; 100 otherwise. The fewer, the more may shares miss by chance
  --broken           says only what is broken

A course is named like its folder in data/battle/Map; without a name, all are played that are put together from
pieces. Each is played in all rounds where matches may have it, with as many runners as there: bots, a player who
knows the way, and a newcomer; among last ones standing also one who touches nothing, and two who do not look at the
fruit; in races one who never steers. In finals the first two play in turn, and a middling one; in ball games he plays
alone or with a friend. Then a quarter of all are people who jump all the time. data/battle/README.md tells what to do
about a promise that is broken.

A place is named by its row in StoryLevelPoint. There, the player runs among 31 bots, 50 times unless told otherwise,
and then the newcomer.
)";

constexpr std::array FirstRaces = {11, 12};  // their rows in MatchMap

struct UsageError {
    std::string Text;
};

// The median of figures from all rounds.
float MiddleOf(std::vector<float> values) {
    if (values.empty()) return 0;
    std::ranges::sort(values);
    return values[values.size() / 2];
}

std::string Text(float number) {
    const float parts = std::abs(number) < 1 ? 100 : 10;
    std::ostringstream text;
    text << std::round(number * parts) / parts;
    return text.str();
}

template <class TName>
std::string Shares(const std::map<TName, int>& counts, float whole, std::string_view unit,
                   std::size_t most = 6) {
    std::vector<std::pair<int, TName>> order;
    for (const auto& [name, count] : counts) order.emplace_back(count, name);
    std::ranges::sort(order, std::greater());
    std::string text;
    for (std::size_t i = 0; i < std::min(most, order.size()); ++i) {
        std::ostringstream one;
        one << (i > 0 ? ", " : "") << order[i].second << ' '
            << Text(static_cast<float>(order[i].first) / whole);
        text += one.str();
    }
    return text.empty() ? "none" : text.append(unit);
}

class Report {
public:
    Report(const std::vector<PlayedRound>& rounds, const Map& map, const Field& field, bool isForFirstRaces,
           bool saysAll)
        : rounds_(rounds), map_(map), field_(field), isForFirstRaces_(isForFirstRaces), saysAll_(saysAll) {}

    // Returns whether all promises hold. The way itself is only measured with `isLargest`, in the largest
    // field.
    bool Write(const Simulation::Course& course, bool isLargest) {
        const LevelType type = course.Type;
        if (type == LevelType::Oppose)
            WriteBallGame(static_cast<float>(course.MaxTime));
        else
            Promise("a round ends after", Middle([](const PlayedRound& r) { return r.Seconds; }), 40, 110,
                    "s");
        if (field_.IsFinal())
            WriteFinal();
        else if (type != LevelType::Oppose)
            WriteWhoPasses(type, isLargest);
        if (type != LevelType::Oppose)
            Promise("rounds that end because the time is up",
                    Share([](const PlayedRound& r) { return r.WasTimeUp; }), 0, 0, "%");
        if (type == LevelType::Eliminate) {
            Promise("who stands where four cells meet passes", PassedBy(Tools::Course::Straddler), 0, 25,
                    "% of rounds", Chance());
            Promise("who jumps just before the cells open passes", PassedBy(Tools::Course::Hopper), 0, 25,
                    "% of rounds", Chance());
            Promise("even the shortest round lasts",
                    std::ranges::min(rounds_, {}, &PlayedRound::Seconds).Seconds, 30, 1000, "s");
        }
        if (isLargest) WriteCourse(type);
        return holdsAll_;
    }

    void Promise(std::string_view what, float value, float least, float most, std::string_view unit,
                 float slack = 0) {
        const bool holds = value >= least - slack && value <= most + slack;
        holdsAll_ &= holds;
        if (holds && !saysAll_) return;
        std::cout << (holds ? "  holds   " : "  BROKEN  ") << what << ' ' << Text(value)
                  << (unit.empty() ? "" : " ") << unit;
        if (!holds) std::cout << ", not " << Text(least) << (most < 1000 ? " to " + Text(most) : " or more");
        std::cout << '\n';
    }

    // For rounds among people who jump all the time.
    bool WriteJumpers(LevelType type) {
        std::map<std::string, int> flights;
        for (const PlayedRound& round : rounds_)
            for (const std::string& place : round.Flights) ++flights[place];
        Promise("with people who jump, places from which somebody is in the air for 10 s:",
                static_cast<float>(flights.size()), 0, 0, flights.empty() ? "" : Shares(flights, 1, ""));
        if (type == LevelType::Oppose)
            Promise("with people who jump, rounds that lose a ball",
                    Share([](const PlayedRound& r) { return r.HasLostBall; }), 0, 0, "%");
        else
            Promise("with people who jump, rounds that end because the time is up",
                    Share([](const PlayedRound& r) { return r.WasTimeUp; }), 0, 0, "%");
        return holdsAll_;
    }

    // The percentage by which a share may miss its promise by chance. 500 rounds on a course hardly need it.
    float Chance() const { return 50 / std::sqrt(Count()); }

private:
    float Count() const { return static_cast<float>(rounds_.size()); }
    template <class TValue>
    float Middle(const TValue& value) const {
        std::vector<float> values;
        for (const PlayedRound& round : rounds_) values.push_back(static_cast<float>(value(round)));
        return MiddleOf(values);
    }
    // The percentage of rounds for which `holds` is true.
    template <class THolds>
    float Share(const THolds& holds) const {
        return 100 * static_cast<float>(std::ranges::count_if(rounds_, holds)) / Count();
    }
    float PassedBy(Tools::Course::Person person) const {
        return Share([=](const PlayedRound& round) { return round.Passed[person]; });
    }

    void WriteBallGame(float time) {
        constexpr float aDraw = 30, aTick = 0.1f;
        const float luck = 100 / std::sqrt(Count());  // a coin that is true seldom misses the half by more
        Promise("goals in a round:", Middle([](const PlayedRound& r) { return r.Goals; }), 4, 1000, "");
        Promise("the longest round lasts", std::ranges::max(rounds_, {}, &PlayedRound::Seconds).Seconds,
                time - aTick, time + aDraw + aTick, "s");
        Promise("the first side wins", Share([](const PlayedRound& r) { return r.HasFirstTeamWon; }),
                50 - luck, 50 + luck, "% of rounds");
        Promise("a middling player passes", PassedBy(Tools::Course::Middling), 35, 65, "% of rounds",
                Chance());
    }

    void WriteFinal() {
        Promise("the player wins", PassedBy(Tools::Course::Player), 50, 90, "% of rounds", Chance());
        Promise("a middling player wins", PassedBy(Tools::Course::Middling), 25, 45, "% of rounds", Chance());
        Promise("the newcomer wins", PassedBy(Tools::Course::Newcomer), 0, 20, "% of rounds", Chance());
    }

    void WriteWhoPasses(LevelType type, bool isLargest) {
        Promise("the player passes", PassedBy(Tools::Course::Player), 80, 100, "% of rounds", Chance());
        Promise("the newcomer passes", PassedBy(Tools::Course::Newcomer),
                !isLargest         ? 15.0f
                : isForFirstRaces_ ? 60.0f
                                   : 20.0f,
                100, "% of rounds", Chance());
        if (type == LevelType::Eliminate)
            Promise("who touches nothing passes", PassedBy(Tools::Course::Idler), 0, 25, "% of rounds",
                    Chance());
    }

    void WriteCourse(LevelType type) {
        if (type == LevelType::Speed) WriteRace();
        // Falls are not listed for Eliminate rounds, where a fall is the end.
        if (type == LevelType::Integral && saysAll_) WriteWhereTheyFall();
        // Bots are right to stand where the ground will hold, but they should not all be in one place.
        if (type == LevelType::Eliminate)
            Promise("of all bots, those in the fullest 4 m are",
                    Middle([](const PlayedRound& round) { return 100 * MiddleOf(round.Crowds); }), 0, 40,
                    "%");
        else
            WriteStops();
        if (type == LevelType::Speed && saysAll_) WriteWays();
    }

    void WriteRace() {
        const auto arrival = [](std::size_t place) {
            return [=](const PlayedRound& round) {
                return round.Arrivals.size() >= place ? round.Arrivals[place - 1] : 1000;
            };
        };
        Promise("the first arrives after", Middle(arrival(1)), 45, 75, "s");
        Promise("the 16th arrives after", Middle(arrival(static_cast<std::size_t>(field_.Passing))), 65, 110,
                "s");
        Promise("rounds in which 5 at most arrive in a second", Share(HasNoCrowd), 90, 100, "%", Chance());
        Promise("the lead changes", Middle([](const PlayedRound& r) { return r.LeadChanges; }), 5, 1000,
                "times");
        Promise("who leads at half-time wins", Share([](const PlayedRound& r) { return r.HasEarlyWinner; }),
                0, 40, "% of rounds", Chance());
        if (saysAll_)
            std::cout << "          the player arrives " << WhenArrives(Tools::Course::Player)
                      << ", the newcomer " << WhenArrives(Tools::Course::Newcomer)
                      << "\n          the player wins "
                      << Text(Share([](const PlayedRound& r) { return r.HasPlayerWon; })) << "% of rounds, "
                      << Text(Share([](const PlayedRound& r) { return r.HasPlayerWon && r.HasEarlyWinner; }))
                      << "% with a lead at half-time\n";
        WriteFalls();
        Promise("mean places of the rows at the start differ by", RowsApart(), 0, 4, "");
        WriteCrowding();
    }

    std::string WhenArrives(Tools::Course::Person person) const {
        std::vector<float> times;
        for (const PlayedRound& round : rounds_)
            if (const float time = round.Arrived[person]; time > 0) times.push_back(time);
        if (times.empty()) return "never";
        return "in " + Text(100 * static_cast<float>(times.size()) / Count()) + "% of rounds, after " +
               Text(MiddleOf(times)) + " s";
    }

    static bool HasNoCrowd(const PlayedRound& round) {
        for (std::size_t i = 0; i + 5 < round.Arrivals.size(); ++i)
            if (round.Arrivals[i + 5] - round.Arrivals[i] < 1) return false;
        return true;
    }

    void WriteFalls() {
        std::map<std::string, int> places;
        std::vector<float> costs;
        for (const PlayedRound& round : rounds_)
            for (const PlayedRound::Fall& fall : round.Falls) {
                ++places[fall.Place];
                if (fall.Cost > 0) costs.push_back(fall.Cost);
            }
        int falls = 0, most = 0;
        for (const auto& [place, number] : places) falls += number, most = std::max(most, number);
        Promise("falls of a runner:",
                static_cast<float>(falls) / Count() / static_cast<float>(field_.Runners), 0.5f, 2, "");
        Promise("of all falls, one place has",
                100 * static_cast<float>(most) / static_cast<float>(std::max(falls, 1)), 0, 50, "%");
        Promise("a fall costs", MiddleOf(costs), 4, 8, "s");
        if (saysAll_) WriteWhereTheyFall();
    }

    void WriteWhereTheyFall() const {
        std::map<std::string, int> places, knocks, ofNewcomer;
        for (const PlayedRound& round : rounds_) {
            for (const auto& [place, number] : round.Knocks) knocks[place] += number;
            for (const PlayedRound::Fall& fall : round.Falls) {
                ++places[fall.Place];
                if (fall.IsNewcomer) ++ofNewcomer[fall.Place];
            }
        }
        std::cout << "          falls in a round: " << Shares(places, Count(), "", 12)
                  << "\n          the newcomer's: " << Shares(ofNewcomer, Count(), "", 12)
                  << "\n          knocked down in a round: " << Shares(knocks, Count(), "", 12) << '\n';
        if (!field_.IsFinal()) WriteWhereNewcomerIsLate();
    }

    // How much later than the player the newcomer is at each place, in rounds that the newcomer did not pass.
    void WriteWhereNewcomerIsLate() const {
        std::map<std::string, float> late;
        int count = 0;
        for (const PlayedRound& round : rounds_) {
            if (round.Passed[Tools::Course::Newcomer]) continue;
            ++count;
            for (const auto& [place, seconds] : round.Spent[Tools::Course::Newcomer]) late[place] += seconds;
            for (const auto& [place, seconds] : round.Spent[Tools::Course::Player]) late[place] -= seconds;
        }
        std::map<std::string, int> tenths;
        for (const auto& [place, seconds] : late)
            if (const int number = static_cast<int>(10 * seconds); number > 5 * count) tenths[place] = number;
        if (count > 0)
            std::cout << "          where the newcomer does not pass, he loses: "
                      << Shares(tenths, 10 * static_cast<float>(count), " s", 8) << '\n';
    }

    float RowsApart() const {
        std::map<int, std::pair<float, int>> rows;
        for (const PlayedRound& round : rounds_)
            for (const auto& [row, place] : round.Rows) {
                rows[row].first += static_cast<float>(place);
                ++rows[row].second;
            }
        float least = 1000, most = 0;
        for (const auto& [row, sum] : rows) {
            const float mean = sum.first / static_cast<float>(sum.second);
            least = std::min(least, mean), most = std::max(most, mean);
        }
        return most - least;
    }

    // How many bots take the same 2 m of a wide way.
    void WriteCrowding() {
        std::map<Tools::Course::Line, std::map<int, int>> lines;
        for (const PlayedRound& round : rounds_)
            for (const auto& [strip, count] : round.Strips) lines[strip.first][strip.second] += count;
        float worst = 0;
        std::string where;
        for (const auto& [line, strips] : lines) {
            int all = 0, most = 0;
            for (const auto& [x, count] : strips) all += count, most = std::max(most, count);
            // A few bots are no crowd.
            if (all < 10 * static_cast<int>(rounds_.size())) continue;
            if (const float share = 100 * static_cast<float>(most) / static_cast<float>(all); share > worst)
                worst = share, where = " (" + line.Place + ")";
        }
        Promise("of all bots on a wide way, one strip of 2 m has", worst, 0, 40, "%" + where);
    }

    void WriteStops() {
        std::map<std::string, int> places;
        int stops = 0;
        for (const PlayedRound& round : rounds_)
            for (const std::string& place : round.Stops) ++stops, ++places[place];
        Promise("runners who stand in one place for 5 s:",
                100 * static_cast<float>(stops) / Count() / static_cast<float>(field_.Runners), 0, 1, "%");
        if (stops > 0 && saysAll_)
            std::cout << "          stuck in a round: " << Shares(places, Count(), "") << '\n';
        float longest = 0;
        for (const auto& entity : map_.Entities)
            for (const auto& waypoint : dynamic_cast<const FlatEntityPrototypeContainer&>(*entity).BotPaths)
                for (const auto& path : waypoint.Paths) longest = std::max(longest, path.DelayMove.ToFloat());
        Promise("bots wait of their own will for", longest, 0, 2, "s");
    }

    void WriteWays() {
        std::map<std::string, int> ways;
        for (const PlayedRound& round : rounds_)
            for (const auto& [name, ids] : round.Ways) ways[name] += static_cast<int>(ids.size());
        constexpr int people = 2;
        std::cout << "          bots who came through each waypoint, in the order of the map:\n";
        for (const std::string& name : map_.Names)
            if (const auto way = ways.find(name); way != ways.end())
                std::cout << "            " << std::setw(3)
                          << std::lround(100 * static_cast<float>(way->second) / Count() /
                                         static_cast<float>(field_.Runners - people))
                          << "% " << name << '\n';
    }

    const std::vector<PlayedRound>& rounds_;
    const Map& map_;
    const Field field_;
    const bool isForFirstRaces_;
    const bool saysAll_;
    bool holdsAll_ = true;
};

// Whether a row of MatchMap may choose this row of Map.
bool HasMap(const GameDataManager& tables, int matchMap, int map) {
    const std::string maps = ";" + tables.GetRandomMaps(matchMap).Str();  // "id|weight;id|weight"
    return maps.find(";" + std::to_string(map) + "|") != std::string::npos;
}

// The fields in which the course is played, the largest one first.
std::vector<Field> FieldsOf(const GameDataManager& tables, int map) {
    std::set<Field, std::greater<>> fields;
    for (const auto& match : tables.MatchRandomTemplate.Values()) {
        Field field{.Runners = match->EnterNum};
        for (int round = 0; round < match->MatchMapId->Count(); ++round) {
            const int id = (*match->MatchMapId)[round];
            field.Passing = tables.GetMatchMap(id)->MapPassCount;
            // Cups and games of eight have courses of their own.
            for (const auto& team : tables.TeamTemplate.Values()) {
                if (!team->FixedMap || round >= team->FixedMap->Count() || (*team->FixedMap)[round] != map)
                    continue;
                const int members = tables.GetMatchInfo(team->MatchInfo)->MatchCount;
                fields.insert(members < match->EnterNum ? Field{members, members / 2} : field);
            }
            if (HasMap(tables, id, map)) fields.insert(field);
            field.Runners = field.Passing;
        }
    }
    return fields.empty() ? std::vector{Field()} : std::vector(fields.begin(), fields.end());
}

bool Measure(const Lockstep::AssetDatabase& assets, const GameDataManager& tables, const std::string& name,
             int count, bool saysAll) {
    const std::string path = "Map/" + name + "/" + name;
    const auto* const map = dynamic_cast<const Map*>(FindBattleAsset(assets, path));
    if (!map) throw UsageError{"there is no course " + name};
    Simulation::Course course{path, LevelType::Speed, 180};
    bool isForFirstRaces = false;
    std::vector<Field> fields = {Field()};
    for (const auto& row : tables.MapTemplates.Values()) {
        if (row->MapId.Str() != name) continue;
        course = {path, static_cast<LevelType>(row->MapType), row->TimeLim, Kavra::Data::PointsToPass(*row)};
        for (const int first : FirstRaces) isForFirstRaces |= HasMap(tables, first, row->Id);
        fields = FieldsOf(tables, row->Id);
    }
    const Tools::Course::Places places(*map);
    bool holds = true;
    for (const Field& field : fields) {
        std::vector<PlayedRound> rounds;
        for (int seed = 1; seed <= count; ++seed)
            rounds.push_back(PlayRound(assets, course, places, field, seed));
        std::cout << name << ", " << count << " rounds, " << field.Runners << " run and " << field.Passing
                  << (field.IsFinal() ? " wins\n" : " pass\n");
        Report report(rounds, *map, field, isForFirstRaces, saysAll);
        const bool isLargest = field == fields.front();
        // Such a round has no time limit of its own.
        if (course.Type == LevelType::Eliminate && isLargest)
            report.Promise("among those who never err, it ends after",
                           PlayAmongMasters(assets, course, field), 0, static_cast<float>(course.MaxTime),
                           "s");
        if (course.Type == LevelType::Speed && isLargest) {
            int won = 0;
            for (int seed = 1; seed <= count; ++seed)
                won += IsWonBlindly(assets, course, places, field, seed) ? 1 : 0;
            report.Promise("who never steers wins", 100 * static_cast<float>(won) / static_cast<float>(count),
                           0, 35, "% of rounds", report.Chance());
        }
        holds &= report.Write(course, isLargest);
        if (!isLargest) continue;
        rounds.clear();
        for (int seed = 1; seed <= count; ++seed)
            rounds.push_back(PlayAmongJumpers(assets, course, places, field, seed));
        holds &= report.WriteJumpers(course.Type);
    }
    return holds;
}

std::vector<std::string> AllCourses() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data/battle/Map"))
        if (entry.path().extension() == ".course") names.push_back(entry.path().stem());
    std::ranges::sort(names);
    return names;
}

// The components of an entity, apart from those that all obstacles have.
std::set<std::string> PartsOf(const Lockstep::EntityPrototypeContainer& entity) {
    std::set<std::string> parts;
    VisitFields(dynamic_cast<const FlatEntityPrototypeContainer&>(entity),
                [&](std::string_view name, const auto& list) {
                    if (!list.empty()) parts.emplace(name);
                });
    for (const char* const common : {"Transform3D", "Collider3D", "ItemBase", "BotPaths"})
        parts.erase(common);
    return parts;
}

bool PlayPlaces(const Lockstep::AssetDatabase& assets, const GameDataManager& tables,
                const std::vector<std::string>& names, int games, bool saysAll) {
    const auto languages =
        Varnis::LanguageManager::LoadLanguages("data/templates/templates_lua/lang", "lang.properties");
    GameDataManager::SetLangManager(languages.Get("en"));
    std::vector<int> places;
    for (const std::string& name : names)
        if (int place = 0; Varnis::TryParseNumber(name, place) && tables.GetStoryLevelPoint(place))
            places.push_back(place);
        else
            throw UsageError{"the story has no place " + name};
    if (names.empty())
        for (const auto& point : tables.StoryLevelPointTemplate.Values()) places.push_back(point->Id);
    bool holds = true;
    for (const int place : places) holds &= Tools::Course::PlayStory(assets, place, games, saysAll);
    return holds;
}

// Lists the small maps of obstacles whose components are on no course.
void WriteMissing(const Lockstep::AssetDatabase& assets) {
    std::vector<std::set<std::string>> built;
    for (const std::string& name : AllCourses())
        for (const auto& entity :
             dynamic_cast<const Map*>(FindBattleAsset(assets, "Map/" + name + "/" + name))->Entities)
            built.push_back(PartsOf(*entity));
    std::vector<const Map*> obstacles;
    for (const auto& [id, asset] : assets.All()) {
        const auto* const map = dynamic_cast<const Map*>(asset.get());
        if (map && map->Path.find("/Obstacles/") != std::string::npos) obstacles.push_back(map);
    }
    std::ranges::sort(obstacles, {}, &Map::Path);
    for (const Map* const map : obstacles) {
        std::set<std::string> missing;
        for (const auto& entity : map->Entities) {
            const std::set<std::string> parts = PartsOf(*entity);
            if (std::ranges::any_of(built,
                                    [&](const auto& other) { return std::ranges::includes(other, parts); }))
                continue;
            std::string text;
            for (const std::string& part : parts) text += (text.empty() ? "" : " + ") + part;
            missing.insert(text);
        }
        if (missing.empty()) continue;
        std::cout << map->Path.substr(map->Path.rfind('/') + 1) << ": ";
        for (const std::string& text : missing) std::cout << (text == *missing.begin() ? "" : ", ") << text;
        std::cout << '\n';
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    Varnis::Exception::SetStackDepth(0);
    Varnis::Log::LoggerFactory::Silence();
    try {
        int rounds = 0;
        bool saysAll = true, wantsMissing = false, wantsStory = false;
        std::vector<std::string> names;
        for (int i = 1; i < argc; ++i) {
            const std::string word = argv[i];
            if (word == "--broken")
                saysAll = false;
            else if (word == "--missing")
                wantsMissing = true;
            else if (word == "--story")
                wantsStory = true;
            else if (word != "--rounds")
                names.push_back(word);
            else if (++i == argc || !Varnis::TryParseNumber(std::string(argv[i]), rounds) || rounds < 1)
                throw UsageError{"behind --rounds stands a number from 1 on"};
        }
        const Lockstep::AssetDatabase assets = LoadBattleData("data/battle");
        if (wantsMissing) {
            WriteMissing(assets);
            return 0;
        }
        const GameDataManager tables(nullptr, "data", true);
        if (wantsStory)
            return PlayPlaces(assets, tables, names, rounds ? rounds : Tools::Course::StoryRounds, saysAll)
                       ? 0
                       : 1;
        if (names.empty()) names = AllCourses();
        bool holds = true;
        for (const std::string& name : names)
            holds &= Measure(assets, tables, name, rounds ? rounds : 100, saysAll);
        return holds ? 0 : 1;
    } catch (const UsageError& error) {
        std::cerr << "course: " << error.Text << "\n\n" << Usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "course: " << error.what() << '\n';
        return 1;
    }
}
