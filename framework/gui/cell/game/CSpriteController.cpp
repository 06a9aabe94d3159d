#include "framework/gui/cell/game/CSpriteController.h"

#include "base/geometry/CMath.h"

namespace Varnis::GUI::Cell::Game {

CSpriteController::CSpriteController(Ref<CSpriteMeta> src) : meta_(std::move(src)) {
    if (meta_->getAnimateCount() == 0) throw ArgumentException("A sprite without animations.");
}

void CSpriteController::SetCurrentFrame(int frame) {
    const int frameMS = meta_->FrameMS();
    if (frameMS > 0 && passedMS_ <= frameMS && frame > frame_) return;
    frame_ = frame;
    passedMS_ = 0;
}

void CSpriteController::SetCurrentAnimate(std::string_view anim) {
    const int index = meta_->getAnimateIndex(anim);
    if (index >= 0) SetCurrentAnimate(index);
}

void CSpriteController::SetCurrentFrame(int anim, int index) {
    animate_ = CMath::CycNum(anim, meta_->getAnimateCount());
    frame_ = CMath::CycNum(index, FrameCount());
}

bool CSpriteController::NextFrame() {
    SetCurrentFrame(frame_ + 1);
    if (frame_ < FrameCount()) return false;
    frame_ = FrameCount() - 1;
    return true;
}

void CSpriteController::NextCycFrame(int restart) {
    SetCurrentFrame(frame_ + 1);
    const int count = FrameCount();
    if (count > 0 && frame_ >= count) frame_ = restart % count;
}

bool CSpriteController::PrewFrame() {
    SetCurrentFrame(frame_ - 1);
    if (frame_ >= 0) return false;
    frame_ = 0;
    return true;
}

void CSpriteController::PrewCycFrame(int restart) {
    SetCurrentFrame(frame_ - 1);
    const int count = FrameCount();
    if (frame_ < 0) frame_ = count > 0 ? restart % count : restart;
}

void CSpriteController::PlayAnimate(int anim, int times, const CSpriteEventHandler& callBack) {
    playTimes_ = times;
    Finish.Clear();
    if (callBack) Finish.Add(callBack);
    SetCurrentFrame(anim, 0);
    IsAutoPlay = true;
}

void CSpriteController::PlayAnimate(std::string_view anim, int times, const CSpriteEventHandler& callBack) {
    const int index = meta_->getAnimateIndex(anim);
    if (index >= 0) PlayAnimate(index, times, callBack);
}

void CSpriteController::StopAnimate(bool needCallBack) {
    IsAutoPlay = false;
    if (needCallBack) Finish(*this);
    Finish.Clear();
}

bool CSpriteController::Update(int deltaMS) {
    if (!IsAutoPlay) return false;
    if (meta_->Data()->FPS > 0) passedMS_ += deltaMS;
    NextCycFrame();
    if (playTimes_ >= 0 && IsEndFrame() && ++played_ >= playTimes_) {
        IsAutoPlay = false;
        // A listener may start another play, so Finish is emptied first.
        const auto finish = std::exchange(Finish, {});
        finish(*this);
    }
    return true;
}

void CSpriteController::Disposing() {
    IsAutoPlay = false;
    Finish.Clear();
}

}  // namespace Varnis::GUI::Cell::Game
