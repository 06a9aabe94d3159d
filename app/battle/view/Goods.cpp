/*
 * Turns the state and events of the simulation into what is seen of goods, goals and destroyed
 * things. Goods compare their state with the one last shown at each update; the others wait for
 * events and pick out those for their own entity or team.
 */
#include "app/battle/view/Goods.h"

#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/SceneText.h"
#include "platform/lockstep/entities/BuiltInComponents.h"

namespace Fight {

using namespace Simulation;

// ---- Goods

void EntityComponentItemGoods::OnCreated() {
    // This agrees with isShown_, which begins as false, so goods that are active from the start
    // appear at their first update.
    SetShown(Object(), false);
}

void EntityComponentItemGoods::OnUpdate() {
    const ItemGoods* const goods = Find<ItemGoods>();
    if (!goods || goods->active == isShown_) return;
    isShown_ = goods->active;
    // Goods move to the place of their entity before they are seen. When they go, the effect plays
    // where they were shown.
    if (isShown_)
        Object().Transform().SetPosition(ToVector(Find<Lockstep::Transform3D>()->Position));
    else
        PlayEffect(Show().Effect, Object().Transform().Position());
    SetShown(Object(), isShown_);
}

// ---- What goes

void OnItemDestroy::OnCreated() {
    Listen<&OnItemDestroy::OnDestroy, EventItemDestroyEvent>(*this);
}

void OnItemDestroy::OnDestroy(EventItemDestroyEvent& event) {
    if (IsMe(event.entity)) PlayEffect(Show().Gone, Object().Transform().Position());
}

// ---- Goals

void TeamScoreLister::OnCreated() {
    // Goals count from 1, teams from 0: goal 2 shows teams[1]. Without a GoalArea, teamId_ stays
    // -1 and the score is 0.
    if (const GoalArea* const goal = Find<GoalArea>()) teamId_ = goal->id - 1;
    SetScore(ScoreNow());
    Listen<&TeamScoreLister::OnTeamScoreChange, EventTeamScoreChange>(*this);
}

// A player who returns to the match has not heard of all goals.
int TeamScoreLister::ScoreNow() const {
    const Frame* const frame = FightBase::PredictedFrame();
    const auto* const fight = frame ? frame->TryGetSingleton<Simulation::Fight>() : nullptr;
    if (!fight) return 0;
    const auto teams = frame->Heap().TryResolve(fight->teamScores);
    // The list may be missing or too short: with two teams, goal 3 has teamId_ 2 and shows 0.
    return teams && teamId_ >= 0 && teamId_ < teams.Count() ? teams[teamId_].score : 0;
}

void TeamScoreLister::SetScore(int score) {
    if (const auto text = Object().FindComponent<Engine::SceneText>()) text->SetText(std::to_string(score));
}

void TeamScoreLister::OnTeamScoreChange(EventTeamScoreChange& event) {
    if (event.TeamId != teamId_ || !IsOn()) return;
    SetScore(event.Score);
    PlayEffect(Show().Effect, Object().Transform().Position());
    // In seconds; another goal in this time starts them again.
    dark_ = 2;
    if (Engine::GameObject* const light = Object().Transform().Find("Light")) light->SetActive(false);
}

void TeamScoreLister::OnUpdate() {
    if (dark_ <= 0) return;
    dark_ -= static_cast<float>(Object().Home().Loop().FrameSeconds());
    Engine::GameObject* const light = Object().Transform().Find("Light");
    // This happens once, in the frame in which the time runs out.
    if (dark_ <= 0 && light) light->SetActive(true);
}

}  // namespace Fight
