#pragma once

#include "app/screens/story/StoryMap.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// A place of the story: what it is about, its conditions, and their rewards.
class PlacePage : public IPage {
public:
    void Open(StoryPlace place);
    const StoryPlace& Place() const noexcept { return place_; }

    Varnis::Event<> Started;
    Varnis::Event<> AskedForScene;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowGoal(std::int32_t condId, Kui::Component& row) const;

    StoryPlace place_;
    Rows<std::int32_t> goals_;
};

}  // namespace Quen
