#pragma once

#include <array>
#include <initializer_list>

#include "app/core/Singleton.h"
#include "base/events/Event.h"

namespace Quen {

// Where the player is on his way through a battle.
enum class BattlePhase {
    Home,         // in the lobby and its windows
    Entering,     // on his way to the others, some of whom may still be missing
    CutOff,       // has lost them, and looks for the way back
    Returning,    // with them again, and his course loads
    Loading,      // the next round is announced, and its course loads
    Flight,       // the camera flies over it
    BestDressed,  // everybody looks at one of them
    CountDown,
    Race,
    Passed,
    Out,
    Watching,  // those who still run
    RoundOver,
    Stands,  // from which those who are out fall
};
// For the log.
const char* NameOf(BattlePhase phase);

// Several of them.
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
    Played,     // to its end
    Left,       // he goes
    Refused,    // he cannot play with the others
    CutOff,     // he has lost them, and comes back
    Missed,     // he has not found them, at first or again
    Called,     // into a match, from wherever he was
    Restarted,  // he plays alone, from now on or once more
    LoggedOut,
};

// The one thing that knows where the player is, in which round, and whether he plays alone. MatchManager and
// GameManager lead him through it; all others ask it or hear of it, and keep nothing of their own:
//
//     const BattleWay& way = BattleWay::Instance();
//     if (way.IsIn({BattlePhase::Race, BattlePhase::Watching})) ShowRound(way.Round());
class BattleWay : public Singleton<BattleWay> {
public:
    struct Arrows {
        BattlePhase From;
        BattlePhases To;
    };
    // What follows what, in a round from its announcement to the next one. Whoever is late, because his
    // course has loaded so long or he was cut off, leaves out what is over. Besides, all lead Home, and those
    // with others to CutOff.
    static constexpr std::array<Arrows, 14> Ways() {
        using enum BattlePhase;
        return {{
            {Home, {Entering, Loading}},
            {Entering, {Loading}},
            {Loading, {Flight, BestDressed, CountDown, Race, Watching, RoundOver}},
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
    // In real time, since it began.
    double Seconds() const;
    // From 0.
    int Round() const noexcept { return round_; }
    bool IsAlone() const noexcept { return isAlone_; }

    // False where no arrow leads, with a line in the log, and then nothing changes.
    bool To(BattlePhase next);
    // Where he came from, and where he is now.
    Varnis::Event<BattlePhase, BattlePhase> Changed;

    // ---- By MatchManager and GameManager. At home, both are over.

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
