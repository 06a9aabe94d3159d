#pragma once

#include <functional>
#include <string>

#include "app/core/figures/CommonRoleModel.h"
#include "app/ui/IPage.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

class CreateCharacterWnd;

// The card of a new racer: name and home. It lies over the page before, which is blurred.
class NicknamePage : public IPage<CreateCharacterWnd> {
public:
    using IPage::Init;
    void Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) override;
    void SetActive(bool active) override;
    void Dispose() override;

    std::string NameStr() const { return nameInput_->Text(); }
    // Blanks are none.
    bool HasName() const { return NameStr().find_first_not_of(' ') != std::string::npos; }
    // Puts the stamp on the card.
    void CreateSuccess(std::function<void()> completed);

private:
    void OnRandomClick();
    // The die, until there is a name.
    void ShowNextStep();

    Kui::Ref<Kui::TextInput> nameInput_;
    CommonRoleModel roleModel_;
};

}  // namespace Quen
