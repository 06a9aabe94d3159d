/*
 * Records construction, disposal and destruction of pictures in one recorder, which is never
 * deleted so that pictures destroyed at program exit can still reach it.
 */
#include "framework/gui/display/Image.h"

namespace Varnis::GUI::Display {

TypeAllocRecorder& Image::Alloc() {
    static auto& recorder = *new TypeAllocRecorder("Image");
    return recorder;
}

Image::Image(std::string_view className) : className_(className) {
    Alloc().RecordConstructor(className_);
}

Image::~Image() {
    Alloc().RecordDestructor(className_);
}

void Image::Disposing() {
    Alloc().RecordDispose(className_);
}

}  // namespace Varnis::GUI::Display
