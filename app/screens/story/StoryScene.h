#pragma once

#include "app/core/ClientFollower.h"
#include "app/ui/Stay.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// People who tell a part of the story, behind a curtain that opens when they are there. The player reads line
// after line, or skips them.
class StoryScene : public Varnis::ListenerOwner {
public:
    using Lines = Varnis::Ref<Varnis::Array<std::int32_t>>;

    StoryScene();

    // Ends with the last line. Without an end when it is stopped.
    Varnis::Task<> Play(Lines lines);
    // With all that it has over the windows.
    void Stop();
    bool IsPlaying() const noexcept { return isPlaying_; }

private:
    static Varnis::Task<> CloseCurtain();
    Varnis::Task<> OpenCurtain();
    // False when he has heard enough.
    Varnis::Task<bool> Say(const Kavra::Data::Table::Data::T_StoryOpera& line);
    void OnSkip();

    bool isPlaying_ = false;
    Varnis::TaskCompletionSource<bool> line_;
    Stay stay_;
    ClientFollower client_;
};

}  // namespace Quen
