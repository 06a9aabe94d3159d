/*
 * Plays whole rounds of a course without a screen, with simulated people among bots, and measures
 * what happens to the runners on the way. Places turns the boxes of a map into named grounds, so
 * that a position can be given a name and a width. For each round PlayWith builds a BotRound, lets
 * Watch look at every frame in progress before the people's inputs are set and the round ticks,
 * and then has Watch rank the runners. Watch writes straight into the PlayedRound that is
 * returned. The functions at the end choose who takes part, while the one for masters just
 * measures time.
 */
#include "tools/course/PlayedRound.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/headless/BotRound.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "tools/course/SlowHands.h"

namespace Tools::Course {

using namespace Simulation;
using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

namespace {

constexpr int Second = BotRound::TicksPerSecond;
constexpr int LinesApart = 4;  // metres between the lines across the way
constexpr float WideWay = 12;
// Both limits are in ticks, as StoodFor and FlownFor go up by one for each frame seen.
constexpr int LongStop = 5 * Second;
constexpr int LongFlight = 10 * Second;  // longer than a fall from the highest tower

// What Watch remembers of one runner between ticks. WasDown and WasDead hold the state of the tick
// before, so that a knock or a fall is counted when it begins and not on each tick that it lasts.
struct Runner {
    int Row = 0;
    bool IsPerson = false, IsNewcomer = false, WasDown = false, WasDead = false, HasArrived = false;
    FixedVector3 Stand;  // the place where the runner last moved on
    int StoodFor = 0, FlownFor = 0;
    FixedVector3 Ground;   // the last place on the ground
    FixedVector3 Last;     // the place a tick ago
    std::set<Line> Lines;  // the lines that the runner has crossed
    float Distance = 0;    // metres to the finish
    float Stood = 0;       // the same at the last place on the ground
    float FellAt = 0;
    int FellIn = -1;  // the index of a fall that still costs time; -1 for none
    int FellTick = 0;
};

// Follows one round: See must be called once for each frame in progress, in order, and Finish once
// after the last. It keeps references to the places and the result, so both must outlive it.
class Watch {
public:
    Watch(const std::vector<Person>& people, const Places& places, PlayedRound& round)
        : people_(people), places_(places), round_(round) {}

    void See(const Frame& frame) {
        ++tick_;
        // Zero stands for no leader yet, until the first active runner of this tick is measured.
        int first = 0;
        float nearest = 0;
        for (const auto [entity, role] : frame.Walk<Role>()) {
            Runner& runner = runners_[role->UUID];
            const FixedVector3 position = frame.Get<Transform3D>(entity).Position;
            // On the first frame the runners stand at their start, so the rounded Z gives the
            // start row and all remembered places begin there.
            if (tick_ == 1) {
                runner.Row = static_cast<int>(std::lround(position.Z.ToFloat()));
                runner.IsPerson = !frame.Has<Bot>(entity);
                // WhoIs looks up the role's player number among the people, so it is asked for
                // people and not for bots.
                runner.IsNewcomer = runner.IsPerson && WhoIs(*role) == Newcomer;
                runner.Stand = position;
                runner.Ground = runner.Last = position;
            }
            if (runner.HasArrived) continue;
            // A role that is no longer active counts as arrived. It is entered once, and from then
            // on the check above skips the runner.
            if (!RoleRules::IsActive(*role)) {
                runner.HasArrived = true;
                round_.Arrivals.push_back(Time());
                if (runner.IsPerson) {
                    // This must come before the runner joins arrived_, since an empty list is what
                    // tells that nobody was faster. A newcomer who comes first does not count as a
                    // win.
                    round_.HasPlayerWon |= arrived_.empty() && !runner.IsNewcomer;
                    round_.Arrived[WhoIs(*role)] = Time();
                }
                arrived_.push_back(role->UUID);
                continue;
            }
            // A sample on every sixth tick stands for six ticks of time, booked on the ground last
            // touched, so time in the air belongs to the place of the jump.
            if (runner.IsPerson && tick_ % 6 == 0)
                round_.Spent[WhoIs(*role)][places_.NameAt(runner.Ground)] += 6.0f / Second;
            runner.Distance = std::sqrt(RoleRules::GetDisSqrFromFinish(frame, *role).ToFloat());
            if (first == 0 || runner.Distance < nearest) first = role->UUID, nearest = runner.Distance;
            if (RoleRules::Is(*role, RoleRules::IsGrounded))
                runner.Ground = position, runner.Stood = runner.Distance;
            // WasDead is still that of the last tick here, as SeeFall renews it further down. The
            // equality below reports a long flight once, on the tick when it reaches the limit.
            if (RoleRules::Is(*role, RoleRules::IsGrounded) || runner.WasDead)
                runner.FlownFor = 0;
            else if (++runner.FlownFor == LongFlight)
                round_.Flights.push_back(places_.NameAt(runner.Ground));
            const bool isDown = RoleRules::Is(*role, RoleRules::IsHited);
            if (isDown && !runner.WasDown) ++round_.Knocks[places_.NameAt(runner.Ground)];
            runner.WasDown = isDown;
            // SeeFall goes first because it renews WasDead, so a runner who is dead on this tick
            // is left out of SeeWay.
            SeeFall(runner, RoleRules::Is(*role, RoleRules::IsDied));
            if (!runner.WasDead) SeeWay(frame, runner, entity, role->UUID, position);
        }
        SeeScore(frame);
        if (tick_ % Second != 0) return;
        SeeCrowd(frame);
        // One entry for each full second, so index 0 is the leader at second 1. After the first
        // arrival the winner stays the leader.
        leaders_.push_back(arrived_.empty() ? first : arrived_.front());
        if (leaders_.size() > 1 && leaders_.back() != leaders_[leaders_.size() - 2] && arrived_.size() < 2)
            ++round_.LeadChanges;
    }

