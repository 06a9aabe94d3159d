#pragma once

#include "base/events/Event.h"
#include "framework/gui/cell/game/CSpriteMeta.h"

namespace Varnis::GUI::Cell::Game {

// Plays a sprite. Whoever shows it calls Update once a frame and draws CurrentFrame of CurrentAnimate.
//
// Steps forward wait until the present frame has been shown for longer than its time; others happen at once.
class CSpriteController : public Disposable {
public:
    // A sprite without animations raises ArgumentException.
    explicit CSpriteController(Ref<CSpriteMeta> src);

    const Ref<CSpriteMeta>& Meta() const noexcept { return meta_; }
    int CurrentAnimate() const noexcept { return animate_; }
    int CurrentFrame() const noexcept { return frame_; }
    void SetCurrentFrame(int frame);
    bool IsEndFrame() const { return frame_ + 1 >= FrameCount(); }

    // Numbers go round, also below 0. An unknown name changes nothing.
    void SetCurrentAnimate(int anim) { SetCurrentFrame(anim, frame_); }
    void SetCurrentAnimate(std::string_view anim);
    void SetCurrentFrame(int anim, int index);

    // To the next frame, or the one before. At the end they stay there and answer true, or begin again, with
    // `restart` or at the other end.
    bool NextFrame();
    void NextCycFrame() { NextCycFrame(0); }
    void NextCycFrame(int restart);
    bool PrewFrame();
    void PrewCycFrame() { PrewCycFrame(FrameCount() - 1); }
    void PrewCycFrame(int restart);

    // ---- By itself

    using CSpriteEventHandler = std::function<void(CSpriteController& sender)>;

    // As long as it is true, Update goes on.
    bool IsAutoPlay = true;
    // Heard once, when what PlayAnimate began has ended.
    Event<CSpriteController&> Finish;

    // Ends when the last frame has been reached so many times, all earlier plays included; below 0 never.
    // `callBack` takes the place of all who listen to Finish. An unknown name changes nothing.
    void PlayAnimate(int anim, int times, const CSpriteEventHandler& callBack);
    void PlayAnimate(std::string_view anim, int times, const CSpriteEventHandler& callBack);
    void StopAnimate(bool needCallBack);
    // False while it does not play.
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
