#pragma once

#include <string>
#include <vector>

#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Button.h"

namespace Kui {

// Shows one of several entries. A tap opens a panel with all of them, and another one chooses; then
// Events::Changed is told. It looks selected while the panel is open.
//
//     places->SetEntries({"Anhui", "Fujian", "Sichuan"});
//     places->Choose(1);
class ComboBox : public Button {
public:
    const std::vector<std::string>& Entries() const noexcept { return entries_; }
    // What was chosen stays, by its number, as long as there are so many.
    void SetEntries(std::vector<std::string> entries);

    // -1 for none.
    int Chosen() const noexcept { return chosen_; }
    // By code, which nobody hears of. One that is not there is none.
    void Choose(int entry);

    // Of the chosen entry; empty for none.
    std::string Text() const override;
    // What it says while nothing is chosen; at first the title of its source.
    void SetText(std::string text) override;

    bool IsOpen() const noexcept { return static_cast<bool>(shade_); }
    void Open();
    void Close();

    // ---- For the toolkit

    // The address of a component with a list "list", whose rows show a text each.
    void SetPanel(std::string address) { panelAddress_ = std::move(address); }
    void HearClick() override;

protected:
    void Constructed() override { prompt_ = Button::Text(); }
    void LeaveStage() override;
    void Disposing() override;

private:
    void ShowChosen();
    void HearRow();
    void PlacePanel(Component& panel, List& list) const;

    std::vector<std::string> entries_;
    int chosen_ = -1;
    std::string prompt_;
    std::string panelAddress_;
    // Lies over everything while the panel is open, with that in it.
    Ref<Component> shade_;
    Ref<List> list_;
    Varnis::Subscription resized_;
};

}  // namespace Kui