    // Ranks those who arrived by order of arrival and the rest by distance to the finish, with
    // equal distances ordered by id. Each start row is then paired with a rank that counts from 1.
    void Finish() {
        round_.Seconds = Time();
        std::vector<std::pair<float, int>> order;
        for (const auto& [id, runner] : runners_)
            if (!runner.HasArrived) order.emplace_back(runner.Distance, id);
        std::ranges::sort(order);
        std::vector<int> ranks = arrived_;
        for (const auto& [distance, id] : order) ranks.push_back(id);
        for (std::size_t i = 0; i < ranks.size(); ++i)
            round_.Rows.emplace_back(runners_[ranks[i]].Row, static_cast<int>(i) + 1);
        if (arrived_.empty()) return;
        // If the winner arrives after 61.5 seconds, half is 30 and leaders_[29] is the leader at
        // second 30. The list has an entry for each full second passed, so the index is in range;
        // a half of 0 is ruled out first.
        const auto half = static_cast<std::size_t>(round_.Arrivals[0] / 2);
        round_.HasEarlyWinner = half > 0 && leaders_[half - 1] == arrived_[0];
    }

private:
    Person WhoIs(const Role& role) const { return people_[static_cast<std::size_t>(role.PlayerRef)]; }
    float Time() const { return static_cast<float>(tick_) / Second; }

    void SeeScore(const Frame& frame) {
        int score = 0;
        for (const TeamScoreData& team : frame.Heap().Resolve(frame.fight().teamScores)) score += team.score;
        // The scores of all teams are added up, and a changed sum counts as one goal, however many
        // points came in that tick.
        if (score != std::exchange(score_, score)) ++round_.Goals;
        for (const auto [entity, ball] : frame.Walk<ItemIceBall>())
            round_.HasLostBall |= places_.WidthAt(frame.Get<Transform3D>(entity).Position, false) == 0;
    }

