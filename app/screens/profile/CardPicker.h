#pragma once

#include <array>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Where the player chooses his picture, its frame, the card behind it and his title, of all that there are.
// Nothing changes before he says so.
class CardPicker final : public IPage {
public:
    enum class Kind { Head, Frame, Card, Title };
    static constexpr std::size_t kKinds = 4;

    void Open(Kind kind);

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    Kind Shown() const;
    std::int32_t& Wish(Kind kind) { return wishes_.at(static_cast<std::size_t>(kind)); }

    void ShowKind();
    void ShowCell(std::int32_t id, Kui::Component& cell) const;
    void ShowCard();
    void ShowNews() const;
    void Choose();
    Varnis::Task<> See(std::int32_t id);
    Varnis::Task<> Use();

    Rows<std::int32_t> items_;
    std::array<std::int32_t, kKinds> wishes_{};
};

}  // namespace Quen
