#include "app/game/BrokenPlayers.h"

#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "framework/uikit/text/Markup.h"

namespace Quen {

namespace {

Varnis::Task<> TellAtLogin(std::string file) {
    while (UIManager::Instance().GetUI(UITag::Login) == nullptr) co_await Utilities::Delay(0.1F);
    FloatingTipsManager::Instance().ShowTipDialog("提示", Lang("players_broken", Kui::AsWritten(file)),
                                                  nullptr, nullptr, true);
}

}  // namespace

void TellOfBrokenPlayers(HomeServer& home) {
    std::string file;
    home.Server().WithPlayers(
        [&](const Gate::Server::Players& players) { file = players.BrokenFile().string(); });
    if (!file.empty()) static_cast<void>(TellAtLogin(std::move(file)));
}

}  // namespace Quen
