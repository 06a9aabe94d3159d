#pragma once

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/gui/display/Graphics.h"

namespace Varnis::GUI::RichText {

class Region;

// What shows in the place of a region's letters.
class Drawable : public Disposable {
public:
    // Of a single letter.
    virtual float CharWidth() const = 0;
    virtual float CharHeight() const = 0;

    // With its top left there, `deltaMS` after the last time.
    virtual void Render(Display::Graphics& g, const Region& self, float x, float y, int deltaMS) = 0;
    // In the place of Render, while it is out of view.
    virtual void Hide(const Region& /*self*/, float /*x*/, float /*y*/) {}

protected:
    void Disposing() override {}
};

// One that a text brings along. All regions with the same attribute share it.
class TextDrawable : public Drawable {
public:
    virtual Ref<TextDrawable> Clone() const = 0;
    virtual bool Equals(const TextDrawable& other) const = 0;
};

}  // namespace Varnis::GUI::RichText
