#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "app/core/ClientFollower.h"
#include "client/data/GameDataManager.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// The tutorial over the controls of a race: arrows and tips, the controls that one does not know yet, and
// somebody who talks.
class BattleGuide : public Varnis::ListenerOwner, public std::enable_shared_from_this<BattleGuide> {
public:
    // What has the controls.
    explicit BattleGuide(Kui::Ref<Kui::Component> view);

    // Lines of the sheet GuideOpera, one after another. Behind the last one the tutorial goes on.
    void OpenGuideOpera(std::vector<std::int32_t> ids);

private:
    void OnFightGuideHandle();
    void DeleteGuideHandle();
    void OnExitBattle();
    void AddArt(std::int32_t guide, std::int32_t art);
    void SetPage(const char* controller, std::int32_t shows) const;
    void ShowOpera();
    // Heard or skipped.
    void FinishOpera();
    void EndOpera();

    const Kui::Ref<Kui::Component> view_;
    const Kui::Ref<Kui::Component> gameGuide_;
    std::map<std::int32_t, std::vector<Kui::Ref<Kui::Component>>> guideComp_;  // by the id of the guide
    std::vector<std::int32_t> operaId_;
    std::size_t currentIndex_ = 0;
    ClientFollower client_;
};

}  // namespace Quen
