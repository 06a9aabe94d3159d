#pragma once

namespace Quen {

// Registers all types that the game knows by their names. Files and messages name the classes of what they
// hold, and an unknown one is read as null, so this comes before either is read.
void RegisterTypes();

}  // namespace Quen
