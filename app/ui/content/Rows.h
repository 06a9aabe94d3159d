#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "app/ui/Stay.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

// What a list shows, a datum for each row, and which of them is chosen. A member of the window or page:
//
//     Rows<Goods, CommonMhItem> goods_;
//     …
//     goods_.Begin(Part<Kui::List>("goods"), [this](const Goods& one, CommonMhItem& cell) { Show(one, cell);
//     },
//                  [this] { Choose(); });
//     goods_.Fill(GameGlobal::StoreModule()->Goods());
//     if (const Goods* const chosen = goods_.Chosen()) Buy(*chosen);
//
// Rows are used again for others. Whoever asks for more about one waits with it: `co_await Here(task, cell)`.
template <class T, class Cell = Kui::Component>
class Rows {
public:
    // `onChoice` comes with each tap on a row.
    void Begin(Kui::Ref<Kui::List> list, std::function<void(const T&, Cell&)> show,
               std::function<void()> onChoice = nullptr) {
        list_ = std::move(list);
        list_->SetVirtual();
        showing_ = list_->OnRender().Subscribe(
            [this, show = std::move(show)](int index, const Kui::Ref<Kui::Component>& row) {
                BeginRow(*row);
                show(data_.at(static_cast<std::size_t>(index)), *row.template Cast<Cell>());
            });
        choice_ = nullptr;
        if (onChoice) choice_ = list_->On(Kui::Events::RowClick).Subscribe(std::move(onChoice));
    }

    // -1 for no choice.
    void Fill(std::vector<T> data, int chosen = -1) {
        data_ = std::move(data);
        list_->SetCount(static_cast<int>(data_.size()));
        list_->Select(chosen < static_cast<int>(data_.size()) ? chosen : -1);
    }
    // The same data, as they are now.
    void ShowAgain() { list_->SetCount(static_cast<int>(data_.size())); }

    const std::vector<T>& Data() const noexcept { return data_; }
    // Null when no row is chosen.
    const T* Chosen() const {
        const int index = list_->Selected();
        return index >= 0 && index < static_cast<int>(data_.size()) ? &data_[static_cast<std::size_t>(index)]
                                                                    : nullptr;
    }
    const Kui::Ref<Kui::List>& List() const noexcept { return list_; }

private:
    // What was asked about the datum before is of no use now.
    static void BeginRow(Kui::Node& row) {
        if (const auto* const shown = std::any_cast<std::shared_ptr<Stay>>(&row.Data))
            (*shown)->End();
        else
            row.Data = std::make_shared<Stay>();
    }

    Kui::Ref<Kui::List> list_;
    std::vector<T> data_;
    Varnis::Subscription showing_;
    Varnis::Subscription choice_;
};

}  // namespace Quen
