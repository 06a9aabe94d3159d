#include "framework/uikit/RootFrames.h"
#include "framework/uikit/text/TextInput.h"
#include "platform/engine/Application.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

using ::Window::Key;

constexpr const char* Form = R"(Size: 800 600
Children:
  name: component
    Item: field
    At: 100 100
  notice: input
    At: 100 300
    Size: 200 200
    Style: body
    Fit: wrap
    Align: left top
  password: input
    At: 100 200
    Size: 400 60
    Style: body
    Password: yes
)";
constexpr const char* NameField = R"(Size: 400 60
Controllers:
  input: rest typing
Children:
  content: input
    Size: 400 60
    Style: body
    Prompt: [color=#cccccc]Name[/color]
    Longest: 8
)";

class TextInputTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"form.txt", Form}, {"field.txt", NameField}});
        form = Show("form");
        name = form->Child<TextInput>("name/content");
    }
    void Strike(std::initializer_list<Key> keys) {
        for (const Key key : keys) root->Hear(::Window::KeyChange{.key = key, .isDown = true, .label = key});
        for (const Key key : keys) root->Hear(::Window::KeyChange{.key = key, .label = key});
    }

    Ref<Component> form;
    Ref<TextInput> name;
    Story story;
};

TEST_F(TextInputTest, ATapBeginsAndEndsTyping) {
    name->On(Events::Changed).Add(story.Tells("changed"));
    name->On(Events::FocusLost).Add(story.Tells("focus lost"));
    EXPECT_FALSE(root->CaretOnScreen());
    player.Tap("name/content");
    EXPECT_EQ(form->Child<Component>("name")->Controller("input")->SelectedPage(), "typing");
    ASSERT_TRUE(root->CaretOnScreen());
    const float left = root->CaretOnScreen()->X;
    player.Type("一丁");
    EXPECT_EQ(name->Text(), "一丁");
    EXPECT_NEAR(root->CaretOnScreen()->X, left + name->TextSize().X, 0.1);
    name->SetText("by code");
    player.TapAt({700, 20});
    EXPECT_FALSE(root->CaretOnScreen());
    EXPECT_EQ(form->Child<Component>("name")->Controller("input")->SelectedPage(), "rest");
    EXPECT_EQ(story.Take(), (Lines{"changed", "focus lost"}));
}

TEST_F(TextInputTest, LengthCountsUtf16UnitsAndCutsNoCharacter) {
    player.Tap("name/content");
    player.Type("1234567");
    player.Type("\xF0\x9F\x98\x80");  // takes two units, but only one is left
    EXPECT_EQ(name->Text(), "1234567");
    player.Type("一丁");
    EXPECT_EQ(name->Text(), "1234567一");
    name->Select({0, 7});
    player.Type("\xF0\x9F\x98\x80");
    EXPECT_EQ(name->Text(), "\xF0\x9F\x98\x80一");
}

TEST_F(TextInputTest, KeysMoveSelectAndErase) {
    player.Tap("name/content");
    const struct {
        std::initializer_list<std::initializer_list<Key>> Keys;
        const char* Text;
    } cases[] = {
        {{{Key::Backspace}}, "a一b"},
        {{{Key::Left}, {Key::Left}, {Key::Backspace}}, "abc"},
        {{{Key::Home}, {Key::Delete}, {Key::Delete}}, "bc"},
        {{{Key::LeftShift, Key::Left, Key::Left}, {Key::Delete}}, "a一"},
        {{{Key::LeftControl, Key::A}, {Key::Backspace}}, ""},
        {{{Key::LeftControl, Key::A}, {Key::Left}, {Key::Delete}}, "一bc"},
        {{{Key::LeftShift, Key::Home}, {Key::LeftControl, Key::X}, {Key::LeftControl, Key::V, Key::V}},
         "a一bca一bc"},
        {{{Key::Backspace}, {Key::Escape}, {Key::Backspace}}, "a一b"},
    };
    for (const auto& [keys, text] : cases) {
        root->SetFocus(name);
        name->SetText("a一bc");
        for (const auto& struck : keys) Strike(struck);
        EXPECT_EQ(name->Text(), text);
    }
}

