/*
 * Fills gallery pages with sample content that puts their parts to the test: long names, large
 * numbers, different qualities and a missing picture. FillGallery goes through the same steps for
 * whatever page it gets. The small helpers do nothing if a path does not exist, and several larger
 * steps first look for a node that marks their page. The order of the steps matters for the focus:
 * the root has one, so a later step takes it from an earlier one.
 */
#include <tuple>

#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/text/TextInput.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

using namespace Kui;

namespace {

// A missing cell is passed over, but a cell that exists is expected to have both an icon and a
// count.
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

// More rows than fit, and one with a name that is too long.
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

// Takes the path of the cell and not of the frame: "big_3" leads to "big_3/quality".
void SetQuality(const Component& page, const std::string& cell, int quality) {
    if (const auto frame = page.TryChild(cell + "/quality"))
        frame->SetIcon("ui://CommonPackage/icon_bg" + std::to_string(quality));
}

void SetIcon(const Component& page, const std::string& path, const std::string& package,
             const std::string& picture) {
    if (const auto node = page.TryChild(path)) node->SetIcon("ui://" + package + "/" + picture);
}

// One item of each quality. The last one has no picture.
void FillCells(const Component& page) {
    constexpr std::tuple<const char*, const char*, const char*> Things[] = {
        {"coin", "9999999", "金币"},
        {"diamond", "300", "钻石"},
        {"hair", "1", "栗子色卷卷头"},
        {"trophy", "5", "跑得最快的小朋友的大奖杯"},
        {"gift", "12", "A present for everybody who came"},
        {"", "1", ""}};
    // Eight cells share six things, so cells 6 and 7 repeat the first two, with the qualities 0
    // and 1.
    for (int i = 0; i < 8; ++i) {
        const auto& [icon, count, name] = Things[i % 6];
        const std::string index = std::to_string(i);
        const int quality = i % 6;
        SetQuality(page, "big_" + index, quality);
        SetQuality(page, "base_" + index, quality);
        // An empty name, as in cell 5, leaves the icon as it is instead of asking for a picture
        // without a name.
        for (const char* cell : {"big_", "base_", "goods_"})
            if (*icon != '\0') SetIcon(page, cell + index + "/icon", "Common2Package", icon);
        // The kinds of cell name their texts differently. The goods cells get a name but no count.
        SetText(page, "big_" + index + "/title", count);
        SetText(page, "big_" + index + "/name", name);
        SetText(page, "base_" + index + "/count", count);
        SetText(page, "goods_" + index + "/nameTxt", name);
        if (const auto goods = page.TryChild<Component>("goods_" + index)) {
            goods->Controller("showQuality")->Select(quality);
            // Cell 1 has showOwnerFlag at 1 and its showPrice is left alone. In the other cells
            // showPrice is 0 for cells 3 and 5 and 1 for the rest.
            goods->Controller(i == 1 ? "showOwnerFlag" : "showPrice")->Select(i == 3 || i == 5 ? 0 : 1);
            // Cell 7 is the one with isNull at 1, although it was given an icon and a name like
            // the others.
            goods->Controller("isNull")->Select(i == 7 ? 1 : 0);
            // Cell 4 gets a price that is much longer than the rest, to show how it fits.
            SetText(*goods, "cost_item/title", i == 4 ? "9999999" : "680");
        }
    }
}

// These components are in another package, whose pages cannot be made alone.
void AddTasks(Kui::Root& root, const Component& page) {
    // Marks the page that the tasks go with. Without this check they would be added to the root
    // for other pages too.
    if (!page.TryChild("goods_0")) return;
    for (int status = 0; status < 3; ++status) {
        const auto task = root.Packages().Create("ui://NewHandActivityPackage/ActivityTaskItem");
        root.AddChild(task);
        // The tasks are children of the root and not of the page, so the position of the page is
        // added. They stand 116 apart, at 728, 844 and 960 from its top.
        task->SetPosition(page.Position() + Vector2(48, 728.0f + 116 * status));
        task->Controller("status")->Select(status);
        task->Child("progress")->SetText("31/50");
        const auto rewards = task->Child<List>("rewardList");
        // The rows have to exist before the paths "0" and "1" below can find them.
        rewards->SetCount(2);
        for (int i = 0; i < 2; ++i) {
            // Gives the coins quality 0 and the diamonds quality 3.
            SetQuality(*rewards, std::to_string(i), i * 3);
            SetIcon(*rewards, std::to_string(i) + "/icon", "Common2Package", i == 0 ? "coin" : "diamond");
            SetText(*rewards, std::to_string(i) + "/title", i == 0 ? "200" : "30");
        }
    }
}

void FillPeople(const Component& page) {
    // Decides whether this is the page with people. After the check, the tabs and the long chat
    // are fetched with Child, as things that the page is sure to have.
    const auto coins = page.TryChild<List>("bar/coin_bar/list");
    if (!coins) return;
    coins->SetCount(2);
    SetCoins(*coins, "0", "coin", "9,999,999");
    SetCoins(*coins, "1", "gem", "360");
    coins->RowAt(1)->Controller("show_add")->Select("add");
    for (const char* tabs : {"tabs", "new_tabs"}) {
        const auto list = page.Child<List>(std::string(tabs) + "/sortList");
        list->SetCount(3);
        list->Select(0);
        // Both names are tried, and SetText passes over one that the list does not have.
        SetText(*list, "2/title", "一起跑过的人");
        SetText(*list, "2/titleTxt", "一起跑过的人");
        SetIcon(*list, "1/selIconLoader", "CommonPackage", "icon/friends");
    }
    SetFace(page, "face_0/icon", 2);
    SetFace(page, "face_1/icon", 1);
    SetIcon(page, "face_1/bg_frame", "CommonPackage", "frame_candy");
    constexpr std::pair<const char*, const char*> Clubs[] = {
        {"badge-shield-candy", "emblem-star"},      {"badge-hexagon-sky", "emblem-heart"},
        {"badge-circle-grape", "emblem-lightning"}, {"badge-seal-with-waves-sun", "emblem-crown"},
        {"badge-drop-leaf", "emblem-paw"},          {"badge-pennant-coral", "emblem-smile"},
        {"badge-cloud-sky", "emblem-sprout"},       {"badge-gear-wood", "emblem-flower"}};
    // Club i takes its badge and emblem from pair i, so this number must not exceed the number of
    // pairs.
    for (int i = 0; i < 8; ++i) {
        const std::string club = "club_" + std::to_string(i);
        SetIcon(page, club + "/bg", "CommonPackage", Clubs[i].first);
        SetIcon(page, club + "/icon", "CommonPackage", Clubs[i].second);
    }
    SetText(page, "place_long/title", "内蒙古自治区呼和浩特");
    SetText(page, "chat/chatContent/content", "团子：来一局吗？");
    SetText(page, "chat_long/chatContent/content",
            "名字特别特别长的豆角小朋友：今天晚上八点一起跑步吧，谁都可以来！");
    page.Child<Component>("chat_long/chatContent")->Controller("type")->Select(1);
}

// Text that an input method has not finished yet follows the text that was typed.
void FillInputs(Kui::Root& root, const Component& page) {
    if (!page.TryChild("typing")) return;
    page.Child("password/content")->SetText("12345678");
    page.Child("notice/content")->SetText("周五晚上一起跑步！\nFriday evening, 8 pm.");
    const auto typing = page.Child<TextInput>("typing/content");
    typing->SetText("栗子");
    // Hear is not told which node is meant, so the input must have the focus before the unfinished
    // text is sent.
    root.SetFocus(typing);
    root.Hear(::Window::TextUnfinished{"tang", ""});
}

}  // namespace

