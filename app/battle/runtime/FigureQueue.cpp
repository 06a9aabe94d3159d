/*
 * Keeps figure requests in a queue and has at most one load under way. Update hands the first due
 * request to the model service, and the answer either goes to the requester or puts the request
 * back at the end.
 */
#include "app/battle/runtime/FigureQueue.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/WatchedCourse.h"
#include "platform/engine/Application.h"

namespace Fight {

namespace {

constexpr double SecondsBetweenTries = 1;

double Now() {
    return Engine::Application::Current().Loop().GameSeconds();
}

}  // namespace

void FigureQueue::AddLoadMod(int userId, std::function<void(ObjectHandle)> callback, int playerRef) {
    const WatchedCourse* const course = WatchedCourse::Current();
    const bool isOwn = course && playerRef == course->localPlayerIndex;
    // The own figure goes to the front but does not interrupt a running load. A time of 0 makes it
    // due at once.
    waitLoadMods_.insert(isOwn ? waitLoadMods_.begin() : waitLoadMods_.end(),
                         {userId, std::move(callback), playerRef, 0});
}

void FigureQueue::Update() {
    if (isLoadingMod_) return;
    const auto next = std::ranges::find_if(
        waitLoadMods_, [now = Now()](const LoadData& waiting) { return waiting.NotBefore <= now; });
    if (next == waitLoadMods_.end()) return;
    LoadData data = std::move(*next);
    waitLoadMods_.erase(next);
    // Set before Load, since an answer that comes at once clears it again.
    isLoadingMod_ = true;
    const int userId = data.UserId, playerRef = data.PlayerRef;
    FightBase::Inst()->Model().Load(
        userId, playerRef,
        [this, course = std::weak_ptr(course_), data = std::move(data)](const ObjectHandle& model) {
            // The queue may be gone by now, so its members are touched only while course_ lives. A
            // late figure has no owner and is destroyed here.
            if (!course.expired())
                OnModLoaded(data, model);
            else if (model)
                model->Destroy();
        });
}

void FigureQueue::OnModLoaded(LoadData data, const ObjectHandle& model) {
    isLoadingMod_ = false;
    if (model) return data.Callback(model);
    // A failure at 12.0 is due again at 13.0; until then Update passes over it to later requests.
    data.NotBefore = Now() + SecondsBetweenTries;
    waitLoadMods_.push_back(std::move(data));
}

void FigureQueue::End() {
    waitLoadMods_.clear();
    course_ = nullptr;
}

}  // namespace Fight
