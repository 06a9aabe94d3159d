#pragma once

#include "base/events/Event.h"
#include "framework/gui/cell/game/CSpriteMeta.h"

namespace Varnis::GUI::Cell::Game {

// Plays a sprite. Call Update once a frame, and draw CurrentFrame of CurrentAnimate.
//
// A step forward only happens when the current frame has been shown for longer than its time. Other changes
// happen at once.
class CSpriteController : public Disposable {
public:
    // A sprite without animations raises ArgumentException.
    explicit CSpriteController(Ref<CSpriteMeta> src);

    const Ref<CSpriteMeta>& Meta() const noexcept { return meta_; }
    int CurrentAnimate() const noexcept { return animate_; }
    int CurrentFrame() const noexcept { return frame_; }
    void SetCurrentFrame(int frame);
    bool IsEndFrame() const { return frame_ + 1 >= FrameCount(); }

    // Numbers beyond either end wrap around. An unknown name changes nothing.
    void SetCurrentAnimate(int anim) { SetCurrentFrame(anim, frame_); }
    void SetCurrentAnimate(std::string_view anim);
    void SetCurrentFrame(int anim, int index);

    // Go to the next frame, or to the one before. At the end, NextFrame and PrewFrame stay there and return
    // true, while the Cyc functions continue at `restart`, or else at the other end.
    bool NextFrame();
    void NextCycFrame() { NextCycFrame(0); }
    void NextCycFrame(int restart);
    bool PrewFrame();
    void PrewCycFrame() { PrewCycFrame(FrameCount() - 1); }
    void PrewCycFrame(int restart);

    // ---- Automatic play

    using CSpriteEventHandler = std::function<void(CSpriteController& sender)>;

    // Update only plays on while this is true.
    bool IsAutoPlay = true;
    // Raised once, when the play that PlayAnimate has started ends.
    Event<CSpriteController&> Finish;

    // Ends after `times` updates that have shown the last frame, counting those of all earlier plays as well;
    // never if `times` is negative. `callBack` replaces all listeners of Finish. An unknown name changes
    // nothing.
    void PlayAnimate(int anim, int times, const CSpriteEventHandler& callBack);
    void PlayAnimate(std::string_view anim, int times, const CSpriteEventHandler& callBack);
    void StopAnimate(bool needCallBack);
    // False if nothing is played.
    bool Update(int deltaMS);

protected:
    void Disposing() override;

private:
    int FrameCount() const { return meta_->getFrameCount(animate_); }

    Ref<CSpriteMeta> meta_;
    int animate_ = 0;
    int frame_ = 0;
    int passedMS_ = 0;
    int playTimes_ = -1;
    int played_ = 0;
};

}  // namespace Varnis::GUI::Cell::Game
