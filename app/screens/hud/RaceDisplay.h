#pragma once

#include <vector>

#include "app/screens/hud/HUDType.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

class BaseHUDComp;
class GameCountDown;
class GameDressUp;
class GamePlayerName;
class GameRoundOver;
class GameStart;
class GameSuccess;
class GameWatch;
class GameWeedOut;
class Gameoperate;

// The parts of the hub that show during a race, and which of them belong to each state.
class RaceDisplay {
public:
    // Adds all parts above the children of `view`.
    void AddTo(const Kui::Ref<Kui::Component>& view);
    // Shows the parts of the state, and hides all others. The lobby has none.
    void Show(HUDType state);
    // Call it in each frame, in every state.
    void Update(float seconds);

private:
    template <class T>
    void Add(Varnis::Ref<T>& part, const Kui::Ref<Kui::Component>& view);
    void ShowNames();

    // In the order in which they are drawn: later ones lie above.
    Varnis::Ref<GamePlayerName> names_;
    Varnis::Ref<Gameoperate> controls_;
    Varnis::Ref<GameStart> start_;
    Varnis::Ref<GameCountDown> countDown_;
    Varnis::Ref<GameWeedOut> weedOut_;
    Varnis::Ref<GameRoundOver> roundOver_;
    Varnis::Ref<GameSuccess> success_;
    Varnis::Ref<GameDressUp> dressUp_;
    Varnis::Ref<GameWatch> watch_;
    std::vector<Varnis::Ref<BaseHUDComp>> parts_;  // all of the above
};

}  // namespace Quen
