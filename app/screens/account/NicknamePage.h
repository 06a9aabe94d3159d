#pragma once

#include <optional>
#include <string>

#include "app/screens/account/NewRole.h"
#include "app/ui/IPage.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

// The last step: name and home. It lies over the page before, which is blurred. Whoever has a name that is
// free gets his stamp, and enters the game.
class NicknamePage : public IPage {
public:
    explicit NicknamePage(NewRole& role) : role_(role) {}

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    // Blanks are none.
    bool HasName() const { return name_->Text().find_first_not_of(' ') != std::string::npos; }
    void InventName();
    // The die, until there is a name.
    void ShowNextStep() { SetPage("name", HasName() ? "some" : "none"); }
    Varnis::Task<> Confirm();
    // What the server says against it; nothing when there is the role.
    static Varnis::Task<std::optional<std::string>> Make(std::string name, NewRole role);

    NewRole& role_;
    Kui::Ref<Kui::TextInput> name_;
    bool isMade_ = false;  // what follows is only its stamp
};

}  // namespace Quen
