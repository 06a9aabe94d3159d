/*
 * Fills the lists and combo boxes of a gallery page with sample content. FillLists looks for them
 * by name and passes over those that the page lacks. The two lists get a callback that works out a
 * row from its index, and it is added before the count, so that it is there when rows are needed.
 */
#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/ComboBox.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

using namespace Kui;

namespace {

void FillRows(List& list) {
    // Static, because the callback captures nothing and can run after this function has returned.
    static constexpr const char* names[] = {"团子", "栗子糖", "豆角",         "小核桃",
                                            "Moss", "年糕",   "Pip the Great"};
    constexpr int count = 1000;
    // The selected row 502, for example, shows rank 503, the name at 502 % 7 = 5, head_2 and a
    // score of 498 * 7 = 3486.
    list.OnRender().Add([](int index, const Ref<Component>& row) {
        row->Child("rank")->SetText(std::to_string(index + 1));
        row->SetText(names[index % std::size(names)]);
        row->Child("header/icon")->SetIcon("ui://GalleryPackage/head_" + std::to_string(index % 3 + 1));
        row->Child("score")->SetText(std::to_string((count - index) * 7));
    });
    list.SetVirtual();
    list.SetCount(count);
    list.Select(502);
    list.Scrolling()->ScrollTo({0, 58050});
}

void FillGrid(List& list) {
    static constexpr const char* toys[] = {"outfit", "trophy", "hair", "glasses", "rush", "heart", "notice"};
    // Picture, number and quality repeat after 7, 9 and 6 cells, so neighbours differ. Cell 14 has
    // the first toy, the number 6 and icon_bg2.
    list.OnRender().Add([](int index, const Ref<Component>& row) {
        const auto item = row->Child<Component>("item");
        item->SetIcon(std::string("ui://Common2Package/") + toys[index % std::size(toys)]);
        item->SetText(std::to_string(index % 9 + 1));
        item->Child("quality")->SetIcon("ui://CommonPackage/icon_bg" + std::to_string(index % 6));
    });
    list.SetVirtual();
    list.SetCount(60);
    for (const int index : {14, 16, 22}) list.SetSelected(index, true);
    list.Scrolling()->ScrollToShare({0, 0.27f});
}

}  // namespace

void FillLists(const Component& page) {
    if (const auto rows = page.TryChild<List>("thousand")) FillRows(*rows);
    if (const auto grid = page.TryChild<List>("grid")) FillGrid(*grid);
    for (const char* const name : {"combo_rest", "combo_open", "combo_off"})
        if (const auto combo = page.TryChild<ComboBox>(name)) {
            combo->SetEntries({"河北", "山西", "安徽", "福建"});
            // The string_view makes this compare the characters; two plain pointers would be
            // compared by address.
            if (name != std::string_view("combo_rest")) combo->Choose(2);
        }
    // Opened last, when its entries and its choice are in place.
    if (const auto open = page.TryChild<ComboBox>("combo_open")) open->Open();
}

}  // namespace Pictures
