#pragma once

#include "app/battle/view/ObstacleView.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// Something to collect. It is seen until somebody takes it.
class EntityComponentItemGoods final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;
    static constexpr bool HidesItself = true;

private:
    void OnCreated() override;
    void OnUpdate() override;

    bool isShown_ = false;
};

// A ball that is heard when something hits it. `LastTouch` is the field of its component with the time of the
// last touch.
template <class TBall, auto LastTouch>
class KickedBall final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override {
        const TBall* const ball = Find<TBall>();
        if (!ball || ball->*LastTouch == lastTouch_) return;
        // A quarter of a second: somebody who pushes the ball touches it all the time.
        constexpr Lockstep::Fixed pause = Lockstep::Fixed::FromRaw(16384);
        if (ball->*LastTouch - std::exchange(lastTouch_, ball->*LastTouch) > pause)
            PlayEffect(Show().Touched, Object().Transform().Position());
    }

    Lockstep::Fixed lastTouch_;
};

// Plays an effect when the rules destroy the entity.
class OnItemDestroy final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnCreated() override;
    void OnDestroy(Simulation::EventItemDestroyEvent& event);
};

// A goal with the score of its team, and a light that goes out for a while when it has scored.
class TeamScoreLister final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnCreated() override;
    void OnUpdate() override;
    void OnTeamScoreChange(Simulation::EventTeamScoreChange& event);
    int ScoreNow() const;
    void SetScore(int score);

    int teamId_ = -1;
    float dark_ = 0;  // seconds until the light is on again
};

}  // namespace Fight
