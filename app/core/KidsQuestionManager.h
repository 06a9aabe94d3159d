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

    // Does nothing for an index outside 0 to 2.
    void SetAnswer(int index, std::int32_t value);
    std::array<std::int32_t, 5> GetArray() const { return {q1, q2, a1, a2, a3}; }
};

// Asks for small sums, which young children cannot do, before something that only parents may do.
class KidsQuestionManager : public Singleton<KidsQuestionManager> {
public:
    using AnswerCallback = std::function<void(KidsAnswerState)>;

    // Calls `callback` with Right at once. No question is asked so far.
    static void CheckKids(const AnswerCallback& callback);

    const KidsQuestionData& CreatQuestionData();
    const KidsQuestionData& GetQuestionData() const noexcept { return questionData_; }
    // -1 when the player chooses no answer.
    void SelectAnswer(int index) const;

    // Kept on this device.
    static std::int32_t KidState();
    static void SetKidState(std::int32_t state);

    // Called with the result of each selected answer.
    AnswerCallback answerCallback;

private:
    KidsQuestionData questionData_;
    Varnis::Random random_;
};

}  // namespace Quen
