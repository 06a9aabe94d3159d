#pragma once

#include "app/ui/IPage.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

// Lets the player change the name, which has a price, or the text on the card.
class TextEditor final : public IPage {
public:
    enum class Kind { Name, Sign };

    void Open(Kind kind) {
        kind_ = kind;
        Show();
    }

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowCount() const;
    Varnis::Task<> Change();

    Kui::Ref<Kui::TextInput> input_;
    Kind kind_ = Kind::Name;
};

}  // namespace Quen
