#include <gtest/gtest.h>
#include <sstream>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Utf16.h"
#include "framework/gui/data/AnchorTool.h"
#include "framework/gui/data/UIEditorMeta.h"

namespace Varnis::GUI::Data {
namespace {

std::string Tag(const std::string& kind, const std::string& attributes, const std::string& inside = "") {
    const std::string name = "com.Zemo.studio.ui.edit.gui." + kind;
    return "<" + name +
           " name='n' x='1' y='2' z='0' width='3' height='4' visible='True' userData='' userTag='0' "
           "enable='true' "
           "enable_childs='true' " +
           attributes + ">" + inside + "</" + name + ">";
}
Ref<UIComponentMeta> Read(const std::string& xml) {
    return UIEditorMeta::CreateFromXml(XmlUtil::FromString(xml));
}

const std::string EveryKind = Tag(
    "UERoot", "uiAnchor='center' Attributes='a=1&#10;b=2'",
    "<layout style='IMAGE_STYLE_ALL_9' clip='3' clip4='1,2,3,4' img='a.png' bgc='80FF0000' "
    "trans='up'/><childs>" +
        Tag("UEButton", "textFont='Sans,20,3' textSize='22' text='' imageAtlasUp='x' imageTextUp='y'",
            "<layout_down style='COLOR'/>") +
        Tag("UEToggleButton", "isChecked='true'") + Tag("UEImageBox", "x_rotate='0.5'") +
        Tag("UELabel", "text_anchor='R_T'") +
        Tag("UECanvas", "", "<childs>" + Tag("UELabel", "text='deep'") + "</childs>") +
        Tag("UETextInput", "textColor='FFFFFFFF'") + Tag("UETextBox", "Text='t'") +
        Tag("UETextBoxHtml", "HtmlText='h'") + Tag("UEFileNode", "fileName='f'") +
        Tag("UEScrollPan",
            "EnableElasticity='true' EnableScrollH='true' EnableScrollV='false' BorderSize='1' "
            "ShowSlider='true' scroll_fade_time_max='1'") +
        Tag("UEGauge", "gaugeMax='100' render_orientation='RIGTH_2_LEFT'") +
        Tag("UECheckBox", "checked='true'") + Tag("UETextInputMultiline", "isPassword='true'") + "</childs>");

}  // namespace

TEST(UIEditorMetaTest, ReadsXml) {
    const auto root = Read(EveryKind);
    EXPECT_EQ(UIAnchor::CENTER, root->EditorAnchor);
    EXPECT_EQ("2", root->GetAttribute("b"));
    EXPECT_TRUE(root->GetAttribute("c").IsNull());
    const UILayoutMeta& layout = *root->Layout;
    EXPECT_EQ(UILayoutStyle::IMAGE_STYLE_ALL_9, layout.Style);
    EXPECT_EQ(2, layout.ClipR);
    EXPECT_EQ(0x80FF0000, layout.BackColorARGB);
    EXPECT_EQ(Display::Trans::TRANS_NONE, layout.Trans);
    EXPECT_EQ(nullptr, root->DisableLayout);

    ASSERT_EQ(13, root->Childs->Count());
    const auto button = (*root->Childs)[0].Cast<UETextButtonMeta>();
    EXPECT_EQ(22, button->textFontSize);
    EXPECT_EQ(TextStyle::BoldAndItalic, button->textFontStyle);
    EXPECT_EQ("x", button->imageAtlasUp);
    EXPECT_TRUE(button->imageTextUp.IsNull());
    EXPECT_TRUE(button->textDown.IsNull());
    EXPECT_FALSE(button->text.IsNull());
    EXPECT_EQ(UILayoutStyle::COLOR, button->layout_down->Style);
    EXPECT_EQ(root.Get(), button->Parent);
}

TEST(UIEditorMetaTest, FindsChildren) {
    const auto root = Read(EveryKind);
    EXPECT_EQ((*root->Childs)[0], root->FindChildByName("n", true));
    EXPECT_EQ(nullptr, root->FindChildByName("m", true));
    EXPECT_EQ((*root->Childs)[3], root->FindChildByName<UELabelMeta>("n", false));
    const auto isDeep = [](const UELabelMeta& label) { return label.text == "deep"; };
    EXPECT_EQ(nullptr, root->FindChildAs<UELabelMeta>(isDeep, false));
    const auto label = root->FindChildAs<UELabelMeta>(isDeep, true);
    ASSERT_TRUE(label);
    EXPECT_EQ((*root->Childs)[4].Get(), label->Parent);
    const auto alone = Read(EveryKind)->FindChildByName("n", true);
    EXPECT_EQ(nullptr, alone->Parent) << "it is gone";
}

TEST(UIEditorMetaTest, AnchorsAreSides) {
    using namespace AnchorTool;
    const auto number = [](Display::Anchor anchor) { return static_cast<int>(anchor); };
    EXPECT_EQ(12, number(FromString("R_T")));
    EXPECT_EQ(18, number(FromString("C")));
    const int expected[] = {9, 10, 12, 17, 18, 20, 33, 34, 36, 18};
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(expected[i], number(FromTextAnchor(static_cast<TextAnchor>(i)))) << i;
}

TEST(UIEditorMetaTest, BeginsAndCopiesComponents) {
    const auto component = [](const std::string& kind) {
        return UIEditorMeta::CreateDefaultComponent("com.Zemo.studio.ui.edit.gui." + kind);
    };
    const auto button = component("UEToggleButton").Cast<UEToggleButtonMeta>();
    EXPECT_EQ("ToggleButton", button->EditorName);
    EXPECT_EQ(65, button->Height);
    EXPECT_EQ("别摸", button->textDown);
    EXPECT_EQ(TextStyle::Bold, button->textFontStyle);
    EXPECT_EQ("Images/toggleButton02.png", button->layout_down->ImageName);
    EXPECT_EQ("", button->imageAtlasUp);
    EXPECT_EQ("Canvas", UIEditorMeta::CreateDefaultComponent("nothing")->EditorName);

    // Clone copies all fields from a component of the same class, and the common fields from any other.
    const auto screen = Read(EveryKind);
    const auto copy = component("UERoot");
    copy->Layout = nullptr;
    copy->Clone(*screen);
    EXPECT_EQ(UIEditorMeta::SaveToBin(screen), UIEditorMeta::SaveToBin(copy));
    EXPECT_NE(copy->Layout, screen->Layout);
    const auto label = component("UELabel").Cast<UELabelMeta>();
    label->Clone(*button);
    EXPECT_EQ("ToggleButton", label->EditorName);
    EXPECT_EQ("I'm Label!", label->text);
    for (const auto& child : *screen->Childs)
        EXPECT_EQ(component(child->ClassName.Str().substr(28))->ClassName, child->ClassName);
}

TEST(UIEditorMetaTest, ReadsItsOwnBytes) {
    const auto bytes = UIEditorMeta::SaveToBin(Read(EveryKind));
    const auto copy = UIEditorMeta::CreateFromBin(bytes);
    EXPECT_EQ(bytes, UIEditorMeta::SaveToBin(copy));
    for (int i = 0; i < copy->Childs->Count(); ++i) {
        EXPECT_EQ(&Read(EveryKind)->Childs->operator[](i)->GetType(), &(*copy->Childs)[i]->GetType());
        EXPECT_EQ(copy.Get(), (*copy->Childs)[i]->Parent);
    }
    // First a file that is cut off, then two with bytes that have no meaning.
    EXPECT_THROW(UIEditorMeta::CreateFromBin(std::span(bytes).first(bytes.size() - 1)), Exception);
    EXPECT_EQ(nullptr, UIEditorMeta::CreateFromBin(std::vector<std::uint8_t>{255, 255, 255, 255}));
    EXPECT_THROW(UIEditorMeta::CreateFromBin(std::vector<std::uint8_t>{99, 0, 0, 0}), Exception);
}

TEST(UIEditorMetaTest, OnlyTheEditorsFilesHaveGuidsAndLocks) {
    const auto locked = Read(Tag("UERoot", "guid='g' lock='true'"));
    const auto plain = Read(Tag("UERoot", "lock='True'"));
    EXPECT_FALSE(plain->EnableLock);
    EXPECT_EQ(36u, plain->GuidData.Str().size());
    const auto copy = [&] { return UIEditorMeta::CreateFromBin(UIEditorMeta::SaveToBin(locked)); };
    UIComponentMeta::UIEditorRunTime = true;
    const auto whole = copy();
    UIComponentMeta::UIEditorRunTime = false;
    EXPECT_EQ("g", whole->GuidData);
    EXPECT_TRUE(whole->EnableLock);
    EXPECT_TRUE(copy()->GuidData.IsNull());
}

TEST(UIEditorMetaTest, RefusesWhatTheEditorDoesNotWrite) {
    const std::string broken[] = {
        "<com.Zemo.studio.ui.edit.gui.UERoot/>",
        Tag("UERoot", "uiAnchor='middle'"),
        Tag("UERoot", "", "<layout style='color'/>"),
        Tag("UERoot", "", "<layout clip4='1,2,3'/>"),
        Tag("UERoot", "", "<layout bgc='red'/>"),
        Tag("UEButton", "textFont='Sans,20'"),
        Tag("UEGauge", "gaugeMax='much'"),
        Tag("UEScrollPan", ""),
    };
    for (const std::string& xml : broken) EXPECT_THROW(Read(xml), Exception) << xml;
    const auto unknown = Read(Tag("UEWheel", ""));
    EXPECT_EQ("com.Zemo.studio.ui.edit.gui.UEWheel", unknown->ClassName);
    EXPECT_EQ(&TypeOf<UECanvasMeta>(), &unknown->GetType());
}

TEST(UIEditorMetaTest, ConvertsAFolderAndKeepsWhatWasGood) {
    const std::filesystem::path folder = "layouts";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "in");
    const auto write = [&](const char* name, const std::string& text) {
        IO::ReplaceFile(folder / name, BytesOf(text));
    };
    write("in/a.gui.xml", Tag("UERoot", ""));
    write("b.gui.xml", Tag("UECanvas", ""));
    write("c.gui.xml", "<com.Zemo.studio.ui.edit.gui.UERoot/>");
    write("c.gui.bin", "good");
    write("d.gui.xml", "<");
    write("e.xml", "<");
    std::ostringstream report;
    EXPECT_FALSE(UIEditorMeta::ConvertXML(folder, report));
    EXPECT_EQ(UIEditorMeta::SaveToBin(Read(Tag("UERoot", ""))), IO::ReadAllBytes(folder / "in/a.gui.bin"));
    EXPECT_FALSE(std::filesystem::exists(folder / "b.gui.bin"));
    EXPECT_EQ("good", AsText(IO::ReadAllBytes(folder / "c.gui.bin")));
    EXPECT_NE(std::string::npos, report.str().find("b.gui.xml -> b.gui.bin OK!\n"));
    EXPECT_EQ(std::string::npos, report.str().find("d.gui.bin OK!"));
    EXPECT_TRUE(UIEditorMeta::ConvertXML(folder / "in", report));
    std::filesystem::remove_all(folder);
}

