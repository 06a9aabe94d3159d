#pragma once

#include "platform/engine/view/Quality.h"

// How much a device can do, and what to ask of it.
namespace Quen::DevicePerformanceUtil {

enum class DevicePerformanceLevel { Low, Mid, High };
enum class QualityLevel { Low, Mid, High };

void LogDevicePerformance(const Engine::Machine& machine = Engine::Machine::Describe());
// Writes it into the log, too.
DevicePerformanceLevel GetDevicePerformanceLevel(
    const Engine::Machine& machine = Engine::Machine::Describe());

// One of these levels of Engine::Quality, as this device can bear it.
void ModifySettingsBasedOnPerformance(int lowQuality, int midQuality, int highQuality);
// Changes single settings of the present quality. Other values change nothing.
void SetQualitySettings(QualityLevel qualityLevel);

}  // namespace Quen::DevicePerformanceUtil
