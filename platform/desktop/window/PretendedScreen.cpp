/*
 * Gives drawing a framebuffer of a fixed size and copies the result, scaled, to the window. Show
 * leaves the window's own framebuffer as the target for drawing, so Bind has to follow before the
 * next frame is drawn.
 */
#include "platform/desktop/window/PretendedScreen.h"

#include <epoxy/gl.h>
#include <stdexcept>

namespace Desktop {

using Varnis::Geometry::Rectangle;
using Varnis::Geometry::Size2D;

PretendedScreen::PretendedScreen(const Size2D& size) : size_(size) {
    glGenFramebuffers(1, &framebuffer_);
    // Attaching works on the bound framebuffer, so this comes first. It stays bound after the
    // constructor.
    Bind();
    const auto attach = [&](unsigned& buffer, GLenum format, GLenum place) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorage(GL_RENDERBUFFER, format, size.X, size.Y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    attach(colour_, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    attach(depth_, GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        throw std::runtime_error("The graphics driver has no picture of this size");
    }
}

PretendedScreen::~PretendedScreen() {
    glDeleteFramebuffers(1, &framebuffer_);
    glDeleteRenderbuffers(1, &colour_);
    glDeleteRenderbuffers(1, &depth_);
}

void PretendedScreen::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
}

void PretendedScreen::Show(const Rectangle& place) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // A scissor or colour mask left over from the frame would limit the clearing, and the scissor
    // the copy, too.
    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    // `place` counts from the bottom left, as OpenGL does.
    glBlitFramebuffer(0, 0, size_.X, size_.Y, place.X, place.Y, place.Right(), place.Bottom(),
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

}  // namespace Desktop
