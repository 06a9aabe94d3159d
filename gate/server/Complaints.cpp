#include "gate/server/Complaints.h"

namespace Gate::Server {

void Complaints::Add(const std::string& what, const std::exception* error) {
    constexpr std::int64_t kLines = 10;
    const std::int64_t count = ++counts_[what];
    std::int64_t most = kLines;
    while (most < count) most *= 10;
    if (count > kLines && count != most) return;
    const std::string text = count > kLines ? what + ", " + std::to_string(count) + " times by now" : what;
    if (error == nullptr) return log_->Warn(text);
    if (count == 1) return log_->Error(text, *error);
    log_->Error(text + " : " + error->what());
}

}  // namespace Gate::Server
