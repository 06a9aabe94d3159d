#pragma once

namespace OpenGl {

// An OpenGL context without a display. The processor draws its pictures, which are the same on every machine.
// It is current on the thread that made it until it is destroyed. Without a size it has no screen, only
// targets.
class Offscreen {
public:
    enum class Kind { Desktop, Phone };

    // Throws std::runtime_error when the machine has no such driver. The size is in pixels.
    explicit Offscreen(Kind kind = Kind::Desktop, int width = 0, int height = 0);
    ~Offscreen();
    Offscreen(const Offscreen&) = delete;
    Offscreen& operator=(const Offscreen&) = delete;

private:
    void* context_;
    void* screen_ = nullptr;
};

}  // namespace OpenGl
