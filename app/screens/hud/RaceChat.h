#pragma once

#include "app/ui/content/Rows.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Phrases and pictures that the player can send during a race. A tap sends one; the bubble appears when the
// server has told everybody.
class RaceChat {
public:
    explicit RaceChat(const Kui::Ref<Kui::Component>& chatContent);

    // Shows the current choice of phrases, which the player can change in the settings.
    void Refresh();

private:
    using Emo = Kavra::Data::GameDataManager::RaceChatEmo;

    static void ChatMsgSend(std::int32_t type, std::int32_t index);
    static void SendOnClick(const Kui::Component& row, std::int32_t id);

    Rows<std::int32_t> phrases_;
    Rows<Emo> pictures_;
};

}  // namespace Quen
