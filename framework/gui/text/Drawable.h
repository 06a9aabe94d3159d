#pragma once

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/gui/display/Graphics.h"

namespace Varnis::GUI::RichText {

class Region;

// Draws something in place of the letters of a region.
class Drawable : public Disposable {
public:
    // The size for a single letter.
    virtual float CharWidth() const = 0;
    virtual float CharHeight() const = 0;

    // Draws with the top left corner at (x, y). `deltaMS` is the time since the last call, in milliseconds.
    virtual void Render(Display::Graphics& g, const Region& self, float x, float y, int deltaMS) = 0;
    // Called instead of Render while the region is out of view.
    virtual void Hide(const Region& /*self*/, float /*x*/, float /*y*/) {}

protected:
    void Disposing() override {}
};

// A drawable that comes with an attribute of the text. All regions with this attribute share it.
class TextDrawable : public Drawable {
public:
    virtual Ref<TextDrawable> Clone() const = 0;
    virtual bool Equals(const TextDrawable& other) const = 0;
};

}  // namespace Varnis::GUI::RichText
