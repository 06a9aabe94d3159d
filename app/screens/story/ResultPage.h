#pragma once

#include "app/ui/IPage.h"
#include "app/ui/StoryModeArgs.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// How a game of the story has ended: which stars count, what it brings, and whether to run again.
class ResultPage : public IPage {
public:
    using Result = Varnis::Ref<StoryModeArgs>;

    void Open(Result result);

    Varnis::Event<std::int32_t> WantedAgain;  // the place
    Varnis::Event<> Left;                     // to the map
    // The rewards are there, or nobody answers.
    Varnis::Event<> Paid;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowGoal(std::int32_t condId, Kui::Component& row);
    Varnis::Task<> ComeIn(int index, Kui::Ref<Kui::Component> row, bool isMet);

    Result result_;
    Rows<std::int32_t> goals_;
};

}  // namespace Quen
