#pragma once

#include "framework/gui/Latest.h"
#include "framework/gui/text/AttributedStringDecoder.h"
#include "framework/gui/text/RichTextLayer.h"

namespace Varnis::GUI {

// Where the runtime gets its texts from, so that an application can have its own kind.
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

// Where it asks for sounds. This one plays none.
class SoundManager : public Latest<SoundManager> {
public:
    virtual void PlaySound(const std::string& /*name*/) {}
    virtual void Play3DSound(const std::string& /*name*/, float /*x*/, float /*y*/, float /*z*/) {}
    virtual void PlaySoundByKey(const std::string& /*key*/) {}
    // Null when there is none.
    virtual Text GetDefaultBtnSound() { return nullptr; }
};

}  // namespace Varnis::GUI