// Whatever the player types with one key, one Backspace removes.
TEST_F(TextInputTest, APictureOfSeveralCharactersIsOneForWhoWrites) {
    player.Tap("name/content");
    name->SetLongestText(20);
    for (const std::string picture : {"👋🏽", "❤️", "👩‍🚀", "🇫🇷", "1️⃣", "e\u0301"}) {
        name->SetText("a" + picture + "b");
        Strike({Key::Left, Key::Backspace});
        EXPECT_EQ(name->Text(), "ab") << picture;
        player.Type(picture);
        Strike({Key::Left, Key::Delete});
        EXPECT_EQ(name->Text(), "ab") << picture;
    }
    name->SetText("🇫🇷🇩🇪");
    Strike({Key::Backspace});
    EXPECT_EQ(name->Text(), "🇫🇷");
    // Only a part of it would fit.
    name->SetLongestText(6);
    player.Type("👋🏽");
    EXPECT_EQ(name->Text(), "🇫🇷");
}

TEST_F(TextInputTest, AFingerThatTremblesReplacesNoLetter) {
    const auto touch = [&](::Window::FingerPhase phase, float x) {
        player.Touch(phase, name->ToScreen({x, 30}));
    };
    for (int x = 10; x < 100; x += 10) {
        name->SetText("abcdef");
        const auto from = static_cast<float>(x);
        touch(::Window::FingerPhase::Began, from);
        touch(::Window::FingerPhase::Moved, from + 8);
        touch(::Window::FingerPhase::Ended, from + 8);
        player.Type("-");
        EXPECT_EQ(name->Text().size(), 7U) << name->Text();
    }
    // An input method may have its last word while the finger is down.
    name->SetText("abcdef");
    root->Hear(::Window::TextUnfinished{.beforeCaret = "g"});
    touch(::Window::FingerPhase::Began, 10);
    player.Type("g");
    touch(::Window::FingerPhase::Moved, 12);
    touch(::Window::FingerPhase::Ended, 12);
    player.Type("-");
    EXPECT_EQ(name->Text(), "abcdefg-");
    // One that moves further selects.
    touch(::Window::FingerPhase::Began, 0);
    touch(::Window::FingerPhase::Moved, 390);
    player.Type("-");
    EXPECT_EQ(name->Text(), "-");
}

// Without the focus, one sees where a long text begins.
TEST_F(TextInputTest, TheCaretComesToTheLetterThatOneTaps) {
    name->SetLongestText(60);
    name->SetText(std::string(50, 'a'));
    player.TapAt(name->ToScreen({4, 30}));
    player.Type("-");
    EXPECT_EQ(name->Text().find('-'), 0U);
}

TEST_F(TextInputTest, ControlMovesByWords) {
    root->SetFocus(name);
    name->SetText("one two");
    Strike({Key::LeftControl, Key::Left});
    Strike({Key::Delete});
    EXPECT_EQ(name->Text(), "one wo");
    Strike({Key::LeftControl, Key::Backspace});
    EXPECT_EQ(name->Text(), "wo");
}

TEST_F(TextInputTest, UnfinishedTextStandsAtTheCaretAndIsNoPartOfIt) {
    player.Tap("name/content");
    player.Type("ab");
    Strike({Key::Left});
    const float left = root->CaretOnScreen()->X, width = name->TextSize().X;
    root->Hear(::Window::TextUnfinished{"ni", "hao"});
    EXPECT_EQ(name->Text(), "ab");
    EXPECT_GT(name->TextSize().X, width + 40);
    EXPECT_GT(root->CaretOnScreen()->X, left + 10);
    // While a text is unfinished, the input method handles these keys.
    Strike({Key::Backspace});
    root->Hear(::Window::TextTyped{"你好"});
    root->Hear(::Window::TextUnfinished{});
    EXPECT_EQ(name->Text(), "a你好b");
}

TEST_F(TextInputTest, UnfinishedTextStaysWhenSheTapsElsewhere) {
    player.Tap("name/content");
    player.Type("ab");
    const float width = name->TextSize().X;
    name->SetKeepsUnfinished(true);
    root->Hear(::Window::TextUnfinished{"hao", ""});
    root->SetFocus(nullptr);
    EXPECT_EQ(name->Text(), "ab");
    EXPECT_GT(name->TextSize().X, width + 20);
    name->Clear();
    EXPECT_EQ(name->Text(), "hao");
    player.Tap("name/content");
    root->Hear(::Window::TextUnfinished{"ni", ""});
    root->SetFocus(nullptr);
    root->SetFocus(name);
    EXPECT_EQ(name->Text().size(), 5U);
    name->SetKeepsUnfinished(false);
    root->Hear(::Window::TextUnfinished{"ma", ""});
    root->SetFocus(nullptr);
    EXPECT_EQ(name->Text().size(), 7U);
}

