#pragma once

#include <memory>

#include "platform/graphics/IDevice.h"

namespace OpenGl {

// Draws with the context that is current on this thread now: OpenGL 3.3 or OpenGL ES 3.0, or later ones. The
// context must be current again for each call. Its screen is the framebuffer that is in use now.
// std::runtime_error when the context is too old.
std::unique_ptr<Graphics::IDevice> MakeDevice();

}  // namespace OpenGl
