/*
 * Keeps the place of an object relative to its parent and derives its place in the world on
 * demand. ToWorld stores its matrix until Touch marks it as unknown, for this object and those
 * below. Setters for the world convert to local values through the parent and end in SetLocal,
 * which calls Touch. A known matrix implies a known one in the parent, so code that changes a
 * place or a parent must keep that rule.
 */
#include "platform/engine/scene/Transform.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Scene.h"

namespace Engine {

void Transform::SetLocal(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    position_ = position;
    rotation_ = rotation;
    scale_ = scale;
    Touch();
}

// If this place is unknown, those of all objects below are too.
void Transform::Touch() noexcept {
    // An unknown matrix here means that those below are unknown already, so the walk can stop.
    if (!isWorldKnown_) return;
    isWorldKnown_ = false;
    for (GameObject* const child : children_) child->transform_.Touch();
}

const Matrix& Transform::ToWorld() const {
    if (!isWorldKnown_) {
        toWorld_ = Space::Place(position_, rotation_, scale_);
        // The local matrix acts first. Asking the parent also makes its matrix known, as the rule
        // for isWorldKnown_ demands.
        if (parent_) toWorld_ = toWorld_ * parent_->transform_.ToWorld();
        isWorldKnown_ = true;
    }
    return toWorld_;
}

// Multiplies the quaternions up to the root instead of reading the matrix, whose axes may be
// scaled.
Quaternion Transform::Rotation() const {
    return parent_ ? parent_->transform_.Rotation() * rotation_ : rotation_;
}

void Transform::SetPosition(const Vector3& position) {
    // With a parent at x = 10 and a scale of 2, the world position 14 becomes the local position
    // 2.
    SetLocalPosition(parent_ ? Vector3::Transform(position, parent_->transform_.ToLocal()) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    SetLocalRotation(parent_ ? Quaternion::Inverse(parent_->transform_.Rotation()) * rotation : rotation);
}

void Transform::SetParent(GameObject* parent, Stays stays) {
    // The checks come before any change, so an exception leaves the family as it was.
    if (parent == parent_ || !object_.Exists()) return;
    if (parent && (parent == &object_ || parent->transform_.IsBelow(object_)))
        throw std::logic_error("An object cannot be below itself: " + object_.Name());
    if (parent && !parent->Exists())
        throw std::logic_error("The new parent of " + object_.Name() + " has been destroyed");
    if (parent && parent->scene_->isAwake_ != object_.scene_->isAwake_)
        throw std::logic_error("A template can only be copied: " + object_.Name());
    // Both must be read before the move, while they still follow from the old parent.
    const Matrix world = ToWorld();
    const Quaternion rotation = Rotation();
    object_.MoveBelow(parent);
    isWorldKnown_ = true;  // so that Touch also reaches the objects below
    // Either way ends in Touch, which clears the flag again. SetWorld computes new local values,
    // while Touch alone keeps the old ones.
    stays == Stays::PlaceInWorld ? SetWorld(world, rotation) : Touch();
    object_.UpdateActivity();
}

// Splits the matrix into position, rotation and three scales. The lengths of the rows give the
// scales, so a row of (-2, 0, 0) without rotation gives -2. Shear from a turned parent with uneven
// scale cannot be expressed this way and is dropped.
void Transform::SetWorld(const Matrix& world, const Quaternion& rotation) {
    const Matrix local = parent_ ? world * parent_->transform_.ToLocal() : world;
    const Quaternion turn =
        parent_ ? Quaternion::Inverse(parent_->transform_.Rotation()) * rotation : rotation;
    // If an axis points against the rotation, the object is mirrored along it.
    const auto scale = [&](const Vector3& row, const Vector3& axis) {
        return std::copysign(row.Length(), Vector3::Dot(row, Space::Turn(turn, axis)));
    };
    SetLocal(local.Translation(), turn,
             {scale({local.M11, local.M12, local.M13}, Space::Right),
              scale({local.M21, local.M22, local.M23}, Space::Up),
              scale({local.M31, local.M32, local.M33}, Space::Forward)});
}

std::vector<GameObject*>& Transform::Siblings() const noexcept {
    return parent_ ? parent_->transform_.children_ : object_.scene_->roots_;
}

std::size_t Transform::Order() const noexcept {
    const std::vector<GameObject*>& siblings = Siblings();
    // Gives the size of the list if the object is not in it.
    return static_cast<std::size_t>(std::ranges::find(siblings, &object_) - siblings.begin());
}

void Transform::SetOrder(std::size_t order) {
    if (!object_.Exists()) return;
    std::vector<GameObject*>& siblings = Siblings();
    siblings.erase(siblings.begin() + static_cast<std::ptrdiff_t>(Order()));
    // The index counts without the object itself: moving A to 1 in A, B, C gives B, A, C.
    siblings.insert(siblings.begin() + static_cast<std::ptrdiff_t>(std::min(order, siblings.size())),
                    &object_);
}

// Follows just the first child with a matching name. If a second "arm" holds the "hand",
// "arm/hand" gives null.
GameObject* Transform::Find(std::string_view path) const {
    const std::string_view name = path.substr(0, path.find('/'));
    const auto child = std::ranges::find(children_, name, &GameObject::Name);
    if (child == children_.end()) return nullptr;
    return name.size() == path.size() ? *child : (*child)->transform_.Find(path.substr(name.size() + 1));
}

// An object is not below itself, which is why SetParent tests for that separately.
bool Transform::IsBelow(const GameObject& other) const noexcept {
    for (const GameObject* above = parent_; above; above = above->transform_.parent_)
        if (above == &other) return true;
    return false;
}

}  // namespace Engine
