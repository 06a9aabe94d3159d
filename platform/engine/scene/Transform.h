#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "platform/engine/scene/Space.h"

namespace Engine {

class GameObject;

// What stays as it is when an object gets another parent.
enum class Stays { PlaceInWorld, PlaceBelowParent };

// Where an object is: its place below its parent, from which its place in the world follows, and the objects
// below it in their order. Part of a GameObject; main thread only. Everything here is in the space of
// Space.h.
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
    // The place, rotation and scale of another one.
    void SetPlaceOf(const Transform& other) { SetWorld(other.ToWorld(), other.Rotation()); }

    Vector3 Right() const { return Space::Turn(Rotation(), Space::Right); }
    Vector3 Up() const { return Space::Turn(Rotation(), Space::Up); }
    Vector3 Forward() const { return Space::Turn(Rotation(), Space::Forward); }

    // About its own axes.
    void Rotate(const Vector3& degrees) { SetLocalRotation(rotation_ * Space::Euler(degrees)); }
    void LookAt(const Vector3& point, const Vector3& up = Space::Up) {
        SetRotation(Space::LookRotation(point - Position(), up));
    }

    const Matrix& ToWorld() const;
    Matrix ToLocal() const { return Space::Invert(ToWorld()); }

    // ---- Family

    // Null at the root of its scene.
    GameObject* Parent() const noexcept { return parent_; }
    // Becomes the last child of `parent`, or a root of the active scene. std::logic_error when that would put
    // the object below itself, or `parent` is gone.
    void SetParent(GameObject* parent, Stays stays = Stays::PlaceInWorld);

    // Those that were destroyed are no longer among them.
    const std::vector<GameObject*>& Children() const noexcept { return children_; }
    // Its place among its parent's children or its scene's roots. Beyond the last, it becomes the last.
    std::size_t Order() const noexcept;
    void SetOrder(std::size_t order);

    // The first child of that name, or one further down by a path with "/"; null when there is none.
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
    mutable bool isWorldKnown_;  // never while that of the parent is not
};

}  // namespace Engine
