#pragma once

#include <cstdint>
#include <vector>

#include "app/ui/IPage.h"
#include "app/ui/content/RankedPlayers.h"
#include "app/ui/content/Rows.h"
#include "framework/uikit/motion/Tweens.h"

namespace Quen {

// The best times on a course, of all players or of the player's friends. The page slides in from the left.
class TimeBoardPage : public IPage {
public:
    // The known times in milliseconds, best first. The server is not asked.
    static std::vector<RankedPlayer> RunsOn(std::int32_t course, bool ofFriends);
    // Shows name, time and portrait of the player.
    static void ShowWho(const RankedPlayer& run, Kui::Component& view);

    void Open(std::int32_t course);
    // Shows the times of this course if the page is open. Call it again when more times are known.
    void ShowCourse(std::int32_t course);

    // The player wants to beat a time.
    Varnis::Event<> Challenged;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    void ShowRuns();
    void ShowRun(const RankedPlayer& run, Kui::Component& row, int index);
    // Moves the page in, or out of the screen.
    void Slide(bool isIn);

    Rows<RankedPlayer> runs_;
    Kui::Ref<Kui::Tween> slide_;
    std::int32_t course_ = 0;
};

}  // namespace Quen
