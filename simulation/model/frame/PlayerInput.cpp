#include "simulation/model/Characters.schema.io.h"
#include "simulation/model/records/RecordFunctions.h"

namespace Simulation {
namespace {

const Lockstep::ButtonState* Find(const Input& input, InputButtons button) {
    switch (button) {
        case InputButtons::Jump:
            return &input.Jump;
        case InputButtons::Rush:
            return &input.Rush;
        case InputButtons::Skill:
            return &input.Skill;
    }
    return nullptr;
}

}  // namespace

bool Input::IsDown(InputButtons button) const {
    const Lockstep::ButtonState* const found = Find(*this, button);
    return found && found->IsDown();
}

bool Input::WasPressed(InputButtons button) const {
    const Lockstep::ButtonState* const found = Find(*this, button);
    return found && found->WasPressed();
}

void Input::Write(Lockstep::FrameSerializer& serializer, const Input& input) {
    Input copy = input;
    Serialize(&copy, serializer);
}

Input Input::Read(Lockstep::FrameSerializer& serializer) {
    Input input;
    Serialize(&input, serializer);
    return input;
}

std::int32_t Input::GetHashCode() const {
    std::int32_t hash = 379;
    hash = hash * 31 + HashOf(CameraYaw);
    hash = hash * 31 + HashOf(Direction);
    hash = hash * 31 + HashOf(Jump);
    hash = hash * 31 + HashOf(Rush);
    return hash * 31 + HashOf(Skill);
}

}  // namespace Simulation
