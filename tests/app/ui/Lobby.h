#pragma once

#include <initializer_list>
#include <string>

#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/player/Player.h"
#include "tests/app/core/RunningClient.h"
#include "tests/app/ui/Screens.h"

namespace Quen {

// A player in the lobby of a server, with windows made by hand.
class Lobby : public RunningClient {
protected:
    Lobby() { UIManager::Instance(); }

    // The content of a window with these buttons, on the screen.
    Kui::Ref<Kui::Component> ViewWith(std::initializer_list<std::string> buttons) {
        const auto view = Kui::MakeRef<Kui::Component>();
        view->SetSize({1920, 1080});
        float y = 0;
        for (const std::string& name : buttons) {
            const auto button = Kui::MakeRef<Kui::Button>();
            button->SetName(name);
            button->SetSize({200, 80});
            button->SetPosition({400, y += 200});
            view->AddChild(button);
        }
        Kui::Root::Current().AddChild(view);
        return view;
    }

    Kui::Player player() {
        return Kui::Player(Kui::Ref<Kui::Node>(Kui::Root::Current().shared_from_this()).As<Kui::Root>());
    }

private:
    const ScreenPaths paths_;
};

}  // namespace Quen
