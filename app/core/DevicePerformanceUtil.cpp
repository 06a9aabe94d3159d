#include "app/core/DevicePerformanceUtil.h"

#include <array>

#include "app/core/Log.h"
#include "platform/engine/Application.h"

namespace Quen::DevicePerformanceUtil {

using Engine::Quality;

namespace {

// A vendor whose graphics share memory and heat with the processor.
constexpr std::uint32_t kWeakVendor = 0x8086;

}  // namespace

void LogDevicePerformance(const Engine::Machine& machine) {
    Log().ErrorFormat(
        "DevicePerformance:    graphicsDeviceVendorID={0}    processorCount={1}    graphicsMemorySize={2}"
        "    systemMemorySize={3}",
        machine.GraphicsVendor, machine.Processors, machine.GraphicsMegabytes, machine.Megabytes);
}

DevicePerformanceLevel GetDevicePerformanceLevel(const Engine::Machine& machine) {
    using enum DevicePerformanceLevel;
    LogDevicePerformance(machine);
    if (machine.GraphicsVendor == kWeakVendor || machine.Processors <= 4) return Low;
    if (machine.GraphicsMegabytes >= 6000)
        return machine.Megabytes >= 8000 ? High : machine.Megabytes >= 4000 ? Mid : Low;
    return machine.GraphicsMegabytes < 2000 || machine.Megabytes < 4000 ? Low : Mid;
}

void ModifySettingsBasedOnPerformance(int lowQuality, int midQuality, int highQuality) {
    const std::array levels = {lowQuality, midQuality, highQuality};
    Engine::Application::Current().Quality() =
        Quality::Of(levels[static_cast<std::size_t>(GetDevicePerformanceLevel())]);
}

void SetQualitySettings(QualityLevel qualityLevel) {
    Quality& quality = Engine::Application::Current().Quality();
    const bool isLow = qualityLevel == QualityLevel::Low;
    switch (qualityLevel) {
        case QualityLevel::High:
            quality.Samples = 8;
            quality.Shadows = Quality::Shadow::Soft;
            break;
        case QualityLevel::Mid:
            quality.Samples = 2;
            quality.Shadows = Quality::Shadow::Hard;
            break;
        case QualityLevel::Low:
            quality.Samples = 0;
            quality.Shadows = Quality::Shadow::None;
            quality.TextureReduction = 1;
            break;
        default:
            return;
    }
    quality.PixelLights = isLow ? 2 : 4;
    quality.SoftParticles = qualityLevel == QualityLevel::High;
    quality.Reflections = !isLow;
    quality.BillboardsFaceCamera = !isLow;
    quality.WaitsForDisplay = isLow ? 0 : 2;
}

}  // namespace Quen::DevicePerformanceUtil
