#pragma once

#include <optional>
#include <string>

#include "app/screens/account/NewRole.h"
#include "app/ui/IPage.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

// The last step: name and home. It lies over the blurred page before. When the name is accepted, it gets a
// stamp, and the game begins.
class NicknamePage : public IPage {
public:
    explicit NicknamePage(NewRole& role) : role_(role) {}

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    // False for a name of spaces only.
    bool HasName() const { return name_->Text().find_first_not_of(' ') != std::string::npos; }
    void InventName();
    // As long as there is no name, the page shows the die that invents one.
    void ShowNextStep() const;
    Varnis::Task<> Confirm();
    // Creates the role. Returns the server's reason if it refuses, otherwise nothing.
    static Varnis::Task<std::optional<std::string>> Make(std::string name, NewRole role);

    NewRole& role_;
    Kui::Ref<Kui::TextInput> name_;
    bool isMade_ = false;  // the role exists; only the animation of the stamp is left
};

}  // namespace Quen
