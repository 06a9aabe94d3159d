/*
 * Connects ImageZoom to the text parsers and leaves both directions to its own FromString and
 * ToString.
 */
#pragma once

#include "framework/gui/text/RichText.schema.h"
#include "framework/reflect/text/TypeParserAdapter.h"

namespace Varnis::GUI::RichText {

// Zooms where values are texts. TextAttribute.cpp gives it to Parser::RegistParser.
class ImageZoomParser final : public TypeParserAdapter {
public:
    const TypeInfo& ParserType() const override { return TypeOf<ImageZoom>(); }

    bool TryParse(const Text& text, Value& value) const override {
        // A text with fewer than two parts gives false and leaves `value` as it was.
        const auto zoom = ImageZoom::FromString(text);
        if (zoom) value = *zoom;
        return zoom.has_value();
    }
    Text ToString(const Value& value) const override { return value.As<ImageZoom>().ToString(); }
};

}  // namespace Varnis::GUI::RichText
