/*
 * Registers a new listener with Sounds, which chooses among them.
 */
#include "platform/engine/sound/AudioListener.h"

#include "platform/engine/Application.h"

namespace Engine {

void AudioListener::OnCreated() {
    Application::Current().Sounds().Add(*this);
}

}  // namespace Engine
