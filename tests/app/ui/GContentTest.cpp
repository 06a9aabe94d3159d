#include "app/ui/content/GContentList.h"
#include "app/ui/content/KuiExtensions.h"
#include "app/ui/content/UiExtensions.h"
#include "tests/framework/uikit/UiTest.h"

namespace Quen {
namespace {

using Kui::Ref;
using Varnis::MakeRef;

constexpr const char* Button = R"(Kind: button
Size: 100 100
Children:
  title: text
    Size: 100 100
    Style: body
)";
constexpr const char* Bar = R"(Kind: progress
Size: 100 10
)";
constexpr const char* Row = R"(Size: 100 100
Children:
  nameTxt: text
    Size: 100 50
    Style: body
)";
constexpr const char* Wnd = R"(Size: 1920 1080
Controllers:
  page: shop bag
Children:
  panel: component
    Item: panel
  title: text
    At: 0 200
    Size: 100 50
    Style: body
  expProgress: progress
    Item: bar
    At: 0 300
  iconLoader: loader
    At: 0 400
    Size: 50 50
  goodsList: list
    At: 400 0
    Size: 100 250
    Row: row
Transitions:
  enter:
    panel Alpha:
      0: 0
      1: 1
)";
constexpr const char* Panel = R"(Size: 100 100
Children:
  closeBtn: button
    Item: button
  close: button
    Item: button
    At: 0 100
)";

class GContentTest : public Kui::UiTest {
protected:
    GContentTest() {
        Load({{"button.txt", Button},
              {"bar.txt", Bar},
              {"row.txt", Row},
              {"panel.txt", Panel},
              {"Wnd.txt", Wnd}});
        player.Wait(0);
        wnd = Show("Wnd");
    }

    Ref<Kui::Component> wnd;
};

TEST_F(GContentTest, FindsPartsByTheEndsOfTheirNames) {
    const auto content = MakeRef<GContent>(wnd);
    int clicks = 0;
    (content > "panel" > "closeBtn")->onClick().Add([&] { ++clicks; });
    player.Tap("closeBtn");
    EXPECT_EQ(clicks, 1);

    (content > "page")->selectedIndex(1);
    EXPECT_EQ(wnd->Controller("page")->SelectedPage(), "bag");
    (content > "expProgress")->value(40);
    EXPECT_EQ((content > "expProgress")->value(), 40);
    EXPECT_TRUE((content > "enter")->transtion);
    EXPECT_TRUE((content > "iconLoader")->loader);
    EXPECT_EQ((content > "iconLoader")->text(), "");

    // Its name does not say that it is a text.
    EXPECT_EQ(content->TryGetChild("title"), nullptr);
    EXPECT_EQ(content > "nothing", nullptr);
    EXPECT_EQ(Kui::MissingNames::Take().size(), 1);
    EXPECT_THROW(static_cast<void>(content > "nothing" > "more"), Varnis::NullReferenceException);
    Kui::MissingNames::Take();
}

TEST_F(GContentTest, FindsAllPartsByWhatTheyAre) {
    const auto content = MakeRef<GContent>(wnd, true);
    (content > "title")->text("栗子糖");
    EXPECT_EQ(wnd->Child("title")->Text(), "栗子糖");
    const auto close = content > "panel" > "close";
    EXPECT_TRUE(close->button);
    EXPECT_THROW(static_cast<void>(close > "title"), Varnis::NullReferenceException);
    (close->Inside() > "title")->text("Shut");
    EXPECT_EQ(close->button->Text(), "Shut");
}

TEST_F(GContentTest, TwoPartsOfOneNameAreAnError) {
    const auto twin = MakeRef<Kui::TextField>();
    twin->SetName("page");
    wnd->AddChild(twin);
    EXPECT_THROW(MakeRef<GContent>(wnd, true), Varnis::DuplicateKeyException);
}

TEST_F(GContentTest, ListsLookThroughEachRowOnce) {
    const auto list = wnd->Child<Kui::List>("goodsList");
    GContentList<std::string> goods(list);
    std::vector<std::string> names;
    for (int i = 0; i < 100; ++i) names.push_back("n" + std::to_string(i));
    const auto nameAt = [&](int row) { return list->RowAt(row)->Child("nameTxt")->Text(); };
    const auto fill = [](int, const std::string& name, const Ref<GContent>& row) {
        (row > "nameTxt")->text(name.empty() ? "-" : name);
    };
    goods.SetVirtualList(names, fill);
    EXPECT_EQ(nameAt(1), "n1");
    for (int row = 0; row < 100; row += 5) list->ScrollToRow(row);
    EXPECT_LE(goods.PoolSize(), 6);
    EXPECT_EQ(goods.SelectedData(), "");
    goods.SetSelectedIndex(7);
    EXPECT_EQ(goods.SelectedData(), "n7");

    // More rows than data.
    goods.Refresh({"a"}, 2);
    EXPECT_EQ(nameAt(0), "a");
    EXPECT_EQ(nameAt(1), "-");
}

// While one click is worked on, nobody hears another one.
TEST_F(GContentTest, SlowClicksComeOneAfterTheOther) {
    const auto first = wnd->Child<Kui::Button>("panel/close");
    const auto second = wnd->Child<Kui::Button>("panel/closeBtn");
    auto source = std::make_unique<Varnis::TaskCompletionSource<>>();
    int begun = 0;
    for (const auto& button : {first, second})
        KuiExtensions::AddListenerAsync(button->OnClick(), [&]() -> Varnis::Task<> {
            ++begun;
            co_await source->GetTask();
        });
    first->Click();
    first->Click();
    second->Click();
    EXPECT_EQ(begun, 1);
    source->SetResult();
    source = std::make_unique<Varnis::TaskCompletionSource<>>();
    second->Click();
    EXPECT_EQ(begun, 2);
    // Nobody can end it any more.
    source = std::make_unique<Varnis::TaskCompletionSource<>>();
    first->Click();
    EXPECT_EQ(begun, 3);
    source->SetResult();
}

}  // namespace
}  // namespace Quen