// Whoever hears of it may give the field the focus again, for the next text.
TEST_F(TextInputTest, AHeldKeyEntersTheTextOnce) {
    int times = 0;
    name->On(TextInput::Entered).Add([&] {
        ++times;
        root->SetFocus(name);
    });
    player.Tap("name/content");
    for (const bool isRepeat : {false, true, true})
        root->Hear(::Window::KeyChange{.key = Key::Return, .isDown = true, .isRepeat = isRepeat});
    EXPECT_EQ(times, 1);
}

TEST_F(TextInputTest, PasswordsShowDotsAndAreNotCopied) {
    const auto password = form->Child<TextInput>("password");
    player.Tap("password");
    player.Type("iiii");
    const float width = password->TextSize().X;
    Strike({Key::LeftControl, Key::A});
    Strike({Key::LeftControl, Key::X});
    EXPECT_EQ(root->Clipboard().Text(), "");
    EXPECT_EQ(password->Text(), "iiii");
    player.Type("MMMM");
    EXPECT_EQ(password->TextSize().X, width);
}

TEST_F(TextInputTest, SeveralLinesScrollWithTheCaret) {
    const auto notice = form->Child<TextInput>("notice");
    player.Tap("notice");
    for (int line = 0; line < 9; ++line) {
        player.Type("abc");
        Strike({Key::Return});
    }
    EXPECT_EQ(notice->Text().size(), 36u);
    const Rectangle field(100, 300, 200, 200);
    EXPECT_TRUE(field.Contains(*root->CaretOnScreen()));
    const float below = root->CaretOnScreen()->Y;
    Strike({Key::Up, Key::Up});
    EXPECT_LT(root->CaretOnScreen()->Y, below - 60);
    for (int line = 0; line < 7; ++line) Strike({Key::Up});
    EXPECT_EQ(notice->Selection().End, 0u);
    EXPECT_TRUE(field.Contains(*root->CaretOnScreen()));
}

TEST_F(TextInputTest, AWindowLendsItsKeyboardAndItsClipboard) {
    using namespace std::chrono_literals;
    const auto window = std::make_shared<::Window::ScriptedWindow>(::Window::Screen{.size = {1920, 1080}});
    Engine::Application application({.window = window});
    const RootFrames frames(root);
    const auto step = [&] {
        for (int frame = 0; frame < 3; ++frame) application.Loop().Step(16ms);
    };
    window->Tap({120, 1080 - 130});
    step();
    ASSERT_TRUE(window->IsTyping());
    const auto caret = window->Caret();
    // The caret lies inside the field. The window counts from the bottom.
    EXPECT_GE(caret.Top(), 1080 - 160);
    EXPECT_LE(caret.Bottom(), 1080 - 100);
    window->Type("一丁");
    step();
    EXPECT_EQ(name->Text(), "一丁");
    EXPECT_GT(window->Caret().Left(), caret.Left() + 40);
    window->SetClipboard("!");
    window->Press(Key::LeftControl);
    window->Arrive(::Window::KeyChange{.key = Key::V, .isDown = true, .label = Key::V});
    step();
    EXPECT_EQ(name->Text(), "一丁!");
    window->Tap({1900, 20});
    step();
    EXPECT_FALSE(window->IsTyping());
}

TEST_F(TextInputTest, AHiddenOrRemovedInputHasNoKeyboard) {
    player.Tap("name/content");
    player.Type("12");
    form->SetVisible(false);
    EXPECT_FALSE(root->CaretOnScreen());
    EXPECT_THROW(player.Type("nobody sees it"), Varnis::InvalidOperationException);
    Strike({Key::Backspace});
    EXPECT_EQ(name->Text(), "12");
    form->SetVisible(true);
    EXPECT_TRUE(root->CaretOnScreen());
    form->RemoveFromParent();
    EXPECT_FALSE(root->Focus());
    root->AddChild(form);
    EXPECT_FALSE(root->CaretOnScreen());
}

}  // namespace
}  // namespace Kui
