#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "app/core/Singleton.h"
#include "framework/core/util/Random.h"

namespace Quen {

enum class KidsAnswerState : std::int32_t { None, Wait, Right, Wrong };

// What is q1 + q2? One of the three answers is right.
struct KidsQuestionData {
    static constexpr int answerCount = 3;

    std::int32_t q1 = 0;
    std::int32_t q2 = 0;
    std::int32_t a1 = 0;
    std::int32_t a2 = 0;
    std::int32_t a3 = 0;
    std::int32_t answerIndex = 0;

    // Other indexes change nothing.
    void SetAnswer(int index, std::int32_t value);
    std::array<std::int32_t, 5> GetArray() const { return {q1, q2, a1, a2, a3}; }
};

// Small sums that children cannot do yet, for what only their parents may do.
class KidsQuestionManager : public Singleton<KidsQuestionManager> {
public:
    using AnswerCallback = std::function<void(KidsAnswerState)>;

    // So far, everybody passes.
    static void CheckKids(const AnswerCallback& callback);

    const KidsQuestionData& CreatQuestionData();
    const KidsQuestionData& GetQuestionData() const noexcept { return questionData_; }
    // -1 for none of them.
    void SelectAnswer(int index) const;

    // Kept on this device.
    static std::int32_t KidState();
    static void SetKidState(std::int32_t state);

    // Hears of each selected answer.
    AnswerCallback answerCallback;

private:
    KidsQuestionData questionData_;
    Varnis::Random random_;
};

}  // namespace Quen
