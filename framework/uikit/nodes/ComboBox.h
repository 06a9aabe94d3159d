#pragma once

#include <string>
#include <vector>

#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Button.h"

namespace Kui {

// Shows one of several entries. A tap opens a panel with all of them, and a tap on one of these chooses it.
// If that is another one than before, Events::Changed is raised. The box looks selected while the panel is
// open.
//
//     places->SetEntries({"Anhui", "Fujian", "Sichuan"});
//     places->Choose(1);
class ComboBox : public Button {
public:
    const std::vector<std::string>& Entries() const noexcept { return entries_; }
    // The number of the chosen entry stays, if there are still that many.
    void SetEntries(std::vector<std::string> entries);

    // The number of the chosen entry, or -1.
    int Chosen() const noexcept { return chosen_; }
    // Chooses an entry without an event. A number that is not there chooses none.
    void Choose(int entry);

    // The text of the chosen entry. Empty if none is chosen.
    std::string Text() const override;
    // The text to show while nothing is chosen; at first the title from the source.
    void SetText(std::string text) override;

    bool IsOpen() const noexcept { return static_cast<bool>(shade_); }
    void Open();
    void Close();

    // ---- For the toolkit

    // The address of a component with a list "list", whose rows show one text each.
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
    // Lies over everything while the panel is open, and contains the panel.
    Ref<Component> shade_;
    Ref<List> list_;
    Varnis::Subscription resized_;
};

}  // namespace Kui
