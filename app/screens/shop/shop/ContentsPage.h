#pragma once

#include <utility>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonItem.h"

namespace Quen {

// Everything that a gift contains.
class ContentsPage : public IPage {
public:
    using Contents = std::vector<std::pair<std::int32_t, std::int64_t>>;  // items, and the count of each

    void Open(const Contents& contents);

protected:
    void OnAwake() override;

private:
    Rows<Contents::value_type, CommonItem> contents_;
};

}  // namespace Quen
