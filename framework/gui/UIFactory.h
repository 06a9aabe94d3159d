#pragma once

#include "framework/gui/Latest.h"
#include "framework/gui/text/AttributedStringDecoder.h"
#include "framework/gui/text/RichTextLayer.h"

namespace Varnis::GUI {

// Makes the rich texts of this library. An application can derive a factory for texts of its own kind.
class UIFactory : public Latest<UIFactory> {
public:
    virtual Ref<RichText::RichTextLayer> CreateRichTextLayer(float width,
                                                             RichText::RichTextAlignment anchor) {
        return MakeRef<RichText::RichTextLayer>(width, anchor);
    }
    virtual Ref<RichText::AttributedString> DecodeAttributedString(
        const XmlDocument& doc, const Ref<RichText::TextAttribute>& defaultTA) {
        return decoder_.CreateFromXML(doc, defaultTA);
    }

private:
    RichText::AttributedStringDecoder decoder_;
};

// Plays the sounds of this library. This class plays none; an application can derive one that does.
class SoundManager : public Latest<SoundManager> {
public:
    virtual void PlaySound(const std::string& /*name*/) {}
    virtual void Play3DSound(const std::string& /*name*/, float /*x*/, float /*y*/, float /*z*/) {}
    virtual void PlaySoundByKey(const std::string& /*key*/) {}
    // Null for no sound.
    virtual Text GetDefaultBtnSound() { return nullptr; }
};

}  // namespace Varnis::GUI
