#pragma once

#include <string>
#include <string_view>

#include "framework/core/base/Disposable.h"
#include "framework/core/diag/TypeAllocRecorder.h"

namespace Varnis::GUI::Display {

// A picture that GraphicsDriver::CreateImage has made. The code that asked for it disposes it.
class Image : public Disposable {
public:
    // Counts the pictures of all drivers.
    static TypeAllocRecorder& Alloc();
    static int RefCount() { return Alloc().AllocCount(); }
    static int AliveCount() { return Alloc().ActiveCount(); }

    ~Image() override;

    // Frees the memory of the pixels. A driver that knows where they came from loads them again when the
    // picture is next drawn.
    virtual void ReleaseTexture() {}

    // In pixels.
    virtual int Width() const { return 0; }
    virtual int Height() const { return 0; }
    // The texture coordinates of the right and bottom edge: less than 1 if the texture is larger than the
    // picture.
    virtual float MaxU() const { return 0; }
    virtual float MaxV() const { return 0; }

    // Copies a part of another picture of the same driver. The change is visible after Flush.
    virtual void CopyPixels(Image& srci, int sx, int sy, int sw, int sh, int dx, int dy) = 0;
    virtual void Flush() = 0;

    // For the application; this library neither sets nor reads it.
    std::string FileName;

protected:
    // The picture is counted as `className`: a literal, the name of its own class.
    explicit Image(std::string_view className);

    // An override releases the texture and also calls this function.
    void Disposing() override;

    std::string name = "Image";

private:
    const std::string_view className_;
};

}  // namespace Varnis::GUI::Display
