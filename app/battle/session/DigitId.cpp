#include "app/battle/session/DigitId.h"

#include "app/core/GameGlobal.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/util/NumberText.h"

namespace Quen {

std::optional<int> ToDigitId(const Varnis::Text& text) {
    int id = 0;
    return Varnis::TryParseNumber(text.View(), id) ? std::optional(id) : std::nullopt;
}

int OwnDigitId() {
    return ToDigitId(GameGlobal::CharacterModule()->GetDigitId()).value_or(0);
}

}  // namespace Quen
