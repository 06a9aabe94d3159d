#include "tools/art/ui/TransitionSource.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace Art {

using namespace Kui;

namespace {

struct Changing {
    std::string_view Name;
    Property What;
};
constexpr Changing Changes[] = {
    {"At", Property::Position},   {"Size", Property::Size},           {"Scale", Property::Scale},
    {"Turn", Property::Rotation}, {"Alpha", Property::Alpha},         {"Tint", Property::Tint},
    {"Grey", Property::Grey},     {"Touchable", Property::Touchable}, {"Picture", Property::Icon}};

// The names stand in the order of Ease.
constexpr std::array<std::string_view, static_cast<std::size_t>(Ease::Count)> Ways = {
    "soft",           "linear",          "cubic_in",           "cubic_out",
    "cubic_in_out",   "circular_in",     "circular_out",       "circular_in_out",
    "exponential_in", "exponential_out", "exponential_in_out", "overshoot"};

}  // namespace

TransitionPlan TransitionSource::Read(const Line& line) const {
    TransitionPlan transition{.Name = line.Name, .Tracks = {}};
    for (const Line& part : line.Parts) {
        if (part.Name != "ByItself") {
            transition.Tracks.push_back(ReadTrack(part));
            continue;
        }
        Words words(part.Value, values_.At(part));
        const std::string_view times = words.Next("how many times");
        int count = -1;
        if (times != "endless") {
            const auto [end, error] = std::from_chars(times.data(), times.data() + times.size(), count);
            if (error != std::errc() || end != times.data() + times.size() || count < 1 || count > 10000)
                Refuse(values_.At(part), "it plays \"endless\" or a number of times");
        }
        transition.TimesByItself = static_cast<std::int16_t>(count);
        if (!words.IsAtEnd()) transition.Delay = words.NextNumber("the delay");
        words.End();
    }
    if (transition.Tracks.empty()) Refuse(values_.At(line), "this transition changes nothing");
    return transition;
}

TrackPlan TransitionSource::ReadTrack(const Line& line) const {
    TrackPlan track;
    const std::size_t end = line.Name.find(' ');
    const std::string_view name = std::string_view(line.Name).substr(0, end);
    std::string_view what = name;
    if (end != std::string::npos) {
        what = std::string_view(line.Name).substr(end + 1);
        const auto child = std::ranges::find(component_.Children, name, &NodePlan::Name);
        if (child == component_.Children.end()) Refuse(values_.At(line), "there is no child " + Quoted(name));
        track.Child = static_cast<std::int16_t>(child - component_.Children.begin());
    }
    const auto* const change = std::ranges::find(Changes, what, &Changing::Name);
    if (change == std::end(Changes)) Refuse(values_.At(line), "transitions do not change " + Quoted(what));
    track.What = change->What;
    for (const Line& key : line.Parts) {
        track.Keys.push_back(ReadKey(key, track.What));
        if (track.Keys.size() > 1 && track.Keys.back().Time < track.Keys[track.Keys.size() - 2].Time)
            Refuse(values_.At(key), "this time comes before the last one");
    }
    if (track.Keys.empty()) Refuse(values_.At(line), "there are no times with values");
    return track;
}

TrackPlan::Key TransitionSource::ReadKey(const Line& line, Property what) const {
    TrackPlan::Key key;
    key.Time = Words(line.Name, values_.At(line)).NextNumber("a time");
    if (key.Time < 0) Refuse(values_.At(line), "times begin at 0");
    Words words(line.Value, values_.At(line));
    key.Value = ReadValue(words, what);
    while (!words.IsAtEnd()) {
        const std::string_view word = words.Next("a way");
        if (word == "as") {
            key.Name = words.Next("a name");
            continue;
        }
        const auto* const way = std::ranges::find(Ways, word);
        if (way == Ways.end()) Refuse(values_.At(line), "nothing moves in the way " + Quoted(word));
        key.Way = static_cast<Ease>(way - Ways.begin());
    }
    return key;
}

PropertyValue TransitionSource::ReadValue(Words& words, Property what) const {
    switch (what) {
        case Property::Position:
        case Property::Size:
        case Property::Scale: {
            const float first = words.NextNumber("a number");
            return {.Numbers = {first, words.NextNumber("a second number")}};
        }
        case Property::Tint:
            return {.Colour = values_.ColourOf(words)};
        case Property::Icon:
            return {.Text = values_.PictureOf(words.Where(), words.Next("a picture"))};
        case Property::Grey:
        case Property::Touchable: {
            const std::string_view word = words.Next("yes or no");
            if (word != "yes" && word != "no") Refuse(words.Where(), "this is yes or no");
            return {.Numbers = {word == "yes" ? 1.0f : 0.0f, 0}};
        }
        default:
            return {.Numbers = {words.NextNumber("a number"), 0}};
    }
}

}  // namespace Art
