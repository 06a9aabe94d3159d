#pragma once

#include "app/screens/shop/welfare/PayPage.h"
#include "app/ui/content/Rows.h"
#include "client/modules/ActivityModule.h"

namespace Quen {

// A piggy bank that the tasks of the season fill. When it is full, the player can buy its content at a low
// price.
class PiggyBankPage final : public PayPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    struct PigTask {
        Varnis::Ref<Kavra::Data::Rows::QuenTask> Row;
        Varnis::Ref<Kavra::Data::Info::TaskInfo> Info;

        // True when the task is done, also if its reward has not been taken.
        bool IsSaved() const;
    };

    // The piggy bank that is open now, or null.
    static Varnis::Ref<Kavra::Data::Rows::QuenPiggyBank> Pig();
    void ListTasks(std::int32_t pig);
    void ShowTask(const PigTask& task, Kui::Component& row) const;
    std::int64_t Saved() const;
    // The piggy bank ends with the season.
    Varnis::Task<> ShowTimeLeft();
    Varnis::Task<> Open();

    Rows<PigTask> tasks_;
};

}  // namespace Quen
