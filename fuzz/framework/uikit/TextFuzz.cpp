#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iterator>

#include "framework/core/util/Utf16.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/text/TextInput.h"

namespace {

using namespace Kui;

constexpr Vector2 Size{300, 100};

void Require(bool isTrue) {
    if (!isTrue) std::abort();
}

// The parts must follow each other in the text, and only markup may be missing.
void CheckParts(std::string_view text) {
    std::vector<TextPart> parts;
    ReadMarkup(text, Markup::All, {}, parts);
    const char* last = text.data();
    for (const TextPart& part : parts) {
        Require(part.Text.empty() || part.Text.data() >= last);
        if (!part.Text.empty()) last = part.Text.data() + part.Text.size();
    }
    Require(last <= text.data() + text.size());
    ReadMarkup(text, Markup::None, {}, parts);
    Require(parts.size() == 1 && parts[0].Text == text);
}

// Whatever the markup says, pictures must not become larger than their field.
void CheckField(Root& root, std::string_view text, Fit fit) {
    const Paragraph::Piece picture{.Text = {},
                                   .Style = Packages::DefaultStyle(),
                                   .Picture = std::make_shared<Picture>(Picture{.Size = {40, 30}})};
    std::vector<TextPart> parts;
    ReadMarkup(text, Markup::All, {}, parts);
    std::vector<Paragraph::Piece> pieces;
    for (const TextPart& part : parts) {
        Paragraph::Piece piece = picture;
        if (part.Picture.empty()) piece.Picture = nullptr;
        piece.Text = part.Text;
        piece.Size = part.Size;
        pieces.push_back(piece);
    }
    Paragraph paragraph;
    paragraph.Lay(root.FontList(), pieces, {Size, fit});
    Require(std::isfinite(paragraph.Size().X) && std::isfinite(paragraph.Size().Y));
    for (const auto& placed : paragraph.Pictures())
        Require(placed.Area.Width <= Size.X + 1 && placed.Area.Height <= 160);
}

// Tries letters and keys in any order. Bytes from 0x10 on are typed.
void CheckInput(Root& root, std::string_view text) {
    using ::Window::Key;
    const auto input = MakeRef<TextInput>();
    input->SetSize(Size);
    input->SetLongestText(20);
    root.AddChild(input);
    root.SetFocus(input);
    constexpr Key keys[] = {Key::Left,      Key::Right,  Key::Home,        Key::End, Key::Up, Key::Down,
                            Key::Backspace, Key::Delete, Key::LeftControl, Key::A,   Key::X,  Key::V,
                            Key::LeftShift, Key::Return, Key::C,           Key::Tab};
    while (!text.empty()) {
        const std::size_t count = Varnis::FirstCharacter(text).size;
        const auto first = static_cast<unsigned char>(text.front());
        if (first < std::size(keys))
            for (const bool isDown : {true, false})
                root.Hear(::Window::KeyChange{.key = keys[first], .isDown = isDown, .label = keys[first]});
        else if (first == '~')
            root.Hear(::Window::TextUnfinished{std::string(text.substr(0, 3)), "b"});
        else
            root.Hear(::Window::TextTyped{std::string(text.substr(0, count))});
        text.remove_prefix(count);
        root.Step(0.02, 0.02);
        Require(Varnis::LengthUtf16(input->Text()) <= 20);
        Require(input->Selection().End <= input->Text().size());
    }
    root.Picture();
    input->Dispose();
}

}  // namespace

void Try(std::string_view input) {
    static Root& root = *[] {
        std::ifstream file("tests/files/Small.font", std::ios::binary);
        const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
        static Fonts::Font font(Fonts::ReadFont(bytes));
        static const Ref<Root> made = MakeRef<Root>(font);
        return made.Get();
    }();
    CheckParts(input);
    for (const Fit fit : {Fit::Shrink, Fit::Wrap, Fit::Grow, Fit::Lengthen, Fit::Scroll})
        CheckField(root, input, fit);
    CheckInput(root, input);
}
