#pragma once

#include <memory>

#include "framework/engine/driver/images/EngineImage.h"
#include "framework/gui/display/TextLayer.h"

namespace Varnis::Engine3D::Impl {

// A text in the system's font, as the platform writes it.
class EngineTextLayer final : public GUI::Display::TextLayer {
public:
    EngineTextLayer(const Varnis::Text& text, GUI::Display::FontStyle style, float size);

    // The picture of the text, an EngineImage that belongs to the layer. Null for an empty text.
    Ref<GUI::Display::Image> GetBuffer() override;
    // Makes the picture anew if the text has changed.
    void Refresh();

protected:
    void Disposing() override;

private:
    void DisposeBuffer();

    Ref<EngineImage> mBuffer;
};

}  // namespace Varnis::Engine3D::Impl
