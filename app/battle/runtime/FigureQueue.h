#pragma once

#include <deque>
#include <functional>
#include <memory>

#include "app/battle/runtime/Services.h"

namespace Fight {

// Loads the figures of a course one after the other, first that of the player himself: who comes back into a
// race has to steer it. A figure that cannot be loaded goes to the end of the queue, and is tried again after
// a second.
//
//     figures.AddLoadMod(userId, [&](const ObjectHandle& figure) { Show(figure); }, playerRef);
class FigureQueue {
public:
    // `callback` gets the figure and owns it.
    void AddLoadMod(int userId, std::function<void(ObjectHandle)> callback, int playerRef);
    // Call it once a frame.
    void Update();
    // Call it when the course ends. No callback runs after that.
    void End();

private:
    struct LoadData {
        int UserId = 0;
        std::function<void(ObjectHandle)> Callback;
        int PlayerRef = 0;
        double NotBefore = 0;  // game time of the next try, in seconds
    };

    void OnModLoaded(LoadData data, const ObjectHandle& model);

    std::deque<LoadData> waitLoadMods_;
    bool isLoadingMod_ = false;
    std::shared_ptr<const void> course_ = std::make_shared<char>();  // null once the course has ended
};

}  // namespace Fight
