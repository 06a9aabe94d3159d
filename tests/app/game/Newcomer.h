#pragma once

#include <utility>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/core/GameGlobal.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

// Notes which lessons the tutorial of a new player has given, and whether it is over.
class Newcomer : public Varnis::ListenerOwner {
public:
    Newcomer() {
        using Kavra::Client::EventConstants;
        events_.Register<&Newcomer::OnLesson>(EventConstants::OnFightGuideAdd, this);
        events_.Register<&Newcomer::OnComplete>(EventConstants::OnFightGuideComplete, this);
    }

    // The lessons for running, looking around, jumping and diving, and three about courses.
    static std::vector<int> All() { return {2, 3, 4, 5, 6, 7, 8}; }

    std::vector<int> Lessons;
    bool IsThrough = false;

    // Whether a lesson has begun, or the tutorial has ended, since the last call.
    bool HasGoneOn() {
        const std::size_t now = Lessons.size() + (IsThrough ? 1 : 0);
        return std::exchange(seen_, now) != now;
    }

private:
    void OnLesson() {
        const int lesson = GameGlobal::GameDataModule()->FightGuideId;
        if (lesson != 0 && (Lessons.empty() || Lessons.back() != lesson)) Lessons.push_back(lesson);
    }
    void OnComplete() { IsThrough = true; }

    std::size_t seen_ = 0;
    ClientFollower events_;
};

}  // namespace Quen
