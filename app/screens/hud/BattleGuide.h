#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "app/core/ClientFollower.h"
#include "framework/uikit/nodes/Component.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The first steps over the controls of a race: somebody who says what to do next with what the player holds,
// arrows, and the controls that he does not know yet. Nothing of it stops him.
class BattleGuide : public Varnis::ListenerOwner {
public:
    // What has the controls.
    explicit BattleGuide(Kui::Ref<Kui::Component> view);

    // While he waits for "Go".
    void Greet();
    // In each frame, as long as the controls show.
    void Update() const;

    // Lines of the sheet GuideOpera, one after another. The last one stays until there is something to do.
    void OpenGuideOpera(std::vector<std::int32_t> ids);

private:
    void OnFightGuideHandle();
    void DeleteGuideHandle();
    void OnExitBattle();
    void Show(std::int32_t id);
    void AddArt(std::int32_t guide, std::int32_t art);
    void SetPage(const char* controller, std::int32_t shows) const;
    void ShowOpera();
    void EndOpera();

    const Kui::Ref<Kui::Component> view_;
    const Kui::Ref<Kui::Component> gameGuide_;
    std::map<std::int32_t, std::vector<Kui::Ref<Kui::Component>>> guideComp_;  // by the id of the guide
    std::vector<std::int32_t> operaId_;
    std::size_t currentIndex_ = 0;
    Kui::Ref<Kui::Component> line_;  // that is said now
    ClientFollower client_;
};

}  // namespace Quen
