#pragma once

#include <string>

#include "platform/window/Event.h"

// A line about an event. Empty for events that come in large numbers, such as moves.
std::string Describe(const Window::Event& event);

std::string NameOf(Window::FingerPhase phase);
