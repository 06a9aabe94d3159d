#pragma once

#include <string>

#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonItem.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// A task with its rewards. The list that shows it has to bind the button "claimBtn".
class CommonTaskItem : public Kui::Component {
public:
    using Info = Varnis::Ref<Kavra::Data::Info::TaskInfo>;

    // A task that the design tables do not have changes nothing.
    void SetData(const Info& taskInfo);
    // How much of a task is done, such as "(2/5)".
    static std::string ProgressText(const Kavra::Data::Info::TaskInfo& info,
                                    const Kavra::Data::Rows::QuenTask& row);

protected:
    void Constructed() override;

private:
    Rows<Varnis::Ref<Kavra::Data::Rows::Item>, CommonItem> rewards_;
};

}  // namespace Quen
