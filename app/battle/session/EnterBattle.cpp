#include "app/battle/session/EnterBattle.h"

namespace Quen {

Varnis::Task<> CreateBattle() {
    co_return;
}

Varnis::Task<> JoinBattle() {
    co_return;
}

}  // namespace Quen
