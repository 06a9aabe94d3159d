#pragma once

#include <optional>

#include "app/core/ClientFollower.h"
#include "app/core/figures/Dressing.h"
#include "framework/core/threading/Stay.h"

namespace Quen {

// What the player wears. Windows that change the outfit put it on here, where all others see it, and send it
// when the player is done:
//
//     Dressing worn = OwnOutfit::Instance().Get();
//     worn.PutOn(103002);
//     OwnOutfit::Instance().PutOn(worn);
//     OwnOutfit::Instance().Send();
//
// Callers need not wait for the server's answer. If the server refuses, the player is told, and the outfit is
// again the stored one. If no answer comes, the outfit is sent again after a reconnect.
class OwnOutfit : public Singleton<OwnOutfit>, public Varnis::ListenerOwner {
public:
    // The outfit put on last, or the stored one if nothing is waiting to be stored. There must be a role.
    Dressing Get() const;
    void PutOn(const Dressing& outfit);
    // Does nothing if the outfit is stored already, or on its way.
    void Send();
    // Sends the outfit as well, and ends when the server has answered, or cannot be reached.
    Varnis::Task<> Store();

    // Get returns another outfit from now on.
    Varnis::Event<> Changed;

private:
    void Init() override;
    Varnis::Task<> Ask();
    void Forget();

    std::optional<Dressing> worn_;  // until it is stored
    std::optional<Dressing> sent_;  // what was sent last; empty once the server has answered
    Varnis::Stay asking_;
    ClientFollower client_;
};
extern template OwnOutfit& Singleton<OwnOutfit>::Make();

}  // namespace Quen
