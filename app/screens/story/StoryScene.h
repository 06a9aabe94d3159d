#pragma once

#include "app/core/ClientFollower.h"
#include "framework/core/threading/Stay.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// A scene of the story, in which people speak. A curtain covers the change from the map to the scene. The
// player can read line by line, or skip all lines.
class StoryScene : public Varnis::ListenerOwner {
public:
    using Lines = Varnis::Ref<Varnis::Array<std::int32_t>>;

    StoryScene();

    // Ends after the last line. If Stop ends the scene, code that waits for this never goes on.
    Varnis::Task<> Play(Lines lines);
    // Ends the scene, and removes its lines and its curtain.
    void Stop();
    bool IsPlaying() const noexcept { return isPlaying_; }

private:
    static Varnis::Task<> CloseCurtain();
    Varnis::Task<> OpenCurtain();
    // Shows a line. Returns false when the player skips the rest.
    Varnis::Task<bool> Say(const Kavra::Data::Table::Data::T_StoryOpera& line);
    void OnSkip();

    bool isPlaying_ = false;
    Varnis::TaskCompletionSource<bool> line_;
    Varnis::Stay stay_;
    ClientFollower client_;
};

}  // namespace Quen
