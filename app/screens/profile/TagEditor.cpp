#include "app/screens/profile/TagEditor.h"

#include "app/core/GameGlobal.h"
#include "app/screens/profile/CardParts.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

void TagEditor::OnAwake() {
    constexpr std::size_t kMost = 3;
    tags_.Begin(
        Part<Kui::List>("tagList"), [](const auto& tag, Kui::Component& row) { ShowTag(*tag, row); },
        [this] {
            const auto& list = *tags_.List();
            if (list.AllSelected().size() <= kMost) return;
            tags_.List()->SetSelected(list.AllSelected().front(), false);
            FloatingTipsManager::Instance().Fire("最多只能选择3个标签");
        });
    OnTap("bg/leftButton", [this] { Hide(); });
    OnTap("bg/rightButton", [this] { return Change(); });
}

Task<> TagEditor::Refresh() {
    const auto rows = GameDataManager::Instance().RoleTagTemplates.Values();
    tags_.Fill({rows.begin(), rows.end()});
    co_return;
}

Task<> TagEditor::Change() {
    const auto ids = Varnis::MakeRef<Varnis::ArrayList<std::uint32_t>>();
    for (const int row : tags_.List()->AllSelected())
        ids->Add(static_cast<std::uint32_t>(tags_.Data().at(static_cast<std::size_t>(row))->Id));
    if (ids->Count() == 0) co_return FloatingTipsManager::Instance().Fire("请选择标签");
    if (!co_await Ask(Lang("是否确认修改标签？"))) co_return;
    if (!co_await Here(GameGlobal::CharacterModule()->ChangeTagRequest(ids))) co_return;
    FloatingTipsManager::Instance().Fire("修改成功。");
    Hide();
}

}  // namespace Quen
