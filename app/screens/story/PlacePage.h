#pragma once

#include "app/screens/story/StoryMap.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// What a place is about, what it asks for and what that brings.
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
