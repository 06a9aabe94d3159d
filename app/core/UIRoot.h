#pragma once

#include <string_view>

#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// Marks every touch on the screen, except while a round is running. The game's scene brings it along, and it
// stays from then on.
class UIRoot final : public Global::Common::SceneSingleton<UIRoot> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.UIRoot";
    using SceneSingleton::SceneSingleton;

private:
    void OnCreated() override { Object().KeepAcrossScenes(); }
    void OnUpdate() override;
};

}  // namespace Quen
