#pragma once

#include <AL/al.h>
#include <map>
#include <memory>

#include "platform/sound/ISpeakers.h"

namespace Desktop {

// The samples of clips where OpenAL wants them, for as long as the clips exist. A long one is copied a part
// in each frame, which is far ahead of what sounds, so that no frame waits for it.
class ClipBuffers {
public:
    ClipBuffers() = default;
    ~ClipBuffers();
    ClipBuffers(const ClipBuffers&) = delete;
    ClipBuffers& operator=(const ClipBuffers&) = delete;

    // The buffer with the voice's clip; 0 while the place at which the voice is has not been copied yet.
    ALuint BufferFor(const Sound::Voice& voice);

    // Once a frame: goes on copying, and frees what belongs to no clip any more.
    void Update();

private:
    struct Buffer {
        ALuint id;
        std::size_t copied;  // samples
    };

    static void CopyPart(const Sound::Clip& clip, Buffer& buffer);

    std::map<std::weak_ptr<const Sound::Clip>, Buffer, std::owner_less<>> buffers_;
};

}  // namespace Desktop
