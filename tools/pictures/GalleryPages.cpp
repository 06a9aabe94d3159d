#include "framework/uikit/lists/List.h"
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

void SetText(const Component& page, std::string_view path, const char* text) {
    if (const auto node = page.TryChild(path)) node->SetText(text);
}

// More than there is room for, and one whose name is too long.
void FillRows(List& rows) {
    constexpr std::pair<const char*, const char*> Players[] = {
        {"团子", "3,208"},   {"栗子糖", "2,960"}, {"名字特别特别长的豆角小朋友", "2,415"},
        {"小核桃", "1,780"}, {"豆角", "960"},     {"Dumpling", "12"}};
    rows.OnRender().Add([&](int index, const Ref<Component>& row) {
        const auto& [name, score] = Players[index];
        row->Child("rank")->SetText(std::to_string(index + 1));
        row->Child("title")->SetText(name);
        row->Child("score")->SetText(score);
        SetFace(*row, "header/icon", index % 3 + 1);
    });
    rows.SetCount(static_cast<int>(std::size(Players)));
    rows.Select(1);
}

void SetQuality(const Component& page, const std::string& cell, int quality) {
    if (const auto frame = page.TryChild(cell + "/quality"))
        frame->SetIcon("ui://CommonPackage/icon_bg" + std::to_string(quality));
}

// What an input method is still working on stands behind what was typed.
void FillInputs(Kui::Root& root, const Component& page) {
    if (!page.TryChild("typing")) return;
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
    if (const auto rows = page.TryChild<List>("rows")) FillRows(*rows);
    SetText(page, "tasks/title", "7/20");
    SetText(page, "input_typing/content", "栗子糖");
    if (const auto typing = page.TryChild("input_typing/content")) root.SetFocus(typing);
    SetText(page, "input_wrong/content", "栗子");
    SetText(page, "input_wrong/message", "名字已经存在");
    SetText(page, "input_long/content", "一个长得根本放不下的名字，真的放不下");
    FillLists(page);
    if (const auto full = page.TryChild("full/max")) full->SetVisible(true);
    FillInputs(root, page);
    // As Tab brings it there.
    if (const auto focused = page.TryChild("focused"))
        for (int i = 0; i < 100 && root.Focus() != focused; ++i)
            root.Hear(::Window::KeyChange{::Window::Key::Tab, true});
}

}  // namespace Pictures
