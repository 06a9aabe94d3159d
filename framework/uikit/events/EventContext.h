#pragma once

#include <any>
#include <string_view>

#include "framework/uikit/Basics.h"

namespace Kui {

class Node;

// The events of nodes. Clicks, touches and events with names of your own rise from a node to all of its
// parents; the others are only raised at the node itself.
namespace Events {
inline constexpr std::string_view Click = "Click";
inline constexpr std::string_view TouchBegin = "TouchBegin";
inline constexpr std::string_view TouchMove = "TouchMove";
inline constexpr std::string_view TouchEnd = "TouchEnd";

inline constexpr std::string_view Moved = "Moved";
inline constexpr std::string_view Resized = "Resized";
inline constexpr std::string_view StageEntered = "StageEntered";
inline constexpr std::string_view StageLeft = "StageLeft";
inline constexpr std::string_view Changed = "Changed";  // a page, a text or a value
inline constexpr std::string_view FocusLost = "FocusLost";
inline constexpr std::string_view RowClick = "RowClick";
}  // namespace Events

// A finger, or what presses as one does.
struct Touch {
    static constexpr std::int64_t Mouse = -1;
    static constexpr std::int64_t Key = -2;
    // In units. A finger that taps does not lie completely still.
    static constexpr float Slack = 16;

    std::int64_t Finger = 0;
    Vector2 Place;  // in pixels of the screen, from its top left
};

// One event on its way from node to node. Coroutines take it by value: Ref<EventContext>.
class EventContext {
public:
    EventContext(Ref<Node> origin, std::any value, const Kui::Touch& touch)
        : origin_(std::move(origin)), value_(std::move(value)), touch_(touch) {}

    // The node whose listener is running.
    const Ref<Node>& Sender() const noexcept { return sender_; }
    // The node where the event began.
    const Ref<Node>& Origin() const noexcept { return origin_; }
    const std::any& Value() const noexcept { return value_; }
    const Kui::Touch& Touch() const noexcept { return touch_; }
    // Parents do not hear the event any more. Other listeners of the same node still do.
    void StopRising() noexcept { isStopped_ = true; }

private:
    friend class Node;

    Ref<Node> sender_;
    const Ref<Node> origin_;
    const std::any value_;
    const Kui::Touch touch_;
    bool isStopped_ = false;
};

}  // namespace Kui
