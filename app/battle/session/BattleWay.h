#pragma once

#include <array>
#include <initializer_list>

#include "app/core/Singleton.h"
#include "base/events/Event.h"

namespace Quen {

// Where the player is on his way through a battle. What is further on the way is greater: `phase > Chosen` is
// all of a round that follows Chosen.
enum class BattlePhase {
    Home,         // in the lobby and its windows
    Entering,     // in the room of a match, or on the way into it
    CutOff,       // the connection to the match is lost, and the client tries to return
    Returning,    // connected again, and the course loads
    Loading,      // the next round is announced, and its course loads
    Chosen,       // its course is shown by name, until a curtain hides all
    Flight,       // the camera flies over the course
    BestDressed,  // all players look at the best dressed one
    CountDown,
    Race,
    Passed,
    Out,
    Watching,  // the player watches those who still run
    RoundOver,
    Stands,  // players who are out fall from their stands
};
// For the log.
const char* NameOf(BattlePhase phase);

// A set of phases.
class BattlePhases {
public:
    constexpr BattlePhases(std::initializer_list<BattlePhase> phases) {
        for (const BattlePhase phase : phases) bits_ |= 1U << static_cast<unsigned>(phase);
    }
    constexpr bool Has(BattlePhase phase) const { return (bits_ >> static_cast<unsigned>(phase) & 1U) != 0; }

private:
    unsigned bits_ = 0;
};

// Why a battle is over for the player.
enum class BattleEnd {
    Played,     // it has come to its end
    Left,       // the player leaves
    Refused,    // this client cannot take part, as with another version or a missing course
    CutOff,     // the connection is lost, and the client tries to return
    Missed,     // the room was not found, or the client did not return in time
    Called,     // the game server calls the player into a match
    Restarted,  // a game that is played alone begins, or begins again
    LoggedOut,
};

// The only class that knows in which phase and round the player is, and whether he plays alone. MatchManager
// and GameManager change it. All others ask it or listen to it, and keep no copy:
//
//     const BattleWay& way = BattleWay::Instance();
//     if (way.IsIn({BattlePhase::Race, BattlePhase::Watching})) ShowRound(way.Round());
class BattleWay : public Singleton<BattleWay> {
public:
    struct Arrows {
        BattlePhase From;
        BattlePhases To;
    };
    // Which phases can follow a phase. A client that is late, because its course loaded slowly or the
    // connection was lost, skips phases that are over. In addition, all phases lead to Home, and in matches
    // with others to CutOff.
    static constexpr std::array<Arrows, 15> Ways() {
        using enum BattlePhase;
        return {{
            {Home, {Entering, Loading}},
            {Entering, {Loading}},
            {Loading, {Chosen, Flight, BestDressed, CountDown, Race, Watching, RoundOver}},
            {Chosen, {Flight, BestDressed, CountDown, Race, Watching, RoundOver}},
            {Flight, {BestDressed, CountDown, Race, Watching, RoundOver}},
            {BestDressed, {CountDown, Race, Watching, RoundOver}},
            {CountDown, {Race, Passed, Out, Watching, RoundOver}},
            {Race, {Passed, Out, RoundOver}},
            {Passed, {Watching, RoundOver}},
            {Out, {Watching, RoundOver}},
            {Watching, {RoundOver}},
            {RoundOver, {Stands, Loading}},
            {Stands, {Loading}},

            {CutOff, {Returning}},
            {Returning, {Flight, BestDressed, CountDown, Race, Watching, RoundOver}},
        }};
    }

    BattlePhase Phase() const noexcept { return phase_; }
    bool IsIn(BattlePhases phases) const noexcept { return phases.Has(phase_); }
    // Real seconds since the phase began.
    double Seconds() const;
    // Counted from 0.
    int Round() const noexcept { return round_; }
    bool IsAlone() const noexcept { return isAlone_; }

    // Changes the phase. When `next` cannot follow the present one, nothing changes, the log gets an error,
    // and the result is false.
    bool To(BattlePhase next);
    // Raised after each change, with the former and the new phase.
    Varnis::Event<BattlePhase, BattlePhase> Changed;

    // ---- For MatchManager and GameManager. To(Home) resets both values.

    void SetAlone() noexcept { isAlone_ = true; }
    void SetRound(int round) noexcept { round_ = round; }

private:
    bool Leads(BattlePhase next) const;

    BattlePhase phase_ = BattlePhase::Home;
    int round_ = 0;
    bool isAlone_ = false;
    double began_ = 0;
};

}  // namespace Quen
