#pragma once

#include "platform/engine/scene/Space.h"

namespace Art {

using Engine::Vector3;
using Engine::Vector4;

// What a place on the front of a head is painted with, as the shader "World" does it for Look::Face. Colours
// are linear. `mood` is how far eyes and mouth are open, the brows are up, and how much larger the eyes are.
struct FacePaint {
    Vector3 Skin;
    Vector3 Eyes;
    Vector3 Ink;
    Vector4 Mood;

    Vector3 At(const Vector3& place) const;
};

}  // namespace Art
