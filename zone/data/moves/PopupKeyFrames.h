#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "zone/data/Basics.h"

namespace Orbel::Data::Helper {

// Key frames (see IKeyFrame) that wait for their time, in milliseconds.
template <class K>
class PopupKeyFrames {
public:
    int Count() const { return static_cast<int>(frames_.size()); }

    // `frames` is a range of Ref<K> without nulls.
    template <class Frames>
    void AddRange(const Frames& frames) {
        for (const Ref<K>& frame : frames)
            frames_.insert(std::ranges::lower_bound(frames_, TimeOf(frame), std::ranges::greater(), &TimeOf),
                           frame);
    }
    void Clear() { frames_.clear(); }

    // Calls callback(frame) for each frame whose time has come, the earliest first, and removes it. Returns
    // the number of these frames. The callback may change this queue.
    template <class Callback>
    int DoKeyFrames(std::int32_t passTimeMS, Callback&& callback) {
        int count = 0;
        for (; !frames_.empty() && TimeOf(frames_.back()) <= passTimeMS; ++count) {
            const Ref<K> frame = std::move(frames_.back());
            frames_.pop_back();
            callback(frame);
        }
        return count;
    }
    int PopKeyFrames(std::int32_t passTimeMS, std::vector<Ref<K>>& ret) {
        return DoKeyFrames(passTimeMS, [&](const Ref<K>& frame) { ret.push_back(frame); });
    }

private:
    static std::int32_t TimeOf(const Ref<K>& frame) { return frame->GetFrameMS(); }

    // Sorted by time with the earliest frame at the end, where removing it does not move the others.
    std::vector<Ref<K>> frames_;
};

}  // namespace Orbel::Data::Helper
