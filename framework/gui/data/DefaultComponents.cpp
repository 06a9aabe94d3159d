#include <algorithm>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/gui/data/UIEditorMeta.h"

namespace Varnis::GUI::Data {

namespace {

// A new component as the editor would write it.
struct Default {
    std::string_view ClassName;
    std::string_view Name;
    int Width, Height;
    std::string Attributes;  // attributes that not all components have
    std::string Layouts;
};

// Elements for a picture that is cut into nine or into four parts.
std::string Nine(std::string_view image, std::string_view element = "layout") {
    return Format("<{0} style='IMAGE_STYLE_ALL_9' clip='8' img='{1}'/>", element, image);
}
std::string Four(std::string_view image, std::string_view element = "layout") {
    return Format("<{0} style='IMAGE_STYLE_BACK_4' clip='1' img='{1}'/>", element, image);
}

const std::vector<Default>& Defaults() {
    using namespace UIEditorMeta;
    const std::string font = " textFont='SourceHanSansCN-Normal,20,0' textColor='FFFFFFFF'";
    const std::string letters = font + " text_anchor='C_C' textBorderColor='FFFFFFFF' textBorderAlpha='0.8'";
    const std::string button = letters + " text='摸我' textDown='别摸' unfocusTextColor='FFFFFFFF'" +
                               " focusTextColor='FFFFFFFF' imageAnchor='C_C'";
    const std::string shadow =
        " text_size='20' text_shadow_x='5' text_shadow_y='5' text_shadow_dcolor='0' text_shadow_alpha='0.8'";
    const std::string background = Nine("Images/background.png"), box = Nine("Images/textBoxBK.png");
    static const auto& all = *new std::vector<Default>{
        {UECanvas_ClassName, "Canvas", 640, 480, "", background},
        {UERoot_ClassName, "Root", 640, 480, "", background},
        {UEButton_ClassName, "Button", 200, 65, button,
         Four("Images/button01.png") + Four("Images/button02.png", "layout_down")},
        {UEToggleButton_ClassName, "ToggleButton", 200, 65, CUtils::ReplaceAll(button, ",20,0", ",20,1"),
         Four("Images/toggleButton01.png") + Four("Images/toggleButton02.png", "layout_down")},
        {UEImageBox_ClassName, "ImageBox", 120, 120, "", Nine("Images/imagebox.png")},
        {UELabel_ClassName, "Label", 200, 48, letters + " text=\"I'm Label!\"",
         Four("Images/background_small.png")},
        {UETextInput_ClassName, "TextInput", 200, 35, font + " Text=\"I'm TextInput!\" isPassword='True'",
         box},
        {UETextInputMultiline_ClassName, "TextInputMultiline", 200, 70,
         " textFont='SourceHanSansCN-Normal,20,0' textColor='F3F72BFF' isPassword='True'"
         " Text=\"I'm TextInputMultiline!\"",
         box},
        {UETextBox_ClassName, "TextBox", 200, 35, shadow + " textColor='FFFFFFFF' Text=\"I'm TextBox\"", box},
        {UETextBoxHtml_ClassName, "TextBoxHtml", 200, 35,
         shadow + " textColor='FF36FCFF' HtmlText=\"I'm TextBoxHtml\"", box},
        {UEFileNode_ClassName, "FileNode", 640, 480, " fileName=''", Nine("")},
        {UEScrollPan_ClassName, "ScrollPan", 630, 390,
         " EnableElasticity='True' EnableScrollH='True' EnableScrollV='True' BorderSize='0'"
         " ShowSlider='True' scroll_fade_time_max='1'",
         Nine("Images/scrollPanBK.png") +
             "<layout_scroll_v style='COLOR' clip='1'/><layout_scroll_h style='COLOR' clip='1'/>"},
        {UEGauge_ClassName, "Gauge", 200, 48, letters + " text='' gaugeMax='100' showPercent='True'",
         Nine("Images/toggleButton01.png") + Nine("Images/toggleButton02.png", "custom_layout_up")},
        {UECheckBox_ClassName, "CheckBox", 200, 35,
         letters + " text=\"I'm CheckBox!\" text_offset_x='40' text_offset_y='5' imageAnchor='C_C'"
                   " imagePathUnchecked='Images/uieditor_uncheckbox.png'"
                   " imagePathChecked='Images/uieditor_checkbox.png'",
         Nine("")},
    };
    return all;
}

}  // namespace

Ref<UIComponentMeta> UIEditorMeta::CreateDefaultComponent(std::string_view tag) {
    const auto& all = Defaults();
    const auto found = std::ranges::find(all, tag, &Default::ClassName);
    const Default& one = found != all.end() ? *found : all.front();
    const auto xml = XmlUtil::FromString(
        Format("<{0} name='{1}' x='0' y='0' z='0' width='{2}' height='{3}' visible='True' userData=''"
               " userTag='0' enable='True' enable_childs='True'{4}>{5}</{0}>",
               one.ClassName, one.Name, one.Width, one.Height, one.Attributes, one.Layouts));
    const auto component = CreateFromXml(xml);
    // Reading skips empty attributes, so the texts are null until here.
    for (const FieldInfo* const field : component->GetType().Fields())
        if (Text* const text = PlaceIn<Text>(static_cast<Object*>(component.Get()), *field))
            if (text->IsNull()) *text = "";
    component->GuidData = nullptr;  // the editor gives it one
    return component;
}

void UIComponentMeta::Clone(const UIComponentMeta& meta) {
    const Object* const from = &meta;
    Object* const to = this;
    for (const TypeInfo* type = &GetType(); type != nullptr; type = type->Base()) {
        if (!type->IsAssignableFrom(meta.GetType())) continue;
        for (const FieldInfo& field : type->OwnFields()) {
            const Value value = field.Get(from);
            if (field.Type() == TypeOf<UILayoutMeta>()) {
                if (!value.IsNull()) field.Set(to, MakeRef<UILayoutMeta>(*value.As<Ref<UILayoutMeta>>()));
            } else if (field.Type().Kind() != TypeKind::List) {
                field.Set(to, value);
            }
        }
    }
    if (meta.Childs == nullptr) return;
    for (const auto& child : *meta.Childs) {
        if (child == nullptr || !UIEditorMeta::IsComponent(child->ClassName)) continue;
        const auto copy = UIEditorMeta::CreateComponent(child->ClassName);
        copy->Clone(*child);
        Childs->Add(copy);
    }
}

}  // namespace Varnis::GUI::Data
