#pragma once

#include <cstdint>
#include <vector>

#include "app/ui/IPage.h"
#include "app/ui/content/RankedPlayers.h"
#include "app/ui/content/Rows.h"
#include "framework/uikit/motion/Tweens.h"

namespace Quen {

// The best times of a course, those of everybody or of the friends. It slides in from the left.
class TimeBoardPage : public IPage {
public:
    // Their times in milliseconds, as far as they are known here, the best one first.
    static std::vector<RankedPlayer> RunsOn(std::int32_t course, bool ofFriends);
    // Name, time and portrait, in the parts that a row has for them.
    static void ShowWho(const RankedPlayer& run, Kui::Component& view);

    void Open(std::int32_t course);
    // Of this course from now on, or what has become known of it.
    void ShowCourse(std::int32_t course);

    // Somebody wants to beat one of them.
    Varnis::Event<> Challenged;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    void ShowRuns();
    void ShowRun(const RankedPlayer& run, Kui::Component& row);
    // To its place, or out of sight.
    void Slide(bool isIn);

    Rows<RankedPlayer> runs_;
    Kui::Ref<Kui::Tween> slide_;
    std::int32_t course_ = 0;
};

}  // namespace Quen
