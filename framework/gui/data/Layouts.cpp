#include <charconv>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/util/Guid.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/gui/data/UIEditorMeta.h"
#include "framework/io/Properties.h"
#include "framework/io/xml/XmlNodes.h"

namespace Varnis::GUI::Data {

namespace {

void Parse(std::string_view text, Text& value) {
    value = text;
}
void Parse(std::string_view text, bool& value) {
    text = CUtils::Trim(text);
    value = CUtils::StringEqualsIgnoreCase(text, "true");
    if (!value && !CUtils::StringEqualsIgnoreCase(text, "false")) throw FormatException();
}
template <class T>
void Parse(std::string_view text, T& value) {
    if constexpr (std::is_enum_v<T>) {
        value = ParseEnum(TypeOf<T>(), text, true).template As<T>();
    } else {
        value = ParseNumber<T>(text);
    }
}

// The attributes of an element that the editor has written.
class Element {
public:
    explicit Element(const pugi::xml_node& node) : node_(node) {}

    // Skips an empty attribute and returns false.
    template <class T>
    bool Read(const char* name, T& field) const {
        const std::string_view text = node_.attribute(name).value();
        if (!text.empty()) Parse(text, field);
        return !text.empty();
    }
    // A missing attribute is an error.
    template <class T>
    void Need(const char* name, T& field) const {
        const pugi::xml_attribute attribute = node_.attribute(name);
        if (attribute.empty())
            throw FormatException(std::string(node_.name()) + " has no attribute " + name + ".");
        Parse(attribute.value(), field);
    }
    // An empty attribute gives an empty text, a missing one null.
    void Keep(const char* name, Text& field) const {
        const pugi::xml_attribute attribute = node_.attribute(name);
        field = attribute.empty() ? Text() : Text(attribute.value());
    }
    void Hex(const char* name, std::uint32_t& field) const {
        const std::string_view text = CUtils::Trim(node_.attribute(name).value());
        if (text.empty()) return;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), field, 16);
        if (error != std::errc() || end != text.data() + text.size()) throw FormatException();
    }
    // "SourceHanSansCN-Normal,20,0"
    void Font(Text& name, std::int32_t& size, TextStyle& style) const {
        const std::string_view text = node_.attribute("textFont").value();
        if (text.empty()) return;
        const auto parts = CUtils::Split(text, ',');
        if (parts.size() < 3) throw FormatException("A font has a name, a size and a style.");
        name = parts[0];
        size = ParseNumber<std::int32_t>(parts[1]);
        style = static_cast<TextStyle>(ParseNumber<std::int32_t>(parts[2]));
    }
    void Layout(const char* name, Ref<UILayoutMeta>& field) const {
        const pugi::xml_node child = XmlUtil::FindChild(node_, name);
        if (child.empty()) return;
        field = MakeRef<UILayoutMeta>();
        field->DecodeFromXML(child);
    }

private:
    pugi::xml_node node_;
};

}  // namespace

void UILayoutMeta::DecodeFromXML(const pugi::xml_node& e) {
    const Element element(e);
    // Upper and lower case matter for these two, and an unknown `trans` leaves the picture unturned.
    const std::string_view style = e.attribute("style").value(), trans = e.attribute("trans").value();
    if (!style.empty()) Style = ParseEnum(TypeOf<UILayoutStyle>(), style).As<UILayoutStyle>();
    std::int32_t number = 0;
    if (const EnumMember* const member = TypeOf<Display::Trans>().MemberOf(trans)) {
        Trans = static_cast<Display::Trans>(member->Number);
    } else if (TryParseNumber(trans, number)) {
        Trans = static_cast<Display::Trans>(number);
    }
    element.Hex("bgc", BackColorARGB);
    element.Hex("bdc", BorderColorARGB);
    element.Read("border", BorderSize);
    if (element.Read("clip", ClipL)) ClipR = ClipT = ClipB = ClipL;
    if (Text clips; element.Read("clip4", clips)) {
        const auto parts = CUtils::Split(clips, ',');
        if (parts.size() < 4) throw FormatException("A picture has four edges.");
        std::int32_t* const edges[] = {&ClipL, &ClipR, &ClipT, &ClipB};
        for (std::size_t i = 0; i < 4; ++i) *edges[i] = ParseNumber<std::int32_t>(parts[i]);
    }
    element.Read("repeat", Repeat);
    element.Read("img", ImageName);
    element.Read("atlas", AtlasName);
    element.Read("sprite", SpriteName);
}

