// What the examples in the headers of the app find around them.

#include "app/core/Singleton.h"
#include "app/core/Upstairs.h"

using namespace Quen;

#include "app/core/Singleton.h.example"

void UpstairsExample() {
#include "app/core/Upstairs.h.example"
}
