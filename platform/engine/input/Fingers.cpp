/*
 * Keeps the list of fingers that a frame sees, built from the changes passed to Apply. BeginFrame
 * drops fingers that were reported as gone, rests the others and then applies the ends that were
 * held back in leaving_, so it has to run before the new changes of the frame.
 */
#include "platform/engine/input/Fingers.h"

#include <algorithm>
#include <utility>

namespace Engine {

using Window::FingerChange;
using Window::FingerPhase;

namespace {

bool IsGone(FingerPhase phase) {
    return phase == FingerPhase::Ended || phase == FingerPhase::Cancelled;
}

}  // namespace

void Fingers::BeginFrame() {
    std::erase_if(fingers_, [](const Finger& finger) { return IsGone(finger.phase); });
    for (Finger& finger : fingers_) {
        finger.phase = FingerPhase::Resting;
        finger.moved = {};
    }
    // This comes after the phases are reset: a finger still in Began would put its end into
    // leaving_ again.
    for (const FingerChange& change : std::exchange(leaving_, {})) Apply(change);
}

void Fingers::Apply(const FingerChange& change) {
    const auto finger = std::find_if(fingers_.begin(), fingers_.end(), [&](const Finger& present) {
        // A lifted finger stays listed until the next frame, so one that comes down with the same
        // id gets an entry of its own.
        return present.id == change.finger && !IsGone(present.phase);
    });
    if (finger == fingers_.end()) {
        if (change.phase == FingerPhase::Began) {
            fingers_.push_back({.id = change.finger, .position = change.position});
        }
        return;
    }
    finger->moved = finger->moved + (change.position - finger->position);
    finger->position = change.position;
    if (IsGone(change.phase) && finger->phase == FingerPhase::Began) {
        leaving_.push_back(change);
    } else if (change.phase == FingerPhase::Began) {
        // The same finger is back before its end was reported, so it never left.
        std::erase_if(leaving_, [&](const FingerChange& left) { return left.finger == change.finger; });
    } else if (finger->phase != FingerPhase::Began) {
        finger->phase = change.phase;
    }
}

void Fingers::CancelAll() {
    for (const Finger& finger : std::vector(fingers_)) {
        Apply({.finger = finger.id, .phase = FingerPhase::Cancelled, .position = finger.position});
    }
}

}  // namespace Engine
