#pragma once

#include "framework/gui/Latest.h"
#include "framework/gui/text/PictureStore.h"
#include "framework/gui/text/TextAttribute.h"

namespace Varnis::GUI::RichText {

// Single things in the place of a word, by the attributes of markup: image="path" or "path,width,height",
// atlas="resource,atlas,tile" and sprite="resource,sprite,animation". They draw themselves once, however many
// letters they stand for. A sprite goes on by a frame each time.
class TextDrawableFactory : public Latest<TextDrawableFactory> {
public:
    ~TextDrawableFactory() override { Pictures.Dispose(); }

    PictureStore Pictures;

    // Null for attributes that are about something else, and for what cannot be found.
    virtual Ref<TextDrawable> CreateTextDrawable(std::string_view name, const Text& value);
};

}  // namespace Varnis::GUI::RichText
