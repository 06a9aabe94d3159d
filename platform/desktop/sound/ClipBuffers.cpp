#include "platform/desktop/sound/ClipBuffers.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>
#include <algorithm>

namespace Desktop {

namespace {

// Samples that are copied in one frame, which takes less than half a millisecond.
constexpr std::size_t kPart = 1 << 19;

ALenum FormatOf(const Sound::Clip& clip) {
    return clip.Channels() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16;
}

ALsizei BytesOf(std::size_t samples) {
    return static_cast<ALsizei>(samples * sizeof(std::int16_t));
}

}  // namespace

ClipBuffers::~ClipBuffers() {
    for (const auto& [clip, buffer] : buffers_) alDeleteBuffers(1, &buffer.id);
}

ALuint ClipBuffers::BufferFor(const Sound::Voice& voice) {
    const Sound::Clip& clip = *voice.clip;
    const auto [place, isNew] = buffers_.try_emplace(voice.clip, Buffer{});
    Buffer& buffer = place->second;
    if (isNew) {
        alGenBuffers(1, &buffer.id);
        alBufferData(buffer.id, FormatOf(clip), nullptr, BytesOf(clip.Samples().size()), clip.Rate());
        CopyPart(clip, buffer);
    }
    const double copiedSeconds = static_cast<double>(buffer.copied) / clip.Channels() / clip.Rate();
    return buffer.copied == clip.Samples().size() || voice.seconds + 1 < copiedSeconds ? buffer.id : 0;
}

void ClipBuffers::Update() {
    for (auto next = buffers_.begin(); next != buffers_.end();) {
        const auto place = next++;
        if (const auto clip = place->first.lock()) {
            if (place->second.copied < clip->Samples().size()) CopyPart(*clip, place->second);
        } else {
            alDeleteBuffers(1, &place->second.id);
            buffers_.erase(place);
        }
    }
}

void ClipBuffers::CopyPart(const Sound::Clip& clip, Buffer& buffer) {
    const std::size_t count = std::min(clip.Samples().size() - buffer.copied, kPart);
    alBufferSubDataSOFT(buffer.id, FormatOf(clip), clip.Samples().data() + buffer.copied,
                        BytesOf(buffer.copied), BytesOf(count));
    buffer.copied += count;
}

}  // namespace Desktop
