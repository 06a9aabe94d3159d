#pragma once

#include "platform/engine/view/Quality.h"

// Rates how much a device can do, and sets the quality of the graphics.
namespace Quen::DevicePerformanceUtil {

enum class DevicePerformanceLevel { Low, Mid, High };
enum class QualityLevel { Low, Mid, High };

void LogDevicePerformance(const Engine::Machine& machine = Engine::Machine::Describe());
// Also writes the values of the machine into the log.
DevicePerformanceLevel GetDevicePerformanceLevel(
    const Engine::Machine& machine = Engine::Machine::Describe());

// Sets Engine::Quality to one of these levels, by what this device can do.
void ModifySettingsBasedOnPerformance(int lowQuality, int midQuality, int highQuality);
// Changes single settings of the present quality. Other values change nothing.
void SetQualitySettings(QualityLevel qualityLevel);

}  // namespace Quen::DevicePerformanceUtil