TEST(UIEditorMetaTest, AToolConvertsInItsOwnWay) {
    const std::filesystem::path folder = "projects";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "out");
    for (const char* const name : {"a.cpj", "out/a.xml", "out/b.xml", "out/c.gui.xml"})
        IO::ReplaceFile(folder / name, BytesOf("<project/>"));
    std::ostringstream report;
    EXPECT_TRUE(UIEditorMeta::ConvertCPJ(folder, report) && UIEditorMeta::TestCPJ(folder, report));
    EXPECT_TRUE(report.str().ends_with("a.xml -> a.bin OK!\n")) << report.str();

    std::string taken;
    const auto take = [&](const std::filesystem::path& xml, const std::filesystem::path& bin) {
        taken += xml.filename().string() + " " + bin.filename().string() + " ";
        IO::ReplaceFile(bin, BytesOf("broken"));
        return true;
    };
    UIEditorMeta::TryConvertCPJ = UIEditorMeta::TryConvertGUI = take;
    report.str("");
    EXPECT_TRUE(UIEditorMeta::ConvertCPJ(folder, report) && UIEditorMeta::ConvertXML(folder, report));
    UIEditorMeta::TryConvertCPJ = UIEditorMeta::TryConvertGUI = nullptr;
    EXPECT_EQ("a.xml a.bin c.gui.xml c.gui.bin ", taken);
    EXPECT_EQ("", report.str());
    EXPECT_FALSE(UIEditorMeta::TestCPJ(folder, report));
    std::filesystem::remove_all(folder);
}

}  // namespace Varnis::GUI::Data