    // Rounds with only a few bots left are not counted.
    void SeeCrowd(const Frame& frame) {
        constexpr int few = 5;
        std::map<std::array<int, 3>, int> squares;
        int all = 0, most = 0;
        for (const auto [entity, role] : frame.Walk<Role>()) {
            if (!frame.Has<Bot>(entity) || !RoleRules::IsActive(*role)) continue;
            const FixedVector3 place = frame.Get<Transform3D>(entity).Position / 4;
            most = std::max(most, ++squares[{place.X.ToInt(), place.Y.ToInt(), place.Z.ToInt()}]);
            ++all;
        }
        if (all >= few) round_.Crowds.push_back(static_cast<float>(most) / static_cast<float>(all));
    }

    // Counts a fall when death begins and gives it a cost once the runner is as near to the finish
    // as before. Until then the fall keeps the cost it was created with.
    void SeeFall(Runner& runner, bool isDead) {
        if (isDead && !runner.WasDead) {
            // A second fall before the lost way is made up keeps the first place and tick. FellIn
            // then moves to the newer fall, which gets the whole time of both.
            if (runner.FellIn < 0) runner.FellAt = runner.Stood, runner.FellTick = tick_;
            // An index is kept rather than a pointer, since Falls grows and may move its elements.
            runner.FellIn = static_cast<int>(round_.Falls.size());
            round_.Falls.push_back({places_.NameAt(runner.Ground), runner.IsNewcomer});
        } else if (!isDead && runner.FellIn >= 0 && runner.Distance <= runner.FellAt) {
            round_.Falls[static_cast<std::size_t>(runner.FellIn)].Cost =
                static_cast<float>(tick_ - runner.FellTick) / Second;
            runner.FellIn = -1;
        }
        runner.WasDead = isDead;
    }

    void SeeWay(const Frame& frame, Runner& runner, Lockstep::EntityRef entity, int id,
                const FixedVector3& position) {
        if ((position - runner.Stand).Length() > 1) {
            runner.Stand = position;
            // Moving more than a metre from Stand begins a new count, so swaying on the spot still
            // counts as standing.
            runner.StoodFor = 0;
        } else if (++runner.StoodFor == LongStop && !runner.IsPerson) {
            round_.Stops.push_back(places_.NameAt(position));
        }
        // People have no Bot component, and the lines below need its next target to tell the
        // direction.
        if (runner.IsPerson) return;
        SeeLine(runner, position, frame.Get<Bot>(entity).NextPos - position);
        if (tick_ % 4 != 0) return;
        const auto& map = dynamic_cast<const Map&>(*frame.Map());
        for (const auto [area, waypoint] : frame.Walk<BotPaths>()) {
            const auto& place = frame.Get<Transform3D>(area).Position;
            const auto* const link = frame.TryGet<Lockstep::MapEntityLink>(area);
            // Areas without a link have no name in the map and are passed over. The height check
            // keeps floors apart, and the set counts a runner once for each way.
            if (link && std::abs((place.Y - position.Y).ToFloat()) < 3 &&
                BotRules::IsInArea(frame, position, area))
                round_.Ways[map.Names[static_cast<std::size_t>(link->MapEntity)]].insert(id);
        }
    }

    // Only the first time counts, since runners who have fallen come by again.
    void SeeLine(Runner& runner, const FixedVector3& position, const FixedVector3& way) {
        const FixedVector3 last = std::exchange(runner.Last, position);
        // The direction comes from the bot's next target and not from its last step, so a push to
        // the side does not turn the lines.
        const bool isAlongX = Lockstep::FixedMath::Abs(way.X) > Lockstep::FixedMath::Abs(way.Z);
        const auto lineAt = [&](const FixedVector3& place) {
            return static_cast<int>(std::floor((isAlongX ? place.X : place.Z).ToFloat() / LinesApart));
        };
        if (lineAt(position) == lineAt(last) || places_.WidthAt(position, isAlongX) <= WideWay) return;
        const Line line{places_.NameAt(position), isAlongX, std::max(lineAt(position), lineAt(last))};
        const Fixed aside = isAlongX ? position.Z : position.X;
        if (runner.Lines.insert(line).second)
            ++round_.Strips[{line, static_cast<int>(std::floor(aside.ToFloat() / 2))}];
    }

