#pragma once

#include "app/screens/shop/welfare/PayPage.h"
#include "app/ui/content/Rows.h"
#include "client/modules/ActivityModule.h"

namespace Quen {

// Tasks of the season fill it. Who has saved enough may buy what is in it, for a small price.
class PiggyBankPage final : public PayPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    struct PigTask {
        Varnis::Ref<Kavra::Data::Rows::QuenTask> Row;
        Varnis::Ref<Kavra::Data::Info::TaskInfo> Info;

        // Also when nobody has taken it yet.
        bool IsSaved() const;
    };

    // Null without one that runs.
    static Varnis::Ref<Kavra::Data::Rows::QuenPiggyBank> Pig();
    void ListTasks(std::int32_t pig);
    void ShowTask(const PigTask& task, Kui::Component& row) const;
    std::int64_t Saved() const;
    // With the season.
    Varnis::Task<> ShowTimeLeft();
    Varnis::Task<> Open();

    Rows<PigTask> tasks_;
};

}  // namespace Quen