UIComponentMeta::~UIComponentMeta() {
    if (!Childs) return;
    for (const Ref<UIComponentMeta>& child : *Childs)
        if (child && child->Parent == this) child->Parent = nullptr;
}

void UIComponentMeta::DecodeFromXML(const pugi::xml_node& e) {
    const Element element(e);
    ClassName = e.name();
    element.Need("name", EditorName);
    element.Need("x", X);
    element.Need("y", Y);
    element.Need("z", Z);
    element.Need("width", Width);
    element.Need("height", Height);
    element.Need("visible", Visible);
    element.Need("userData", UserData);
    element.Need("userTag", UserTag);
    element.Layout("layout", Layout);
    element.Layout("disable_layout", DisableLayout);
    element.Need("enable", Enable);
    element.Need("enable_childs", EnableChilds);
    element.Read("uiAnchor", EditorAnchor);
    element.Read("Attributes", Attributes);
    XmlUtil::ForEachChilds(XmlUtil::FindChild(e, "childs"), [this](const pugi::xml_node& child) {
        if (child.type() != pugi::node_element) return;
        const Ref<UIComponentMeta> one = UIEditorMeta::CreateFromXml(child);
        one->Parent = this;
        Childs->Add(one);
    });
    if (!element.Read("guid", GuidData)) GuidData = CUtils::NewGuid();
    EnableLock = e.attribute("lock").value() == std::string_view("true");
}

Text UIComponentMeta::GetAttribute(std::string_view key) const {
    return Properties::ParseText(Attributes).Get(key);
}

Ref<UIComponentMeta> UIComponentMeta::FindChild(const VisitorRef<const UIComponentMeta&>& select,
                                                bool recursive) const {
    if (!Childs) return nullptr;
    for (const Ref<UIComponentMeta>& child : *Childs)
        if (child && select(*child)) return child;
    for (const Ref<UIComponentMeta>& child : *Childs)
        if (recursive && child)
            if (const auto found = child->FindChild(select, true)) return found;
    return nullptr;
}

void UEImageBoxMeta::DecodeFromXML(const pugi::xml_node& e) {
    UIComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Read("imagePath", imagePath);
    element.Read("imageAtlas", imageAtlas);
    element.Read("UIAssetPath", UIAssetPath);
    element.Read("x_rotate", x_rotate);
    element.Read("x_scaleX", x_scaleX);
    element.Read("x_scaleY", x_scaleY);
}

void UETextInputBaseMeta::DecodeFromXML(const pugi::xml_node& e) {
    UIComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Read("Text", Text);
    element.Font(textFontName, textFontSize, textFontStyle);
    element.Read("textFontSize", textFontSize);
    element.Hex("textColor", textColor);
    element.Read("isPassword", isPassword);
}

void UETextBoxBaseMeta::DecodeFromXML(const pugi::xml_node& e) {
    UIComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Read("text_size", text_size);
    element.Hex("textColor", textColor);
    element.Read("text_shadow_x", text_shadow_x);
    element.Read("text_shadow_y", text_shadow_y);
    element.Hex("text_shadow_dcolor", text_shadow_dcolor);
    element.Read("text_shadow_alpha", text_shadow_alpha);
}

void UETextBoxMeta::DecodeFromXML(const pugi::xml_node& e) {
    UETextBoxBaseMeta::DecodeFromXML(e);
    Element(e).Keep("Text", Text);
}

