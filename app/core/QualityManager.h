#pragma once

#include <string_view>

#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// Sets the quality of the graphics to what the player has chosen. Until he chooses, it stays as the machine
// can bear it.
class QualityManager final : public Global::Common::SceneSingleton<QualityManager> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.QualityManager";
    using SceneSingleton::SceneSingleton;

    // `val` goes from 0, the fastest, to 2, the finest. Below 0, it stands for what the player has set.
    void SetRenderScale(int val);
    void ChangeRenderScale(int value);
    // The value from 0 to 2 that is nearest to the present quality.
    static int RenderScale();

private:
    void OnCreated() override { SetRenderScale(-1); }
};

}  // namespace Quen