    const std::vector<Person> people_;
    const Places& places_;
    PlayedRound& round_;
    std::map<int, Runner> runners_;
    std::vector<int> arrived_, leaders_;
    int tick_ = 0, score_ = 0;
};

}  // namespace

// Collects the boxes that can be stood on. Half extents are kept along the axes of the map, which
// is what NameAt and WidthAt rely on.
Places::Places(const Map& map) {
    for (const Lockstep::StaticCollider3D& collider : map.StaticColliders) {
        if (collider.IsTrigger || collider.Shape.Kind != Lockstep::ShapeKind3D::Box) continue;
        Ground& ground = grounds_.emplace_back(
            Ground{collider.Name, collider.Position + collider.Shape.Offset, collider.Shape.HalfExtents});
        // The slope leads along X, so its sides are exchanged.
        if ((collider.Rotation.Y / 90).ToInt() % 2 != 0) std::swap(ground.Half.X, ground.Half.Z);
    }
    // Also seesaws, wheels and floes. The name "Seesaws.First" is shortened to that of the piece.
    for (std::size_t i = 0; i < map.Entities.size(); ++i) {
        const auto& parts = dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[i]);
        if (parts.Collider3D.empty() || parts.Transform3D.empty() || parts.Collider3D[0].IsTrigger) continue;
        const Lockstep::Shape3D& shape = parts.Collider3D[0].Shape;
        // Just flat boxes, less than a metre thick, are taken. Their place is that of the
        // prototype, so a piece that moves during the round is still looked for where it began.
        if (shape.Kind == Lockstep::ShapeKind3D::Box && shape.HalfExtents.Y < Fixed::Half)
            grounds_.push_back({map.Names[i].substr(0, map.Names[i].find('.')),
                                parts.Transform3D[0].Position + shape.Offset, shape.HalfExtents});
    }
}

// The nearest ground in all three directions, since there may be several floors above each other.
std::string Places::NameAt(const FixedVector3& position) const {
    const Ground* nearest = nullptr;
    float least = 0;
    for (const Ground& ground : grounds_) {
        const FixedVector3 way = position - ground.Centre;
        // The distance to the box along each axis is 0 within its extent. A point 3 metres beyond
        // the side and 4 above the top is 5 metres away, and equal distances keep the ground that
        // was added first.
        const float x = std::max(0.0f, std::abs(way.X.ToFloat()) - ground.Half.X.ToFloat());
        const float y = std::max(0.0f, std::abs(way.Y.ToFloat()) - ground.Half.Y.ToFloat());
        const float z = std::max(0.0f, std::abs(way.Z.ToFloat()) - ground.Half.Z.ToFloat());
        if (const float away = std::hypot(x, y, z); !nearest || away < least) nearest = &ground, least = away;
    }
    return nearest ? nearest->Name : "nowhere";
}

// Gives the width across the direction of running of the widest ground below the position, or 0 if
// there is none. The position may be up to 1 metre under the top or 3 above it, so a jump still
// counts, and boxes 4 metres tall or more are left out.
float Places::WidthAt(const FixedVector3& position, bool isAlongX) const {
    constexpr float jump = 3;
    float width = 0;
    for (const Ground& ground : grounds_) {
        const FixedVector3 way = position - ground.Centre;
        const float above = (way.Y - ground.Half.Y).ToFloat();
        if (std::abs(way.X.ToFloat()) <= ground.Half.X.ToFloat() &&
            std::abs(way.Z.ToFloat()) <= ground.Half.Z.ToFloat() && ground.Half.Y < 2 && above > -1 &&
            above < jump)
            width = std::max(width, 2 * (isAlongX ? ground.Half.Z : ground.Half.X).ToFloat());
    }
    return width;
}

