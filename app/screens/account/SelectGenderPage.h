#pragma once

#include <cstdint>

#include "app/core/figures/CommonRoleModel.h"
#include "app/ui/OldPage.h"

namespace Quen {

class CreateCharacterWnd;

// A girl and a boy, each on a button.
class SelectGenderPage : public OldPage<CreateCharacterWnd> {
public:
    using OldPage::Init;
    void Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) override;
    void SetActive(bool active) override;
    void Dispose() override;

    Varnis::Event<std::uint32_t> onClick;

private:
    void ShowFigures();

    CommonRoleModel boy_;
    CommonRoleModel girl_;
};

}  // namespace Quen
