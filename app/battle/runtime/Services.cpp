#include "app/battle/runtime/Services.h"

#include <array>

#include "platform/engine/Application.h"

namespace Fight {

void AudioBase::SetSilence(bool silence) {
    silence_ = silence;
    Engine::Application::Current().Sounds().SetPaused(silence);
}

std::string GetSpeechDesc(Simulation::SpeechType type) {
    constexpr std::array kDescriptions = {"",
                                          "全场最佳",
                                          "开局十秒",
                                          "第一个达到指定的进度(竞速赛)",
                                          "落水(死亡)",
                                          "触发陷阱",
                                          "被技能命中",
                                          "一局胜利",
                                          "一局失败",
                                          "淘汰赛存活开始下一轮(淘汰赛)",
                                          "积分过半(积分赛)",
                                          " 时间还剩10s(积分赛)",
                                          "冰壶出现高级球",
                                          "冰壶关卡自己进球",
                                          "冰壶进入决赛",
                                          "第一轮加载地图",
                                          "第二轮加载地图",
                                          "第三轮加载地图"};
    const auto number = static_cast<std::size_t>(type);
    return std::string("语音：") + (number < kDescriptions.size() ? kDescriptions[number] : "");
}

}  // namespace Fight
