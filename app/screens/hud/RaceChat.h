#pragma once

#include "app/ui/content/Rows.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// What one can call to the others in a race: the player's phrases, and pictures. A tap sends one; the bubble
// comes when the server has told everybody.
class RaceChat {
public:
    explicit RaceChat(const Kui::Ref<Kui::Component>& chatContent);

    // The player may have chosen others meanwhile.
    void Refresh();

private:
    using Emo = Kavra::Data::GameDataManager::RaceChatEmo;

    static void ChatMsgSend(std::int32_t type, std::int32_t index);
    static void SendOnClick(const Kui::Component& row, std::int32_t id);

    Rows<std::int32_t> phrases_;
    Rows<Emo> pictures_;
};

}  // namespace Quen
