#include "platform/engine/bundles/BundleLoad.h"

#include <thread>

#include "platform/engine/Application.h"

namespace Engine {

BundleLoad::BundleLoad(const FrameLoop& loop, std::unique_ptr<IByteSource> bytes, std::string place,
                       const AssetKinds& kinds)
    : AsyncOperation(loop), place_(std::move(place)) {
    // The thread is detached, so that a stalled source does not hold up the end of the game.
    std::thread([reading = reading_, bytes = std::move(bytes), kinds]() mutable {
        try {
            reading->Contents = BundleContents::Read(*bytes, kinds);
        } catch (...) {
            reading->Error = std::current_exception();
        }
        bytes.reset();
        reading->IsDone = true;
        reading->IsDone.notify_all();
    }).detach();
}

bool BundleLoad::Step(Scenes& scenes, Log& log) {
    if (!reading_->IsDone) return false;
    if (!isAssembled_) {
        Assemble(scenes, log);
    } else if (!IsReady()) {
        // Copies the assets to the graphics device now, so that the first frame that shows them takes no
        // longer than others.
        IPainter* const painter = Application::Current().Painter();
        if (!painter || painter->Prepare(*assembly_->Bundle()->Items()[prepared_].Asset)) ++prepared_;
    }
    return !IsReady();
}

void BundleLoad::Assemble(Scenes& scenes, Log& log) {
    if (reading_->Error) std::rethrow_exception(reading_->Error);
    if (!assembly_) {
        assembly_.emplace(*std::exchange(reading_->Contents, std::nullopt), scenes, log);
    } else {
        isAssembled_ = !assembly_->Step();
    }
}

void BundleLoad::Hurry(Scenes& scenes, Log& log) {
    reading_->IsDone.wait(false);
    while (!isAssembled_) Assemble(scenes, log);
}

void BundleLoad::End() {
    assembly_.reset();
    isOver_ = true;
}

}  // namespace Engine