namespace {

// `people` are those who take part, in the order of their numbers in the round.
PlayedRound PlayWith(const std::vector<Person>& people, const Lockstep::AssetDatabase& assets,
                     const Simulation::Course& course, const Places& places, const Field& field, int seed) {
    PlayedRound result;
    const int count = static_cast<int>(people.size());
    // Bots fill the places that the people leave, so there must not be more people than
    // field.Runners.
    BotRound round(assets, course, field.Runners - count, count, seed, field.Passing);
    std::vector<SlowHands> hands;
    // Friends stop at other moments.
    for (int i = 0; i < count; ++i)
        hands.emplace_back(seed + count - 1 - i, people[static_cast<std::size_t>(i)]);
    Watch watch(people, places, result);
    const auto& globals = round.Frame().Global();
    while (globals.State != EGameplayState::InProgress) round.Tick();
    while (globals.State == EGameplayState::InProgress) {
        // The frame is seen before the inputs change it, so the tick count of Watch equals the
        // number of frames in progress.
        watch.See(round.Frame());
        for (int i = 0; i < count; ++i)
            round.SetInput(i, hands[static_cast<std::size_t>(i)].Play(round.Frame(), i));
        round.Tick();
    }
    watch.Finish();
    result.WasTimeUp = result.Seconds >= static_cast<float>(course.MaxTime) - 0.1f;
    for (const auto [entity, role] : round.Frame().Walk<Role>()) {
        // The results are kept by kind of person, so several people of one kind share an entry and
        // the last one visited decides it.
        if (!round.Frame().Has<Bot>(entity))
            result.Passed[people[static_cast<std::size_t>(role->PlayerRef)]] =
                globals.IsPassCurGround(round.Frame(), role->UUID);
    }
    result.HasFirstTeamWon = FightRules::GetWinTeamIndex(round.Frame(), round.Frame().fight()) == 1;
    return result;
}

}  // namespace

PlayedRound PlayRound(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                      const Places& places, const Field& field, int seed) {
    const auto play = [&](const std::vector<Person>& people) {
        return PlayWith(people, assets, course, places, field, seed);
    };
    // Each second seed is that of the other side.
    if (course.Type == LevelType::Oppose) return play(std::vector(seed / 2 % 2 == 0 ? 1 : 2, Middling));
    const bool isEliminate = course.Type == LevelType::Eliminate;
    std::vector<Person> together = {Player}, others;  // the others play rounds of their own
    if (field.IsFinal())
        others = {Middling, Newcomer};
    else
        together.push_back(Newcomer);
    if (isEliminate && !field.IsFinal()) together.push_back(Idler);
    if (isEliminate) others.insert(others.end(), {Straddler, Hopper});
    PlayedRound round = play(together);
    // Each of the others costs a full round with the same seed, of which just their own pass is
    // kept. An eliminating final thus takes five rounds, one for the player and four more.
    for (const Person other : others) round.Passed[other] = play({other}).Passed[other];
    return round;
}

bool IsWonBlindly(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                  const Places& places, const Field& field, int seed) {
    // Blind is not a newcomer, so arriving first sets the flag.
    return PlayWith({Blind}, assets, course, places, field, seed).HasPlayerWon;
}

PlayedRound PlayAmongJumpers(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                             const Places& places, const Field& field, int seed) {
    // The division rounds down: of 30 runners 7 are jumpers and 23 are bots.
    const std::vector jumpers(static_cast<std::size_t>(field.Runners / 4), Jumper);
    return PlayWith(jumpers, assets, course, places, field, seed);
}

float PlayAmongMasters(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                       const Field& field) {
    constexpr float endless = 999;
    std::vector<CoursePlayer> masters(static_cast<std::size_t>(field.Runners));
    // No bots take part here; every runner is a player with a CoursePlayer of its own, and the
    // seed is fixed.
    BotRound round(assets, course, 0, field.Runners, 1, field.Passing);
    const auto& globals = round.Frame().Global();
    while (globals.State != EGameplayState::InProgress) round.Tick();
    // Time is counted from the moment the round is in progress. A result below 999 means that the
    // round ended by itself before the limit.
    const Fixed start = globals.gameTime;
    while (globals.State == EGameplayState::InProgress && globals.gameTime - start < endless) {
        for (int i = 0; i < field.Runners; ++i)
            round.SetInput(i, masters[static_cast<std::size_t>(i)].Play(round.Frame(), i));
        round.Tick();
    }
    return (globals.gameTime - start).ToFloat();
}

}  // namespace Tools::Course
