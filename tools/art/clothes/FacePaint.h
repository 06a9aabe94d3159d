#pragma once

#include "platform/engine/scene/Space.h"

namespace Art {

using Engine::Vector3;
using Engine::Vector4;

// The colours of a face, as the shader "World" paints them for Look::Face. All colours are linear. `Mood`
// tells how far the eyes are open, the mouth is open and the brows are up, and how much larger the eyes are.
struct FacePaint {
    Vector3 Skin;
    Vector3 Eyes;
    Vector3 Ink;
    Vector4 Mood;

    Vector3 At(const Vector3& place) const;
};

}  // namespace Art
