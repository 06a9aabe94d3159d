#pragma once

#include <string_view>

#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// Draws as finely as the player wants it, and as the machine can as long as he has not said so.
class QualityManager final : public Global::Common::SceneSingleton<QualityManager> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.QualityManager";
    using SceneSingleton::SceneSingleton;

    // From 0, the quickest, to 2; below 0 as the player has set it.
    void SetRenderScale(int val);
    void ChangeRenderScale(int value);
    // What comes nearest to how it draws now.
    static int RenderScale();

private:
    void OnCreated() override { SetRenderScale(-1); }
};

}  // namespace Quen
