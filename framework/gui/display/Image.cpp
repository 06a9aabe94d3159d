#include "framework/gui/display/Image.h"

namespace Varnis::GUI::Display {

TypeAllocRecorder& Image::Alloc() {
    static auto& recorder = *new TypeAllocRecorder("Image");
    return recorder;
}

Image::Image() {
    Alloc().RecordConstructor("Image");
}

Image::~Image() {
    Alloc().RecordDestructor("Image");
}

void Image::Disposing() {
    Alloc().RecordDispose("Image");
}

}  // namespace Varnis::GUI::Display
