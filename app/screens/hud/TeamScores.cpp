#include "app/screens/hud/TeamScores.h"

#include <algorithm>
#include <string>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "client/modules/RaceModule.h"

namespace Quen {

using Fight::FightBase;

std::optional<std::array<int, 2>> TeamScores() {
    using PlayMode = Kavra::Client::Modules::RaceModule::GamePlayMode;
    const Fight::FightController* const controller = FightBase::FightCtrl();
    if (GameGlobal::RaceModule()->GameMode != PlayMode::Oppose || !controller) return {};
    std::array<int, 2> scores{};
    const auto teams = controller->Standings.GetTeamScores();
    for (std::size_t i = 0; i < std::min(scores.size(), teams.size()); ++i) scores.at(i) = teams[i].score;
    return scores;
}

void ShowFinalScore(const Kui::Component& message) {
    const auto view = message.Child<Kui::Component>("score");
    const auto scores = TeamScores();
    view->SetVisible(scores.has_value());
    if (!scores) return;
    view->Child("blueScoreTxt")->SetText(std::to_string((*scores)[0]));
    view->Child("redScoreTxt")->SetText(std::to_string((*scores)[1]));
    const int own = FightBase::FightCtrl()->Standings.GetTeamIndex(OwnDigitId());
    view->Controller("own")->Select(std::max(own, 0));
}

}  // namespace Quen
