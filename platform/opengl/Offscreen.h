#pragma once

namespace OpenGl {

// A context without a display, whose pictures the processor draws, alike on every machine. It is current on
// the thread that made it until it is destroyed. Without a size it has no screen, only targets.
class Offscreen {
public:
    enum class Kind { Desktop, Phone };

    // std::runtime_error when the machine has no such driver.
    explicit Offscreen(Kind kind = Kind::Desktop, int width = 0, int height = 0);
    ~Offscreen();
    Offscreen(const Offscreen&) = delete;
    Offscreen& operator=(const Offscreen&) = delete;

private:
    void* context_;
    void* screen_ = nullptr;
};

}  // namespace OpenGl
