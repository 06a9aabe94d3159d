#pragma once

#include <string>

#include "framework/core/types/FunctionAccess.h"
#include "framework/core/types/TypeRegistry.h"
#include "tests/framework/reflect/Garage.schema.h"

namespace Samples {

// A class written by hand, with hidden fields and functions of every kind. Data must not be able to create
// it.
class Machine : public Varnis::Object {
public:
    const Varnis::TypeInfo& GetType() const override;

    int Serial = 0;
    int Power = 1;
};

class Engine : public Machine {
public:
    Engine() = default;
    Engine(int power, const Varnis::Text& maker) : Maker(maker) { Power = power; }
    const Varnis::TypeInfo& GetType() const override;

    static int Add(int a, int b) { return a + b; }
    static std::string AddTexts(const std::string& a, const std::string& b) { return a + b; }
    static void Fail() { throw Varnis::InvalidOperationException("It is broken."); }

    float Speed() const { return speed_; }
    void SetSpeed(float speed) { speed_ = speed; }
    int Broken() const { throw Varnis::InvalidOperationException("It is broken."); }
    int Cylinders() const { return 6; }
    void Push(int power) { Power += power; }

    int Serial = 0;  // hides Machine::Serial
    Varnis::Text Maker;

private:
    float speed_ = 0;
};

}  // namespace Samples

DESCRIBE_TYPE(Samples::Machine);
DESCRIBE_TYPE(Samples::Engine);

void RegistSamples();
