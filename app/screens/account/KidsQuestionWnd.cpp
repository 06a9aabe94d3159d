#include "app/core/KidsQuestionManager.h"
#include "app/ui/UIBaseWnd.h"
#include "framework/core/util/Format.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;

namespace {

// A small sum with three answers, for things that only parents may do. KidsQuestionManager gets the chosen
// answer, or -1 when the player closes the window.
class KidsQuestionWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        for (std::size_t i = 0; i < kAnswers.size(); ++i)
            OnTap(kAnswers[i], [this, i] { Answer(static_cast<int>(i)); });
    }
    Task<> Refresh() override {
        const KidsQuestionData& question = KidsQuestionManager::Instance().CreatQuestionData();
        Part("txt_question")->SetText(Varnis::Format("{0}+{1}=?", question.q1, question.q2));
        const std::array answers = {question.a1, question.a2, question.a3};
        for (std::size_t i = 0; i < kAnswers.size(); ++i)
            Part(kAnswers[i])->SetText(std::to_string(answers[i]));
        co_return;
    }
    void OnCloseButton() override { Answer(-1); }

private:
    static constexpr std::array kAnswers = {"btn_huang", "btn_zi", "btn_lv"};

    void Answer(int index) {
        KidsQuestionManager::Instance().SelectAnswer(index);
        Close();
    }
};

}  // namespace

Ref<UIBaseWnd> MakeKidsQuestionWnd() {
    return Varnis::MakeRef<KidsQuestionWnd>();
}

}  // namespace Quen
