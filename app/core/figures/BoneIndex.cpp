/*
 * Finds the bones of one skeleton that match those of another by name, and adds the ones it lacks.
 * Find copies a missing branch below its nearest known ancestor, records it through AddAll and
 * then flattens it, so later searches find these bones without copying.
 */
#include "app/core/figures/BoneIndex.h"

#include "framework/core/base/Exceptions.h"
#include "platform/engine/scene/Scenes.h"

namespace Quen {

using Engine::GameObject;
using Varnis::InvalidOperationException;

namespace {

void SwitchOn(GameObject& object) {
    object.SetActive(true);
    for (GameObject* const child : object.Transform().Children()) SwitchOn(*child);
}

}  // namespace

void BoneIndex::AddAll(GameObject& object) {
    if (!object.IsActive()) return;
    if (!bones_.emplace(object.Name(), &object).second)
        throw InvalidOperationException("The skeleton has two bones with the name " + object.Name());
    for (GameObject* const child : object.Transform().Children()) AddAll(*child);
}

GameObject* BoneIndex::Known(const GameObject& bone) const {
    const auto found = bones_.find(bone.Name());
    return found != bones_.end() ? found->second : nullptr;
}

GameObject& BoneIndex::Find(GameObject& bone) {
    if (GameObject* const known = Known(bone)) return *known;

    // Looks for the highest missing bone. If C is below B, B below A, and only A is known, `top`
    // ends as B and `above` as A, so B is copied together with C.
    GameObject* top = &bone;
    GameObject* above = bone.Transform().Parent();
    while (above && !Known(*above)) {
        top = above;
        above = above->Transform().Parent();
    }
    if (!above) throw InvalidOperationException("The skeleton has no place for the bone " + bone.Name());
    GameObject& anchor = *Known(*above);
    GameObject& copy = *bone.Home().Copy(*top, &anchor, Engine::Stays::PlaceBelowParent);
    copy.SetName(top->Name());
    // The bone is needed, so it counts even if it was inactive.
    SwitchOn(copy);
    // Must follow SetName and SwitchOn, since AddAll records names and skips inactive objects.
    AddAll(copy);
    // Extra bones stand side by side.
    while (!copy.Transform().Children().empty())
        copy.Transform().Children().front()->Transform().SetParent(&anchor);
    return *Known(bone);
}

}  // namespace Quen
