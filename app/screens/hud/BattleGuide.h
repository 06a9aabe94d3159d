#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "app/core/ClientFollower.h"
#include "framework/uikit/nodes/Component.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The lessons of the first steps, over the controls of a race: somebody explains what to do next with the
// device in the player's hands, arrows point to it, and controls appear when they are explained. The player
// can move all the time.
class BattleGuide : public Varnis::ListenerOwner {
public:
    // `view` is the component with the controls of the race.
    explicit BattleGuide(Kui::Ref<Kui::Component> view);

    // Shows a greeting while the player waits for the start.
    void Greet();
    // Call it in each frame while the controls are visible. It shows the keys of the device in use, and N
    // ends a talk.
    void Update();

    // Shows lines of the design table "GuideOpera" one after another. The last one stays until the next
    // lesson.
    void OpenGuideOpera(std::vector<std::int32_t> ids);

private:
    void OnFightGuideHandle();
    void DeleteGuideHandle();
    void OnExitBattle();
    void Show(std::int32_t id);
    void AddArt(std::int32_t guide, std::int32_t art);
    static void NameKeys(const Kui::Component& piece);
    void SetPage(const char* controller, std::int32_t shows) const;
    void ShowOpera();
    void EndOpera();

    const Kui::Ref<Kui::Component> view_;
    const Kui::Ref<Kui::Component> gameGuide_;
    std::map<std::int32_t, std::vector<Kui::Ref<Kui::Component>>> guideComp_;  // by the id of the guide
    std::vector<std::int32_t> operaId_;
    std::size_t currentIndex_ = 0;
    Kui::Ref<Kui::Component> line_;  // shown now; null for none
    ClientFollower client_;
};

}  // namespace Quen
