/*
 * Stores a strength level and shows the picture with that index in ForceT.
 */
#include "framework/engine/resource/components/ForceUtil.h"

#include "platform/engine/scene/Fields.h"

namespace Code::Utility {

void ForceUtil::SetForce(std::int32_t force) {
    force_ = force;
    const auto level = static_cast<std::size_t>(force);
    // With three pictures, levels 0 to 2 show one; -1 or 3 is stored, but changes no picture.
    if (Sprite && force >= 0 && level < ForceT.size()) Sprite->SetPicture(ForceT[level]);
}

void ForceUtil::OnEnabled() {
    if (!Sprite) Sprite = Object().GetComponent<Engine::FlatPicture>();
}

void ForceUtil::Describe(Engine::Fields& fields) {
    fields("ForceT", ForceT);
    fields("Sprite", Sprite);
    fields("force", force_);
}

}  // namespace Code::Utility
