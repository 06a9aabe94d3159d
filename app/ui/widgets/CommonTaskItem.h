#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/data/GameDataManager.h"
#include "protocol/messages/task/Tasks.schema.h"

namespace Quen {

// A task with its rewards, and the button that claims them.
class CommonTaskItem : public Kui::Component {
public:
    using Info = Varnis::Ref<Kavra::Data::Info::TaskInfo>;
    using Row = Varnis::Ref<Kavra::Data::Rows::QuenTask>;

    // `onClaimClick` gets the id of the task. A task that the design tables do not know changes nothing.
    void SetData(const Info& taskInfo, std::function<void(std::int32_t)> onClaimClick);

    std::string Content() const { return content_->Text(); }
    void SetContent(std::string text) { content_->SetText(std::move(text)); }
    void SetProgress(std::string text) { progress_->SetText(std::move(text)); }
    const Info& TaskInfo() const noexcept { return taskInfo_; }
    const Row& TaskTemplate() const noexcept { return taskTemplate_; }

protected:
    void Constructed() override;

private:
    void OnClaim();

    Kui::Ref<Kui::Node> title_;
    Kui::Ref<Kui::Node> content_;
    Kui::Ref<Kui::Node> progress_;
    Kui::Ref<Kui::Controller> statusController_;
    Rows<Varnis::Ref<Kavra::Data::Rows::Item>, CommonItem> rewards_;
    Info taskInfo_;
    Row taskTemplate_;
    std::function<void(std::int32_t)> onClaimClick_;
};

}  // namespace Quen
