#pragma once

#include "app/ui/IPage.h"
#include "app/ui/StoryModeArgs.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// The result of a game in the story: the conditions that were met, and buttons to play again or to go back.
class ResultPage : public IPage {
public:
    using Result = Varnis::Ref<StoryModeArgs>;

    void Open(Result result);

    Varnis::Event<std::int32_t> WantedAgain;  // id of the place
    Varnis::Event<> Left;                     // back to the map
    // The rewards have arrived, or the server gives no answer.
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
