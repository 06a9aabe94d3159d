#pragma once

#include <string>

#include "platform/window/Event.h"

// A line about an event; empty for those that come in swarms, such as moves.
std::string Describe(const Window::Event& event);

std::string NameOf(Window::FingerPhase phase);
