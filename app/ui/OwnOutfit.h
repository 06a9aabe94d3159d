#pragma once

#include <optional>

#include "app/core/ClientFollower.h"
#include "app/core/figures/Dressing.h"
#include "app/ui/Stay.h"

namespace Quen {

// What the player wears. Whoever lets him change it puts it on here, where all windows see it, and sends it
// when he is done:
//
//     Dressing worn = OwnOutfit::Instance().Get();
//     worn.PutOn(103002);
//     OwnOutfit::Instance().PutOn(worn);
//     OwnOutfit::Instance().Send();
//
// Nobody needs to stay for the answer. After a refusal, which the player is told, he wears what is stored.
// What no server has answered is sent again once the connection is back.
class OwnOutfit : public Singleton<OwnOutfit>, public Varnis::ListenerOwner {
public:
    // As stored, unless he has put on something since. There has to be a role.
    Dressing Get() const;
    void PutOn(const Dressing& outfit);
    // If there is anything new.
    void Send();

    // Get gives something else now.
    Varnis::Event<> Changed;

private:
    void Init() override;
    Varnis::Task<> Ask();
    void Forget();

    std::optional<Dressing> worn_;  // until it is stored
    std::optional<Dressing> sent_;  // the last one, until its answer
    Stay asking_;
    ClientFollower client_;
};

}  // namespace Quen
