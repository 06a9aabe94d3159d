#pragma once

#include <string>
#include <string_view>

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Text.h"
#include "framework/core/diag/TypeAllocRecorder.h"

namespace Varnis {

// The smallest class that reports to a recorder: a model to copy, and something to try the reports with. It
// is counted under its name, if it has one.
class AllocTestObject : public Disposable {
public:
    static TypeAllocRecorder& Alloc() {
        static auto& recorder = *new TypeAllocRecorder("AllocTestObject");
        return recorder;
    }

    explicit AllocTestObject(const Text& name = nullptr)
        : name_(name.IsNull() ? "AllocTestObject" : name.View()) {
        Alloc().RecordConstructor(name_);
    }
    ~AllocTestObject() override { Alloc().RecordDestructor(name_); }

protected:
    void Disposing() override { Alloc().RecordDispose(name_); }

private:
    const std::string name_;
};

}  // namespace Varnis
