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

// The parts of the hub that show during a race, and which of them belong to each moment of it.
class RaceDisplay {
public:
    // Above all that is in `view`.
    void AddTo(const Kui::Ref<Kui::Component>& view);
    // What belongs to the state, and nothing else. The lobby has none of it.
    void Show(HUDType state);
    // In each frame, whatever shows.
    void Update(float seconds);

private:
    template <class T>
    void Add(Varnis::Ref<T>& part, const Kui::Ref<Kui::Component>& view);
    void ShowNames();

    // Later ones lie above earlier ones.
    Varnis::Ref<GamePlayerName> names_;
    Varnis::Ref<Gameoperate> controls_;
    Varnis::Ref<GameStart> start_;
    Varnis::Ref<GameCountDown> countDown_;
    Varnis::Ref<GameWeedOut> weedOut_;
    Varnis::Ref<GameRoundOver> roundOver_;
    Varnis::Ref<GameSuccess> success_;
    Varnis::Ref<GameDressUp> dressUp_;
    Varnis::Ref<GameWatch> watch_;
    std::vector<Varnis::Ref<BaseHUDComp>> parts_;  // all of them
};

}  // namespace Quen
