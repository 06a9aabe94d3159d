#include "app/screens/club/ApplicantsPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/screens/club/ClubEvents.h"
#include "app/ui/content/PlayerNames.h"
#include "client/modules/ClubModule.h"
#include "framework/core/collections/ArrayOf.h"

namespace Quen {

using Varnis::Task;

void ApplicantsPage::OnAwake() {
    applicants_.Begin(Part<Kui::List>("list"),
                      [this](const Applicant& one, Kui::Component& row) { ShowApplicant(one, row); });
    OnEvent(ClubEvents::People, [this] { return Refresh(); });
    OnTap("btn_refuse_all", [this] { return Answer(false, applicants_.Data()); });
}

Task<> ApplicantsPage::Refresh() {
    Varnis::Ref<Varnis::Array<Applicant>> found;
    // If the player has answered somebody while the list was on its way, it is outdated, and asked for again.
    for (int answers = -1; answers != answers_;) {
        answers = answers_;
        found = co_await Here(GameGlobal::Client()->ClubModule->ClientGetApplyList());
    }
    std::vector<Applicant> applicants;
    if (found) applicants.assign(found->begin(), found->end());
    Fill(std::move(applicants));
}

void ApplicantsPage::Fill(std::vector<Applicant> applicants) {
    constexpr int kMost = 30;
    SetPage("hasSome", !applicants.empty());
    Part("apply_count")->SetText(Lang("当前申请列表：{0}/{1}", applicants.size(), kMost));
    applicants_.Fill(std::move(applicants));
}

void ApplicantsPage::ShowApplicant(const Applicant& applicant, Kui::Component& row) {
    PlayerNames::Show(*row.Child<Kui::TextField>("title"), applicant->name, applicant->nameColorId);
    row.Child("level")->SetText(std::to_string(applicant->level));
    OnTap(row.Child("btn_agree"), [this, applicant] { return Answer(true, {applicant}); });
    OnTap(row.Child("btn_refuse"), [this, applicant] { return Answer(false, {applicant}); });
}

Task<> ApplicantsPage::Answer(bool isIn, std::vector<Applicant> applicants) {
    if (applicants.empty()) co_return;
    std::vector<Varnis::Text> ids;
    for (const Applicant& applicant : applicants) ids.push_back(applicant->uuid);
    std::vector<Applicant> others = applicants_.Data();
    std::erase_if(others, [&](const Applicant& one) { return std::ranges::count(ids, one->uuid) > 0; });
    Fill(std::move(others));
    ++answers_;
    bool isDone = false;
    try {
        const auto reply =
            co_await Here(GameGlobal::Client()->ClubModule->RequestServerLookRequestOperateList(
                isIn, Varnis::ArrayOf(ids)));
        isDone = reply.IsSuccess();
    } catch (const Varnis::Exception&) {
        // The answer may have arrived or not, so the list is asked for again.
        Begin(Refresh());
        throw;
    }
    if (!isDone) co_await Here(Refresh());
}

}  // namespace Quen
