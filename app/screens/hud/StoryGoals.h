#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/core/figures/GraphEffect.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// The conditions that earn stars on a level of the story, and which of them are met.
class StoryGoals : public Varnis::ListenerOwner {
public:
    explicit StoryGoals(const Kui::Ref<Kui::List>& storyCondList);

    // Shows the conditions of the current level.
    void Show();

private:
    using Ids = std::vector<std::int32_t>;

    void OnStoryGameCondCompleted();
    void OnStoryGameOver();
    void ShowCondition(std::int32_t condId, Kui::Component& row);
    static void ComeIn(int index, const Kui::Ref<Kui::Component>& row);
    static Ids LevelConditions();

    Rows<std::int32_t> conditions_;
    std::map<std::uint64_t, GraphEffect> stars_;  // by the number of the row's node
    Ids storyCompleteCondId_;
    Ids changeCompleteConId_;
    bool isFirstUpdateStoryCond_ = true;
    ClientFollower client_;
};

}  // namespace Quen
