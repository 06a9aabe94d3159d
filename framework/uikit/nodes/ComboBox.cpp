#include "framework/uikit/nodes/ComboBox.h"

#include <algorithm>
#include <utility>

#include "framework/uikit/nodes/Root.h"

namespace Kui {

namespace {

// Takes a tap beside the panel, which closes it.
class Shade : public Component {
    bool CatchesTouches() const override { return true; }
};

// Stands in a corner of the shade, where no panel is. The back key taps it, which counts as a tap beside the
// panel.
class BackSpot : public Button {
public:
    BackSpot() { SetAnswersBack(true); }
    bool TakesFocus() const override { return false; }
};

// Above all nodes with an ordinary sorting order.
constexpr int PanelOrder = 1 << 20;
constexpr int MostRowsInView = 6;
constexpr float Gap = 8;

}  // namespace

void ComboBox::SetEntries(std::vector<std::string> entries) {
    if (IsDisposed()) return;
    entries_ = std::move(entries);
    Close();
    Choose(chosen_);
}

void ComboBox::Choose(int entry) {
    chosen_ = entry >= 0 && entry < static_cast<int>(entries_.size()) ? entry : -1;
    ShowChosen();
}

void ComboBox::ShowChosen() {
    Button::SetText(chosen_ < 0 ? prompt_ : entries_[chosen_]);
}

std::string ComboBox::Text() const {
    return chosen_ < 0 ? std::string() : entries_[chosen_];
}

void ComboBox::SetText(std::string text) {
    prompt_ = std::move(text);
    ShowChosen();
}

void ComboBox::HearClick() {
    Button::HearClick();
    Open();
}

void ComboBox::Open() {
    if (IsOpen() || !Stage() || entries_.empty()) return;
    Kui::Root& root = *Stage();
    const Ref<Component> panel = root.Packages().Create(panelAddress_);
    list_ = panel ? panel->Child<List>("list") : nullptr;
    if (!list_) return;
    list_->OnRender().Add(
        [entries = entries_](int index, const Ref<Component>& row) { row->SetText(entries[index]); });
    list_->SetVirtual();
    list_->SetCount(static_cast<int>(entries_.size()));
    PlacePanel(*panel, *list_);
    list_->Select(chosen_);
    list_->ScrollToRow(chosen_);
    list_->On(Events::RowClick).Add<&ComboBox::HearRow>(this);

    shade_ = MakeRef<Shade>();
    shade_->SetName(Name() + "_panel");
    shade_->MakeFullScreen();
    shade_->SetSortingOrder(PanelOrder);
    shade_->OnClick().Add<&ComboBox::Close>(this);
    const auto corner = MakeRef<BackSpot>();
    corner->SetSize(Vector2(2));
    shade_->AddChild(corner);
    shade_->AddChild(panel);
    root.AddChild(shade_);
    resized_ = root.On(Events::Resized).Subscribe([this, panel] { PlacePanel(*panel, *list_); });
    SetSelected(true);
    // The focus of the keyboard goes on in the panel.
    if (root.Focus().Get() == this) root.SetFocus(list_->RowAt(std::max(chosen_, 0)));
}

// Puts the panel below the box, or above it if there is more room. The panel is as wide as the box.
void ComboBox::PlacePanel(Component& panel, List& list) const {
    const Kui::Root& root = *Stage();
    const Rectangle box = To(root)(Rectangle(0, 0, Size().X, Size().Y)), &safe = root.SafeArea();
    const float below = safe.Bottom() - box.Bottom() - 2 * Gap, above = box.Top() - safe.Top() - 2 * Gap;
    const Vector2 own = list.Size();
    const float around = panel.Size().Y - own.Y;
    int rows = std::min(static_cast<int>(entries_.size()), MostRowsInView);
    do list.FitTo(rows);
    while (around + list.Size().Y > std::max(below, above) && --rows > 0);
    const float height = around + list.Size().Y;
    // The list may keep its distances to the edges of the panel.
    list.SetSize(own);
    panel.SetSize({box.Width, height});
    list.FitTo(rows);
    const bool isBelow = height <= below || below >= above;
    panel.SetPosition({box.X, isBelow ? box.Bottom() + Gap : box.Top() - Gap - height});
}

void ComboBox::HearRow() {
    const int entry = list_ ? list_->Selected() : -1;
    Close();
    if (entry == chosen_) return;
    Choose(entry);
    Tell(Events::Changed, chosen_);
}

void ComboBox::Close() {
    const Ref<Component> shade = std::exchange(shade_, nullptr);
    list_ = nullptr;
    resized_ = nullptr;
    if (!shade) return;
    Kui::Root& root = Kui::Root::Current();
    const bool hadFocus = static_cast<bool>(root.Focus());
    shade->Dispose();
    SetSelected(false);
    if (hadFocus && !root.Focus()) root.SetFocus(shared_from_this());
}

void ComboBox::LeaveStage() {
    Close();
    Button::LeaveStage();
}

void ComboBox::Disposing() {
    Close();
    Button::Disposing();
}

}  // namespace Kui
