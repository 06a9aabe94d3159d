#include "app/core/KidsQuestionManager.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

class KidsQuestionTest : public Evening {};

TEST_F(KidsQuestionTest, TellsWhatIsChosen) {
    KidsQuestionManager& manager = KidsQuestionManager::Instance();
    std::vector<KidsAnswerState> states;
    manager.answerCallback = [&](KidsAnswerState state) { states.push_back(state); };
    const std::array answers = {"btn_huang", "btn_zi", "btn_lv"};
    for (int way = 0; way < 3; ++way) {  // the right answer, a wrong one, none
        UIManager::Instance().OpenUI(UITag::KidsQuestion);
        Until([&] { return CanTap("btn_close"); });
        const KidsQuestionData& question = manager.GetQuestionData();
        const auto right = static_cast<std::size_t>(question.answerIndex);
        EXPECT_EQ(player->Find("txt_question")->Text(),
                  std::to_string(question.q1) + "+" + std::to_string(question.q2) + "=?");
        EXPECT_EQ(player->Find(answers[right])->Text(), std::to_string(question.q1 + question.q2));
        Tap(way == 0 ? answers[right] : way == 1 ? answers[(right + 1) % answers.size()] : "btn_close");
        EXPECT_FALSE(CanTap("btn_close"));
    }
    EXPECT_EQ(states, (std::vector{KidsAnswerState::Right, KidsAnswerState::Wrong, KidsAnswerState::None}));
}

}  // namespace
}  // namespace Quen