// The page must already be in its final position, because AddTasks reckons the places of its nodes
// from it once and they do not move with the page.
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
    if (const auto rows = page.TryChild<List>("rows")) FillRows(*rows);
    SetText(page, "tasks/title", "7/20");
    SetText(page, "input_typing/content", "栗子糖");
    // Holds unless the page also has the inputs of FillInputs or a node to be reached with Tab,
    // which come later.
    if (const auto typing = page.TryChild("input_typing/content")) root.SetFocus(typing);
    SetText(page, "input_wrong/content", "栗子");
    SetText(page, "input_wrong/message", "名字已经存在");
    SetText(page, "input_long/content", "一个长得根本放不下的名字，真的放不下");
    FillLists(page);
    FillCells(page);
    AddTasks(root, page);
    FillPeople(page);
    if (const auto full = page.TryChild("full/max")) full->SetVisible(true);
    // Has to come before the Tab presses, which move the focus on from wherever it is. They end
    // after 100 at the latest, so a node that cannot be reached does not keep the loop running.
    FillInputs(root, page);
    // The focus can only be set by pressing Tab.
    if (const auto focused = page.TryChild("focused"))
        for (int i = 0; i < 100 && root.Focus() != focused; ++i)
            root.Hear(::Window::KeyChange{::Window::Key::Tab, true});
}

}  // namespace Pictures
