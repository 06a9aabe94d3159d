/*
 * Writes shared places as text and compares them by their values instead of by reference.
 */
#include "zone/data/moves/Vectors.h"

#include "framework/core/util/Format.h"

namespace Orbel::Data::Helper {

namespace {

template <class T>
bool AreEqual(const Ref<T>& a, const Ref<T>& b) {
    // The first test settles two nulls. After it, a single null gives false before any Value is
    // read.
    return a == b || (a != nullptr && b != nullptr && a->Value == b->Value);
}

}  // namespace

std::string Vector2::ToString() const {
    return Varnis::Format("{0},{1}", Value.X, Value.Y);
}

bool Vector2::Equals2D(const Ref<Vector2>& a, const Ref<Vector2>& b) {
    return AreEqual(a, b);
}

std::string Vector3::ToString() const {
    return Varnis::Format("{0},{1},{2}", Value.X, Value.Y, Value.Z);
}

bool Vector3::Equals3D(const Ref<Vector3>& a, const Ref<Vector3>& b) {
    return AreEqual(a, b);
}

}  // namespace Orbel::Data::Helper
