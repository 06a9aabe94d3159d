#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "framework/core/threading/Stay.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

// A list with its data: one element for each row, and which of them is chosen. A window or page has it as a
// member:
//
//     Rows<Goods, CommonMhItem> goods_;
//     …
//     goods_.Begin(
//         Part<Kui::List>("goods"),
//         [this](const Goods& one, CommonMhItem& cell) { ShowGoods(one, cell); }, [this] { Choose(); });
//     goods_.Fill(shelf);
//     if (const Goods* const chosen = goods_.Chosen()) Buy(**chosen);
//
// The list reuses its rows for other elements. A row that asks the server for more waits by While, which ends
// when the row shows something else:
//
//     const auto snap = co_await Here(players_.While(row, module.GetSnap(id)));
template <class T, class Cell = Kui::Component>
class Rows {
public:
    // `show` fills a row, and can also take its index. `onChoice` is called at each tap on a row.
    void Begin(Kui::Ref<Kui::List> list, std::function<void(const T&, Cell&)> show,
               std::function<void()> onChoice = nullptr) {
        const auto call = [show = std::move(show)](const T& one, Cell& cell, int) { show(one, cell); };
        Begin(std::move(list), call, std::move(onChoice));
    }
    void Begin(Kui::Ref<Kui::List> list, std::function<void(const T&, Cell&, int)> show,
               std::function<void()> onChoice = nullptr) {
        list_ = std::move(list);
        list_->SetVirtual();
        showing_ = list_->OnRender().Subscribe(
            [this, show = std::move(show)](int index, const Kui::Ref<Kui::Component>& row) {
                // Answers about the row's former element are of no use now.
                stays_[row->Number()].End();
                show(data_.at(static_cast<std::size_t>(index)), *row.template Cast<Cell>(), index);
            });
        choice_ = nullptr;
        if (onChoice) choice_ = list_->On(Kui::Events::RowClick).Subscribe(std::move(onChoice));
    }

    // `chosen` is the index of the chosen element, or -1 for none.
    void Fill(std::vector<T> data, int chosen = -1) {
        // Whoever presses a row means the player whom he saw there.
        for (std::size_t i = 0; i < std::min(data_.size(), data.size()); ++i) {
            const auto row = list_->RowAt(static_cast<int>(i));
            if (row && row->Stage() && IdOf(data_[i]) != IdOf(data[i]))
                row->Stage()->Touches().HearRowsMove(*row);
        }
        data_ = std::move(data);
        list_->SetCount(static_cast<int>(data_.size()));
        list_->Select(chosen < static_cast<int>(data_.size()) ? chosen : -1);
    }
    // Fills the rows again, after the same elements have changed.
    void ShowAgain() { list_->SetCount(static_cast<int>(data_.size())); }

    const std::vector<T>& Data() const noexcept { return data_; }
    // Null when no row is chosen.
    const T* Chosen() const {
        const int index = list_->Selected();
        return index >= 0 && index < static_cast<int>(data_.size()) ? &data_[static_cast<std::size_t>(index)]
                                                                    : nullptr;
    }
    const Kui::Ref<Kui::List>& List() const noexcept { return list_; }

    // Waits for the task as long as the row shows its current element.
    template <class Result>
    Varnis::StayWait<Result> While(const Kui::Node& row, Varnis::Task<Result> task) {
        return stays_[row.Number()].Wait(std::move(task));
    }

private:
    // The id of a player, a club or a letter. Empty for a free place, and for all else.
    static Varnis::Text IdOf(const T& one) {
        if constexpr (requires { one->Role->uuid; })
            return one && one->Role ? one->Role->uuid : Varnis::Text();
        else if constexpr (requires { one->uuid; })
            return one ? one->uuid : Varnis::Text();
        else if constexpr (requires { one->RoleId; })
            return one ? one->RoleId : Varnis::Text();
        else if constexpr (requires { one.RoleId; })
            return one.RoleId;
        else
            return {};
    }

    Kui::Ref<Kui::List> list_;
    std::vector<T> data_;
    std::map<std::uint64_t, Varnis::Stay> stays_;  // by the number of the row's node
    Varnis::Subscription showing_;
    Varnis::Subscription choice_;
};

}  // namespace Quen
