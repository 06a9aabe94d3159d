/*
 * Moves free bodies in small steps, pushes them out of solid colliders and then tells the
 * components beside a trigger what touches it. Update first takes a snapshot of the colliders in
 * shapes_, which Move and FindPairs work on, so Shift has to change the snapshot together with the
 * transform. pairs_ outlives the frame: comparing it with the touches found now shows which ones
 * begin, stay or end. Listeners can cause calls of Forget while pairs_ is being walked, so ended
 * pairs are just marked there and erased at the start of the next Update.
 */
#include "platform/engine/physics/Bodies.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/physics/Body.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

namespace {

constexpr Vector3 Gravity{0, -9.81f, 0};
// How fast a sliding body slows down: in each step, it loses this share of its speed, multiplied by the
// seconds of the step.
constexpr float Friction = 8;
// Seconds. In one step, a body must not move so far that it passes through a floor. The part of a frame
// beyond LongestFrame is left out.
constexpr float LongestStep = 0.02f;
constexpr float LongestFrame = 0.5f;

}  // namespace

void Bodies::Update(float seconds) {
    std::erase_if(pairs_, [](const Pair& pair) { return !pair.Trigger; });
    FindShapes();
    const std::vector<Component*>& bodies = scenes_.FindComponents<Body>();
    const bool isAnyFree = std::ranges::any_of(
        bodies, [](const Component* body) { return !static_cast<const Body*>(body)->IsKinematic; });
    // A frame of 0.05 seconds is moved in steps of 0.02, 0.02 and 0.01. Each step moves every body
    // once before the next one starts.
    for (float left = std::min(seconds, LongestFrame); isAnyFree && left > 0; left -= LongestStep)
        for (Component* const body : bodies) Move(static_cast<Body&>(*body), std::min(left, LongestStep));
    FindPairs();
    TellPairs();
}

void Bodies::FindShapes() {
    shapes_.clear();
    const bool hasBodies = !scenes_.FindComponents<Body>().empty();
    for (Component* const component : scenes_.FindComponents<Collider>()) {
        if (!component->IsOn()) continue;
        auto& collider = static_cast<Collider&>(*component);
        const Solid solid = collider.Solid();
        Shape& shape = shapes_.emplace_back(Shape{&collider, solid, solid.Around(), nullptr});
        // The nearest body wins, looking at the collider's own object first and then up through
        // its parents.
        for (GameObject* object = hasBodies ? &collider.Object() : nullptr; object && !shape.Body;
             object = object->Transform().Parent())
            shape.Body = object->GetComponent<Body>().Get();
    }
}

// ---- Falling

void Bodies::Move(Body& body, float seconds) {
    if (body.IsKinematic || !body.IsOn()) return;
    // The speed changes before the place, so the fall in this step already includes its gravity.
    body.Velocity = body.Velocity + Gravity * seconds;
    Shift(body, body.Velocity * seconds);
    for (const Shape& own : shapes_) {
        if (own.Body != &body || own.Collider->IsTrigger) continue;
        for (const Shape& other : shapes_) {
            if (other.Body == &body || other.Collider->IsTrigger || !own.Around.Intersects(other.Around))
                continue;
            const std::optional<Vector3> out = WayOut(own.Solid, other.Solid);
            const float depth = out ? out->Length() : 0;
            // Written this way round so that a depth that is not a number is skipped too, before
            // the division below.
            if (!(depth > 0)) continue;
            const bool isOtherFree = other.Body && !other.Body->IsKinematic;
            // The upper one of two bodies is lifted by the lower one, but does not press it into the ground.
            if (isOtherFree && out->Y < 0) continue;
            // Shift also moves `own`, which refers into shapes_, so the next colliders are tested
            // against the corrected place.
            Shift(body, *out);
            const Vector3 normal = *out / depth;
            const Vector3 speed = body.Velocity - (isOtherFree ? other.Body->Velocity : Vector3());
            // Negative when the body moves into the other one, otherwise 0, so a body that is
            // already leaving keeps its speed. Friction acts on the part along the surface: a step
            // of 0.02 seconds takes 8 * 0.02 = 16 percent of it.
            const float into = std::min(Vector3::Dot(speed, normal), 0.0f);
            const Vector3 sliding = speed - normal * Vector3::Dot(speed, normal);
            body.Velocity = body.Velocity - normal * into - sliding * std::min(Friction * seconds, 1.0f);
        }
    }
}

// Adding the way to the stored shapes is enough, since a move changes neither their axes nor their
// sizes.
void Bodies::Shift(Body& body, const Vector3& way) {
    Transform& place = body.Object().Transform();
    place.SetPosition(place.Position() + way);
    for (Shape& shape : shapes_) {
        if (shape.Body != &body) continue;
        shape.Solid.Centre = shape.Solid.Centre + way;
        shape.Around = {shape.Around.Min + way, shape.Around.Max + way};
    }
}

// ---- Triggers

void Bodies::FindPairs() {
    // Whatever is not found again below keeps false, which TellPairs reports as an end.
    for (Pair& pair : pairs_) pair.IsTouching = false;
    for (const Shape& trigger : shapes_) {
        if (!trigger.Collider->IsTrigger) continue;
        for (const Shape& other : shapes_) {
            const bool isOwn = &other.Collider->Object() == &trigger.Collider->Object() ||
                               (trigger.Body && other.Body == trigger.Body);
            if (other.Collider->IsTrigger || isOwn || !trigger.Around.Intersects(other.Around) ||
                !WayOut(other.Solid, trigger.Solid))
                continue;
            const auto known = std::ranges::find_if(pairs_, [&](const Pair& pair) {
                return pair.Trigger == trigger.Collider && pair.Other == other.Collider;
            });
            if (known != pairs_.end())
                known->IsTouching = true;
            else
                pairs_.push_back({trigger.Collider, other.Collider, false, true});
        }
    }
}

// A listener may switch off or destroy any of the colliders, which then calls Forget.
void Bodies::TellPairs() {
    for (std::size_t i = 0; i < pairs_.size(); ++i) {
        // A copy, since `pair.IsKnown` must still tell whether the beginning was reported before
        // now. The entry itself is changed before the call: if the listener removes a collider,
        // Forget then finds a known touch and ends it, and a touch that is ending here is not
        // ended twice.
        const Pair pair = pairs_[i];
        if (!pair.Trigger) continue;
        if (pair.IsTouching)
            pairs_[i].IsKnown = true;
        else
            pairs_[i].Trigger = nullptr;
        Tell(pair, !pair.IsTouching ? Touch::Ends : pair.IsKnown ? Touch::Stays : Touch::Begins);
    }
}

void Bodies::Forget(Collider& collider) {
    for (std::size_t i = 0; i < pairs_.size(); ++i) {
        const Pair pair = pairs_[i];
        if (!pair.Trigger || (pair.Trigger != &collider && pair.Other != &collider)) continue;
        pairs_[i].Trigger = nullptr;
        // A touch whose beginning was not reported yet disappears without a word.
        if (pair.IsKnown) Tell(pair, Touch::Ends);
    }
}

void Bodies::Tell(const Pair& pair, Touch touch) {
    GameObject& object = pair.Trigger->Object();
    // Counted by index, since a listener may add components to the object. Whether a component is
    // on is asked just before its call, as an earlier listener may have switched it off.
    for (std::size_t i = 0; i < object.components_.size(); ++i) {
        Component& listener = *object.components_[i];
        if (listener.IsOn() && object.IsActiveInScene())
            scenes_.Loop().MainThread()->Call([&] { listener.OnTouch(touch, *pair.Other); });
    }
}

}  // namespace Engine
