#pragma once

#include <string>

#include "framework/core/base/Disposable.h"
#include "framework/core/diag/TypeAllocRecorder.h"

namespace Varnis::GUI::Display {

// A picture of the driver (GraphicsDriver::CreateImage). Whoever made it disposes of it.
class Image : public Disposable {
public:
    // Counts all pictures, of every driver.
    static TypeAllocRecorder& Alloc();
    static int RefCount() { return Alloc().AllocCount(); }
    static int AliveCount() { return Alloc().ActiveCount(); }

    ~Image() override;

    // Gives the memory of its pixels back. A driver that knows where they came from loads them again when
    // the picture is next drawn.
    virtual void ReleaseTexture() {}

    // In pixels.
    virtual int Width() const { return 0; }
    virtual int Height() const { return 0; }
    // The texture coordinates of its right and bottom edge: less than 1 when the texture is larger.
    virtual float MaxU() const { return 0; }
    virtual float MaxV() const { return 0; }

    // A part of another picture of the same driver. It shows after Flush.
    virtual void CopyPixels(Image& srci, int sx, int sy, int sw, int sh, int dx, int dy) = 0;
    virtual void Flush() = 0;

    // For the application; the runtime neither sets nor reads it.
    std::string FileName;

protected:
    Image();

    // Overridden to release the texture; the override calls this one too.
    void Disposing() override;

    std::string name = "Image";
};

}  // namespace Varnis::GUI::Display
