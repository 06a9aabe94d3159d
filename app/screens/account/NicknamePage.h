#pragma once

#include <functional>
#include <string>

#include "app/core/figures/CommonRoleModel.h"
#include "app/ui/OldPage.h"

namespace Quen {

class CreateCharacterWnd;

// The card of a new racer: name and home. It lies over the page before, which is blurred.
class NicknamePage : public OldPage<CreateCharacterWnd> {
public:
    using OldPage::Init;
    void Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) override;
    void SetActive(bool active) override;
    void Dispose() override;

    std::string NameStr() const { return nameInput_->Text(); }
    // Puts the stamp on the card.
    void CreateSuccess(std::function<void()> completed);

private:
    void OnRandomClick();
    // The die, until there is a name.
    void ShowNextStep();

    Kui::Ref<Kui::Node> nameInput_;
    CommonRoleModel roleModel_;
};

}  // namespace Quen
