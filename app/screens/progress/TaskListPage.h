#pragma once

#include "app/screens/progress/OwnTasks.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// A list of tasks for the day.
class TaskListPage : public IPage {
public:
    // Values of the column "Date" in the design table.
    enum class Date : std::int32_t { Day = 2, Week = 3 };
    explicit TaskListPage(Date date = Date::Day) : date_(date) {}

    // The player has taken a reward.
    Varnis::Event<> Taken;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    virtual Varnis::Task<> TakeAll();
    // Whether there is something to take.
    virtual bool HasReady() const;

private:
    void ShowTask(const OwnTasks::Row& task, Kui::Component& row);
    Varnis::Task<> Take(std::vector<OwnTasks::Row> tasks);

    const Date date_;
    Rows<OwnTasks::Row> tasks_;
};

// A list of tasks for the week. They bring points, and enough points bring gifts.
class WeeklyTaskPage : public TaskListPage {
public:
    WeeklyTaskPage() : TaskListPage(Date::Week) {}

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    Varnis::Task<> TakeAll() override;
    bool HasReady() const override;

private:
    using Gift = Varnis::Ref<Kavra::Data::Rows::QuenTaskPointReward>;

    Kui::Ref<Kui::Component> PlaceOf(std::size_t gift) const;
    static std::int64_t NeedOf(const Gift& gift);
    static std::int64_t PointsFor(const Gift& gift);
    static bool IsTaken(const Gift& gift);
    static bool IsReady(const Gift& gift);
    Varnis::Task<> TakeGift(Gift gift);

    std::vector<Gift> gifts_;
};

}  // namespace Quen
