#pragma once

#include <string_view>

#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// Shows an effect at every touch on the screen, except while a round is running, and plays a sound when the
// player types. It comes with the game's first scene, and stays in later ones.
class UIRoot final : public Global::Common::SceneSingleton<UIRoot> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.UIRoot";
    using SceneSingleton::SceneSingleton;

private:
    void OnCreated() override { Object().KeepAcrossScenes(); }
    void OnUpdate() override;
};

}  // namespace Quen
