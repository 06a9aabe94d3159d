#pragma once

#include "app/ui/IPage.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

// Where the player writes another name, which costs something, or what he says of himself.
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
