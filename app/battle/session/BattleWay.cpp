#include "app/battle/session/BattleWay.h"

#include <algorithm>
#include <string>

#include "app/core/Log.h"
#include "platform/engine/Application.h"

namespace Quen {

namespace {

constexpr std::array kNames = {"home",   "entering", "cut off",      "returning",  "loading",
                               "chosen", "flight",   "best dressed", "countdown",  "race",
                               "passed", "out",      "watching",     "round over", "stands"};

// Only the next round begins with a phase that is less.
static_assert(std::ranges::all_of(BattleWay::Ways(), [](const BattleWay::Arrows& way) {
    for (int phase = 0; phase <= static_cast<int>(way.From); ++phase)
        if (way.To.Has(BattlePhase(phase)) && BattlePhase(phase) != BattlePhase::Loading) return false;
    return true;
}));

double Now() {
    return Engine::Application::Current().Loop().RealSeconds();
}

}  // namespace

const char* NameOf(BattlePhase phase) {
    return kNames.at(static_cast<std::size_t>(phase));
}

double BattleWay::Seconds() const {
    return Now() - began_;
}

bool BattleWay::Leads(BattlePhase next) const {
    if (next == BattlePhase::Home) return phase_ != next;
    if (next == BattlePhase::CutOff) return !isAlone_ && phase_ != BattlePhase::Home && phase_ != next;
    constexpr auto ways = Ways();
    return std::ranges::find(ways, phase_, &Arrows::From)->To.Has(next);
}

bool BattleWay::To(BattlePhase next) {
    if (!Leads(next)) {
        Log().Error(std::string("nothing leads from \"") + NameOf(phase_) + "\" to \"" + NameOf(next) + "\"");
        return false;
    }
    Log().Info(std::string("battle: ") + NameOf(next));
    const BattlePhase from = std::exchange(phase_, next);
    began_ = Now();
    if (next == BattlePhase::Home) {
        round_ = 0;
        isAlone_ = false;
    }
    Changed(from, next);
    return true;
}

}  // namespace Quen
