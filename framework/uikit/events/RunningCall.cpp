#include "framework/uikit/events/RunningCall.h"

#include <utility>
#include <vector>

#include "framework/uikit/nodes/Node.h"

namespace Kui {

namespace {

int running = 0;

std::vector<Ref<Node>>& Kept() {
    static auto& kept = *new std::vector<Ref<Node>>();
    return kept;
}

}  // namespace

RunningCall::RunningCall() noexcept {
    ++running;
}

RunningCall::~RunningCall() {
    if (--running > 0) return;
    // Releasing a node may release others, which call this class again.
    while (!Kept().empty()) {
        const Ref<Node> last = std::move(Kept().back());
        Kept().pop_back();
    }
}

void RunningCall::Keep(Ref<Node> node) {
    if (running > 0) Kept().push_back(std::move(node));
}

}  // namespace Kui
