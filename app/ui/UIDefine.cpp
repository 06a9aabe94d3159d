#include "app/ui/UIDefine.h"

#include "app/core/UIRows.h"

namespace Quen {

Varnis::Ref<UIBaseWnd> UIBaseInfo::Create() const {
    return Type.empty() ? nullptr : UIDefine::Instance().Factories.at(Type)();
}

const std::vector<UIBaseInfo>& UIDefine::Map() {
    static const std::vector<UIBaseInfo>& map = *[] {
        auto* const rows = new std::vector<UIBaseInfo>();
        for (const UIRow& row : UIRows())
            if (row.IsRegistered)
                rows->push_back({row.Tag, row.Layer, std::string(row.Name), std::string(row.Class)});
        return rows;
    }();
    return map;
}

std::string NameOf(UITag tag) {
    for (const UIRow& row : UIRows())
        if (row.Tag == tag) return std::string(row.Name);
    return {};
}

}  // namespace Quen