void UETextBoxHtmlMeta::DecodeFromXML(const pugi::xml_node& e) {
    UETextBoxBaseMeta::DecodeFromXML(e);
    Element(e).Keep("HtmlText", HtmlText);
}

void UEFileNodeMeta::DecodeFromXML(const pugi::xml_node& e) {
    UIComponentMeta::DecodeFromXML(e);
    Element(e).Need("fileName", fileName);
}

void UEScrollPanMeta::DecodeFromXML(const pugi::xml_node& e) {
    UIComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Need("EnableElasticity", EnableElasticity);
    element.Need("EnableScrollH", EnableScrollH);
    element.Need("EnableScrollV", EnableScrollV);
    element.Need("BorderSize", BorderSize);
    element.Need("ShowSlider", ShowSlider);
    element.Need("scroll_fade_time_max", scroll_fade_time_max);
    element.Layout("layout_scroll_v", layout_scroll_v);
    element.Layout("layout_scroll_h", layout_scroll_h);
}

void UETextComponentMeta::DecodeFromXML(const pugi::xml_node& e) {
    UIComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Keep("text", text);
    element.Read("text_anchor", text_anchor);
    element.Font(textFontName, textFontSize, textFontStyle);
    element.Read("textFontSize", textFontSize);
    element.Hex("textColor", textColor);
    element.Hex("textBorderColor", textBorderColor);
    element.Read("textBorderAlpha", textBorderAlpha);
    element.Read("text_offset_x", text_offset_x);
    element.Read("text_offset_y", text_offset_y);
    element.Read("ImageFont", ImageFont);
}

void UEGaugeMeta::DecodeFromXML(const pugi::xml_node& e) {
    UETextComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Read("gaugeMax", gaugeMax);
    element.Read("gaugeMin", gaugeMin);
    element.Read("gaugeValue", gaugeValue);
    element.Read("render_orientation", render_orientation);
    element.Read("showPercent", showPercent);
    element.Layout("custom_layout_up", custom_layout_up);
}

void UECheckBoxMeta::DecodeFromXML(const pugi::xml_node& e) {
    UETextComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Read("checked", is_checked);
    if (!element.Read("imageAtlasUnchecked", imageAtlasUnchecked))
        element.Read("imagePathUnchecked", imagePathUnchecked);
    if (!element.Read("imageAtlasChecked", imageAtlasChecked))
        element.Read("imagePathChecked", imagePathChecked);
    element.Read("imageAnchor", imageAnchor);
    element.Read("imageOffsetX", imageOffsetX);
    element.Read("imageOffsetY", imageOffsetY);
}

void UEButtonMeta::DecodeFromXML(const pugi::xml_node& e) {
    UIComponentMeta::DecodeFromXML(e);
    const Element element(e);
    element.Layout("layout_down", layout_down);
    element.Keep("text", text);
    element.Keep("textDown", textDown);
    element.Read("text_anchor", text_anchor);
    element.Font(textFontName, textFontSize, textFontStyle);
    element.Read("textSize", textFontSize);
    element.Hex("unfocusTextColor", unfocusTextColor);
    element.Hex("focusTextColor", focusTextColor);
    element.Hex("textBorderColor", textBorderColor);
    element.Read("textBorderAlpha", textBorderAlpha);
    element.Read("text_offset_x", text_offset_x);
    element.Read("text_offset_y", text_offset_y);
    if (!element.Read("imageAtlasUp", imageAtlasUp)) element.Read("imageTextUp", imageTextUp);
    if (!element.Read("imageAtlasDown", imageAtlasDown)) element.Read("imageTextDown", imageTextDown);
    element.Read("imageAnchor", imageAnchor);
    element.Read("imageOffsetX", imageOffsetX);
    element.Read("imageOffsetY", imageOffsetY);
}

void UEToggleButtonMeta::DecodeFromXML(const pugi::xml_node& e) {
    UEButtonMeta::DecodeFromXML(e);
    Element(e).Read("isChecked", isChecked);
}

}  // namespace Varnis::GUI::Data
