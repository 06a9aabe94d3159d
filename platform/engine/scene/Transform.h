#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "platform/engine/scene/Space.h"

namespace Engine {

class GameObject;

// What stays the same when an object gets another parent.
enum class Stays { PlaceInWorld, PlaceBelowParent };

// Where an object is: its place relative to its parent, from which its place in the world follows, and its
// children in their order. Part of a GameObject; main thread only. See Space.h for the coordinates.
class Transform {
public:
    Transform(const Transform&) = delete;
    Transform& operator=(const Transform&) = delete;

    GameObject& Object() const noexcept { return object_; }

    // ---- Below the parent

    const Vector3& LocalPosition() const noexcept { return position_; }
    const Quaternion& LocalRotation() const noexcept { return rotation_; }
    const Vector3& LocalScale() const noexcept { return scale_; }
    Vector3 LocalAngles() const { return Space::Angles(rotation_); }
    void SetLocalPosition(const Vector3& position) { SetLocal(position, rotation_, scale_); }
    void SetLocalRotation(const Quaternion& rotation) { SetLocal(position_, rotation, scale_); }
    void SetLocalScale(const Vector3& scale) { SetLocal(position_, rotation_, scale); }
    void SetLocalAngles(const Vector3& degrees) { SetLocalRotation(Space::Euler(degrees)); }
    void SetLocal(const Vector3& position, const Quaternion& rotation, const Vector3& scale);

    // ---- In the world

    Vector3 Position() const { return ToWorld().Translation(); }
    Quaternion Rotation() const;
    Vector3 Angles() const { return Space::Angles(Rotation()); }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetAngles(const Vector3& degrees) { SetRotation(Space::Euler(degrees)); }
    // Takes over position, rotation and scale of another object in the world.
    void SetPlaceOf(const Transform& other) { SetWorld(other.ToWorld(), other.Rotation()); }

    Vector3 Right() const { return Space::Turn(Rotation(), Space::Right); }
    Vector3 Up() const { return Space::Turn(Rotation(), Space::Up); }
    Vector3 Forward() const { return Space::Turn(Rotation(), Space::Forward); }

    // Turns the object around its own axes.
    void Rotate(const Vector3& degrees) { SetLocalRotation(rotation_ * Space::Euler(degrees)); }
    void LookAt(const Vector3& point, const Vector3& up = Space::Up) {
        SetRotation(Space::LookRotation(point - Position(), up));
    }

    const Matrix& ToWorld() const;
    Matrix ToLocal() const { return Space::Invert(ToWorld()); }

    // ---- Family

    // Null for an object at the root of its scene.
    GameObject* Parent() const noexcept { return parent_; }
    // Makes the object the last child of `parent`, or a root of the active scene if null. Throws
    // std::logic_error when the object would be below itself, or `parent` was destroyed.
    void SetParent(GameObject* parent, Stays stays = Stays::PlaceInWorld);

    // Destroyed objects are not included.
    const std::vector<GameObject*>& Children() const noexcept { return children_; }
    // The object's index among the children of its parent or the roots of its scene. A larger value than
    // possible makes it the last.
    std::size_t Order() const noexcept;
    void SetOrder(std::size_t order);

    // The first child with this name, or an object further down by a path such as "arm/hand"; null when there
    // is none.
    GameObject* Find(std::string_view path) const;

    bool IsBelow(const GameObject& other) const noexcept;

private:
    friend class GameObject;

    Transform(GameObject& object, GameObject* parent)
        : object_(object), parent_(parent), isWorldKnown_(!parent) {}

    void Touch() noexcept;
    void SetWorld(const Matrix& world, const Quaternion& rotation);
    std::vector<GameObject*>& Siblings() const noexcept;

    GameObject& object_;
    GameObject* parent_;
    std::vector<GameObject*> children_;

    Vector3 position_;
    Quaternion rotation_ = Quaternion::Identity;
    Vector3 scale_{1};
    mutable Matrix toWorld_ = Matrix::Identity;
    mutable bool isWorldKnown_;  // if true, it is also true for the parent
};

}  // namespace Engine
