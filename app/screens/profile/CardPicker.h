#pragma once

#include <array>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Lets the player choose a portrait, its frame, the picture of the card and a title. Nothing is stored before
// the player confirms.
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
