#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "app/ui/widgets/CommonItem.h"
#include "framework/uikit/nodes/Button.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// A cell for a prize, or for goods with their price.
class CommonMhItem : public Kui::Button {
public:
    using Item = Kavra::Data::Rows::Item;

    // An item without a row in the design tables changes nothing. Without `costItem` the price stays as it
    // was.
    void InitComp(std::int32_t tempId, std::int64_t num, const Varnis::Ref<Item>& costItem = nullptr);

    // Appends empty elements until a grid with three columns has no gaps and at least three rows.
    template <class T>
    static void FillUp(std::vector<T>& things) {
        constexpr std::size_t kLine = 3, kFewest = 9;
        things.resize(std::max(kFewest, (things.size() + kLine - 1) / kLine * kLine));
    }

    std::string Num() const { return num_->Text(); }
    void SetNum(std::string num) { num_->SetText(std::move(num)); }
    bool ShowOwnerFlag() const { return showOwnerFlag_->Selected() == 1; }
    void SetShowOwnerFlag(bool shows) { showOwnerFlag_->Select(shows ? 1 : 0); }
    bool ShowPrice() const { return showPrice_->Selected() == 1; }
    void SetShowPrice(bool shows) { showPrice_->Select(shows ? 1 : 0); }

protected:
    void Constructed() override;

private:
    Kui::Ref<Kui::Node> num_;
    Kui::Ref<Kui::Loader> icon_;
    Kui::Ref<Kui::Node> nameTxt_;
    Kui::Ref<CommonItem> costItem_;
    Kui::Ref<Kui::Controller> showOwnerFlag_;
    Kui::Ref<Kui::Controller> showPrice_;
};

}  // namespace Quen
