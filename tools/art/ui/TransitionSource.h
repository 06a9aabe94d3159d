#pragma once

#include "tools/art/ui/LineValues.h"

namespace Art {

// A transition, as the source of its component tells it:
//
//     enter:                         a name
//       ByItself: endless 0.5        plays when it comes on the stage: so many times, after so many seconds
//       card At:                     a child with what changes; without a child it is the component itself
//         0: 0 80                    the value at each time, in seconds
//         0.25: 0 0 overshoot        how it comes there: soft (when nothing is said), linear, cubic, circular
//                                    or exponential, these with "_in", "_out" or "_in_out", or overshoot
//         4: -200 0 linear as end    code can set the value by this name
//
// At, Size, Scale, Turn, Alpha, Tint, Grey, Touchable and Picture can change. Until its first time a child
// has the first value.
class TransitionSource {
public:
    using Line = Varnis::TextNode;

    // `component` needs all its children.
    TransitionSource(const LineValues& values, const Kui::ComponentPlan& component)
        : values_(values), component_(component) {}

    Kui::TransitionPlan Read(const Line& line) const;

private:
    Kui::TrackPlan ReadTrack(const Line& line) const;
    Kui::TrackPlan::Key ReadKey(const Line& line, Kui::Property what) const;
    Kui::PropertyValue ReadValue(Words& words, Kui::Property what) const;

    const LineValues& values_;
    const Kui::ComponentPlan& component_;
};

}  // namespace Art
