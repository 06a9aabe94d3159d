#pragma once

#include <AL/al.h>
#include <map>
#include <memory>

#include "platform/sound/ISpeakers.h"

namespace Desktop {

// The samples of clips in buffers of OpenAL, for as long as the clips exist. A long clip is copied in parts,
// one in each frame, so that no frame waits for it. Copying is much faster than playing.
class ClipBuffers {
public:
    ClipBuffers() = default;
    ~ClipBuffers();
    ClipBuffers(const ClipBuffers&) = delete;
    ClipBuffers& operator=(const ClipBuffers&) = delete;

    // The buffer with the voice's clip. 0 while the samples around the voice's position have not been copied
    // yet.
    ALuint BufferFor(const Sound::Voice& voice);

    // Call it once a frame: it goes on copying, and frees the buffers of clips that no longer exist.
    void Update();

private:
    struct Buffer {
        ALuint id;
        std::size_t copied;  // samples of all channels
    };

    static void CopyPart(const Sound::Clip& clip, Buffer& buffer);

    std::map<std::weak_ptr<const Sound::Clip>, Buffer, std::owner_less<>> buffers_;
};

}  // namespace Desktop
