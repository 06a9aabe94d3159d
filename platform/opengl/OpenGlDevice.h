#pragma once

#include <memory>

#include "platform/graphics/IDevice.h"

namespace OpenGl {

// A device that draws with the OpenGL context that is current on this thread: OpenGL 3.3 or OpenGL ES 3.0, or
// later. The context must be current again for each call. The device's screen is the framebuffer that is
// bound now. Throws std::runtime_error when the context is too old.
std::unique_ptr<Graphics::IDevice> MakeDevice();

}  // namespace OpenGl
