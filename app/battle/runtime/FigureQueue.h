#pragma once

#include <deque>
#include <functional>
#include <memory>

#include "app/battle/runtime/Services.h"

namespace Fight {

// Has the figures of a course made one after the other. One that cannot be made is tried again, once a
// second, behind all others.
//
//     figures.AddLoadMod(skinId, [&](const ObjectHandle& figure) { Show(figure); }, playerRef);
class FigureQueue {
public:
    // `callback` gets a figure that belongs to it.
    void AddLoadMod(int skinId, std::function<void(ObjectHandle)> callback, int playerRef);
    // In each frame.
    void Update();
    // With the course. Nobody is called any more.
    void End();

private:
    struct LoadData {
        int SkinId = 0;
        std::function<void(ObjectHandle)> Callback;
        int PlayerRef = 0;
        double NotBefore = 0;  // in game time
    };

    void OnModLoaded(LoadData data, const ObjectHandle& model);

    std::deque<LoadData> waitLoadMods_;
    bool isLoadingMod_ = false;
    std::shared_ptr<const void> course_ = std::make_shared<char>();  // null once it has ended
};

}  // namespace Fight
