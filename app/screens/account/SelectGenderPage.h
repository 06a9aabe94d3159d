#pragma once

#include <cstdint>
#include <memory>

#include "app/core/figures/ModelManager.h"
#include "app/ui/IPage.h"

namespace Quen {

class CreateCharacterWnd;

// A button with somebody of that sex.
class GenderButton {
public:
    GenderButton(const Kui::Ref<Kui::Component>& button, std::uint32_t gender);
    ~GenderButton();
    GenderButton(const GenderButton&) = delete;
    GenderButton& operator=(const GenderButton&) = delete;

private:
    // The figure may arrive when the button has gone.
    struct Shown {
        bool IsWanted = true;
        ModelManager::View View;
    };
    static Varnis::Task<> LoadFake(std::shared_ptr<Shown> shown, Kui::Ref<Kui::Component> button,
                                   std::uint32_t gender);

    const std::shared_ptr<Shown> shown_ = std::make_shared<Shown>();
};

class SelectGenderPage : public IPage<CreateCharacterWnd> {
public:
    using IPage::Init;
    void Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) override;
    void SetActive(bool active) override;
    void Dispose() override;

    Varnis::Event<std::uint32_t> onClick;

private:
    void ShowFigures();

    std::unique_ptr<GenderButton> boy_;
    std::unique_ptr<GenderButton> girl_;
};

}  // namespace Quen
