#pragma once

#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "app/ui/content/GContent.h"

namespace Quen {

// Shows data in a list: each row is looked through once, and filled again and again.
//
//     goods_.SetVirtualList(items, [this](int index, const Ref<Item>& item, const Ref<GContent>& row) {
//         (row > "nameTxt")->text(item->Name);
//     });
//
// It fills the rows for as long as it lives.
template <class T>
class GContentList {
public:
    using Render = std::function<void(int index, const T& datum, const Varnis::Ref<GContent>& row)>;

    explicit GContentList(Kui::Ref<Kui::List> list) : list_(std::move(list)) {}

    // With objects for the rows in view only.
    void SetVirtualList(std::vector<T> data, Render render, bool parseWithType = false) {
        list_->SetVirtual();
        SetList(std::move(data), std::move(render), parseWithType);
    }
    void SetList(std::vector<T> data, Render render, bool parseWithType = false) {
        render_ = std::move(render);
        parseWithType_ = parseWithType;
        rendering_ = list_->OnRender().Subscribe(
            [this](int index, const Kui::Ref<Kui::Component>& row) { ItemRender(index, row); });
        Refresh(std::move(data));
    }

    void Refresh(std::vector<T> data) {
        data_ = std::move(data);
        Refresh();
    }
    // Rows beyond the data show a default value.
    void Refresh(std::vector<T> data, int count) {
        data_ = std::move(data);
        list_->SetCount(count);
    }
    void Refresh() { list_->SetCount(static_cast<int>(data_.size())); }

    const std::vector<T>& Data() const noexcept { return data_; }
    const Kui::Ref<Kui::List>& List() const noexcept { return list_; }
    int SelectedIndex() const { return list_->Selected(); }
    void SetSelectedIndex(int index) { list_->Select(index); }
    // The default value when none is selected.
    T SelectedData() const { return At(SelectedIndex()); }

    // How many rows it has looked through.
    std::size_t PoolSize() const noexcept { return contentPool_.size(); }
    void Dispose() { contentPool_.clear(); }

private:
    T At(int index) const {
        return index >= 0 && index < static_cast<int>(data_.size()) ? data_[static_cast<std::size_t>(index)]
                                                                    : T();
    }

    void ItemRender(int index, const Kui::Ref<Kui::Component>& row) {
        Varnis::Ref<GContent>& content = contentPool_[row->Number()];
        if (!content) content = Varnis::MakeRef<GContent>(row, parseWithType_);
        // The callback may dispose of the pool.
        const Varnis::Ref<GContent> held = content;
        if (render_) render_(index, At(index), held);
    }

    const Kui::Ref<Kui::List> list_;
    std::map<std::uint64_t, Varnis::Ref<GContent>> contentPool_;
    std::vector<T> data_;
    Render render_;
    bool parseWithType_ = false;
    Varnis::Subscription rendering_;
};

}  // namespace Quen
