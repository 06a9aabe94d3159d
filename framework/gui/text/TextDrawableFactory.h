#pragma once

#include "framework/gui/Latest.h"
#include "framework/gui/text/PictureStore.h"
#include "framework/gui/text/TextAttribute.h"

namespace Varnis::GUI::RichText {

// Makes single pictures in place of a word, from the attributes of markup: image="path" or
// "path,width,height", atlas="resource,atlas,tile" and sprite="resource,sprite,animation". A picture is drawn
// once, however many letters it stands for. A sprite goes on by one frame each time.
class TextDrawableFactory : public Latest<TextDrawableFactory> {
public:
    ~TextDrawableFactory() override { Pictures.Dispose(); }

    PictureStore Pictures;

    // Null for other attributes, and if the picture cannot be found.
    virtual Ref<TextDrawable> CreateTextDrawable(std::string_view name, const Text& value);
};

}  // namespace Varnis::GUI::RichText
