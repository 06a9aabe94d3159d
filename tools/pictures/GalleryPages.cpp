#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/text/TextInput.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

using namespace Kui;

namespace {

void SetCoins(const Component& page, std::string_view name, const char* icon, const char* count) {
    const auto cell = page.TryChild<Component>(name);
    if (!cell) return;
    cell->Child("icon")->SetIcon(std::string("ui://CommonPackage/") + icon);
    cell->Child("count")->SetText(count);
}

void SetFace(const Component& page, std::string_view path, int number) {
    if (const auto face = page.TryChild(path))
        face->SetIcon("ui://GalleryPackage/head_" + std::to_string(number));
}

void SetQuality(const Component& page, const std::string& cell, int quality) {
    if (const auto frame = page.TryChild(cell + "/quality"))
        frame->SetIcon("ui://CommonPackage/icon_bg" + std::to_string(quality));
}

// What an input method is still working on stands behind what was typed.
void FillInputs(Kui::Root& root, const Component& page) {
    if (!page.TryChild("typing")) return;
    page.Child("wrong/content")->SetText("栗子");
    page.Child("password/content")->SetText("12345678");
    page.Child("notice/content")->SetText("周五晚上一起跑步！\nFriday evening, 8 pm.");
    const auto typing = page.Child<TextInput>("typing/content");
    typing->SetText("栗子");
    root.SetFocus(typing);
    root.Hear(::Window::TextUnfinished{"tang", ""});
}

}  // namespace

void FillGallery(Kui::Root& root, const Component& page) {
    for (int quality = 0; quality < 6; ++quality)
        SetQuality(page, "quality_" + std::to_string(quality), quality);
    SetQuality(page, "chosen", 2);
    SetQuality(page, "new", 3);
    SetQuality(page, "many", 4);
    SetCoins(page, "gems", "gem", "360");
    SetCoins(page, "rich", "gem", "1,234,567,890");
    SetFace(page, "me/icon", 2);
    SetFace(page, "friend/icon", 1);
    SetFace(page, "away/icon", 3);
    SetFace(page, "character_info/header/icon", 2);
    for (int i = 1; i <= 4; ++i) {
        const std::string row = "row_" + std::to_string(i);
        SetFace(page, row + "/header/icon", (i - 1) % 3 + 1);
        if (const auto rank = page.TryChild(row + "/rank")) rank->SetText(std::to_string(i));
    }
    if (const auto full = page.TryChild("full/max")) full->SetVisible(true);
    // Backgrounds lie under the notch, too.
    if (const auto background = page.TryChild("fullscreen_bg")) {
        background->SetPosition(background->Position() - page.Position());
        background->SetSize(root.Size());
    }
    FillInputs(root, page);
    // As Tab brings it there.
    if (const auto focused = page.TryChild("focused"))
        for (int i = 0; i < 100 && root.Focus() != focused; ++i)
            root.Hear(::Window::KeyChange{::Window::Key::Tab, true});
}

}  // namespace Pictures
