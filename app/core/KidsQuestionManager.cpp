#include "app/core/KidsQuestionManager.h"

namespace Quen {
namespace {

constexpr std::string_view kidStateSaveStr = "kidStateStr";

Engine::Preferences& Preferences() {
    return Engine::Application::Current().Preferences();
}

}  // namespace

void KidsQuestionData::SetAnswer(int index, std::int32_t value) {
    const std::array answers = {&a1, &a2, &a3};
    if (index >= 0 && index < answerCount) *answers[static_cast<std::size_t>(index)] = value;
}

void KidsQuestionManager::CheckKids(const AnswerCallback& callback) {
    if (callback) callback(KidsAnswerState::Right);
}

const KidsQuestionData& KidsQuestionManager::CreatQuestionData() {
    KidsQuestionData question{.q1 = random_.Next(1, 11), .q2 = random_.Next(1, 11)};
    question.answerIndex = random_.Next(KidsQuestionData::answerCount);
    for (int i = 0; i < KidsQuestionData::answerCount; ++i) {
        // At least 1 for wrong answers, so that none is right by chance.
        const std::int32_t error = i == question.answerIndex ? 0 : random_.Next(1, 5);
        question.SetAnswer(i, question.q1 + question.q2 + error);
    }
    return questionData_ = question;
}

void KidsQuestionManager::SelectAnswer(int index) const {
    if (!answerCallback) return;
    answerCallback(index == -1                          ? KidsAnswerState::None
                   : index == questionData_.answerIndex ? KidsAnswerState::Right
                                                        : KidsAnswerState::Wrong);
}

std::int32_t KidsQuestionManager::KidState() {
    return Preferences().GetNumber(kidStateSaveStr);
}

void KidsQuestionManager::SetKidState(std::int32_t state) {
    Preferences().SetNumber(kidStateSaveStr, state);
}

}  // namespace Quen
