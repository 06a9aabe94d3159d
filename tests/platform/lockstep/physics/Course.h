#pragma once

#include "platform/lockstep/physics/Physics3D.h"
#include "platform/lockstep/prototypes/BuiltInPrototypes.h"
#include "tests/platform/lockstep/TestGame.h"

namespace Lockstep::Testing {

// A small course: flat ground, slopes, steps, a wall and a thin floor. A listener writes down all contacts.
//
//     x < 0    ground at height 0; a wall at x = -20, steps of 0.25 from z = 20 on
//     x = 20   a slope of 20 degrees, which rises to the right
//     x = 60   a slope of 40 degrees
//     z = -40  a floor of 2 centimetres, 10 above the ground
class Course {
public:
    static constexpr int Ground = 0;
    static constexpr int Wall = 1;

    class Listener : public SystemBase,
                     public ISignalOnCollisionEnter3D,
                     public ISignalOnCollision3D,
                     public ISignalOnTriggerEnter3D,
                     public ISignalOnTrigger3D,
                     public ISignalOnTriggerExit3D {
    public:
        std::vector<std::string> Lines;
        std::function<void(FrameBase&, const std::string&)> Reaction;

        void OnCollisionEnter3D(FrameBase& frame, Collision3D contact) override {
            Write(frame, "meets", contact.Entity, contact.Other, contact.StaticCollider);
        }
        void OnCollision3D(FrameBase& frame, Collision3D contact) override {
            Last = contact;
            Write(frame, "touches", contact.Entity, contact.Other, contact.StaticCollider);
        }
        void OnTriggerEnter3D(FrameBase& frame, Trigger3D trigger) override {
            Write(frame, "enters", trigger.Entity, trigger.Trigger, trigger.StaticCollider);
        }
        void OnTrigger3D(FrameBase& frame, Trigger3D trigger) override {
            Write(frame, "is in", trigger.Entity, trigger.Trigger, trigger.StaticCollider);
        }
        void OnTriggerExit3D(FrameBase& frame, Trigger3D trigger) override {
            Write(frame, "leaves", trigger.Entity, trigger.Trigger, trigger.StaticCollider);
        }
        Collision3D Last{};

    private:
        void Write(FrameBase& frame, const std::string& what, EntityRef entity, EntityRef other,
                   int collider) {
            Lines.push_back(std::to_string(entity.Index) + ' ' + what + ' ' +
                            (collider < 0 ? std::to_string(other.Index) : "#" + std::to_string(collider)));
            if (Reaction) Reaction(frame, Lines.back());
        }
    };

    Course() : Fixture(MakeSystems(), 1024) {
        auto map = std::make_shared<MapAsset>();
        const auto box = [&](const FixedVector3& position, const FixedVector3& half, Fixed turn = 0) {
            StaticCollider3D& collider = map->StaticColliders.emplace_back();
            collider.Position = position;
            collider.Rotation = {0, 0, turn};
            collider.Shape = Box(half);
        };
        box({-50, -1, 0}, {50, 1, 100});
        box({-20, 2, 0}, {Fixed::Half, 2, 10});
        box({20, 0, 0}, {10, 1, 20}, 20);
        box({60, 0, 0}, {10, 1, 20}, 40);
        box({-10, 10, -40}, {5, Fixed::FromRaw(655), 5});
        for (int i = 0; i < 6; ++i) box({-10, Fixed(i) / 4, 20 + i}, {4, Fixed(1) / 8, Fixed::Half});
        Fixture.Assets.Add(map, "course");
        Map = map.get();
        Fixture.Start.Map = {map->Guid};
        Fixture.Make();
    }

    Frame& operator*() const { return *Fixture; }
    Frame* operator->() const { return &*Fixture; }

    static Shape3D Box(const FixedVector3& half) {
        Shape3D shape{};
        shape.Kind = ShapeKind3D::Box;
        shape.HalfExtents = half;
        return shape;
    }
    static Shape3D Sphere(Fixed radius) {
        Shape3D shape{};
        shape.Kind = ShapeKind3D::Sphere;
        shape.Radius = radius;
        return shape;
    }
    static Shape3D Capsule(Fixed radius, Fixed height) {
        Shape3D shape{};
        shape.Kind = ShapeKind3D::Capsule;
        shape.Radius = radius;
        shape.Height = height;
        return shape;
    }

    EntityRef Add(const Shape3D& shape, const FixedVector3& position, const FixedVector3& rotation = {}) {
        const EntityRef entity = Fixture->Create();
        Fixture->Set(entity, Transform3D{position, FixedQuaternion::Euler(rotation)});
        Collider3D collider{};
        collider.Shape = shape;
        Fixture->Set(entity, collider);
        return entity;
    }
    // Adds a body as its prototype makes it.
    EntityRef AddBody(const Shape3D& shape, const FixedVector3& position, const FixedVector3& rotation = {},
                      const Body3D_Prototype& body = {}) {
        const EntityRef entity = Add(shape, position, rotation);
        body.AddToEntity(*Fixture, entity, PrototypeContext(*Fixture, "body", entity));
        return entity;
    }
    // Adds a body like that of a character, with its feet at `position`.
    EntityRef AddCharacter(const FixedVector3& position) {
        Shape3D shape = Capsule(Fixed(9) / 20, Fixed(9) / 5);
        shape.Offset = {0, Fixed(9) / 10, 0};
        Body3D_Prototype body;
        body.Mass = 30;
        body.GravityScale = 0;
        body.LinearDamping = 5;
        body.LocksRotation = true;
        return AddBody(shape, position, {}, body);
    }

    void Run(int ticks) {
        for (; ticks > 0; --ticks) {
            Fixture->BeginTick();
            Fixture->Update();
        }
    }
    Transform3D& TransformOf(EntityRef entity) const { return Fixture->Get<Transform3D>(entity); }
    FixedVector3& PositionOf(EntityRef entity) const { return TransformOf(entity).Position; }
    Body3D& BodyOf(EntityRef entity) const { return Fixture->Get<Body3D>(entity); }
    std::vector<std::string> Heard() { return std::exchange(Signals->Lines, {}); }

    Listener* Signals = nullptr;
    FrameFixture Fixture;
    const MapAsset* Map;

private:
    SystemList MakeSystems() {
        std::vector<std::unique_ptr<SystemBase>> systems;
        systems.push_back(std::make_unique<PhysicsSystem3D>());
        auto listener = std::make_unique<Listener>();
        Signals = listener.get();
        systems.push_back(std::move(listener));
        return SystemList(std::move(systems));
    }
};

}  // namespace Lockstep::Testing
