#pragma once

#include "benchmarks/framework/io/PlainBytes.h"
#include "framework/core/types/TypeInfo.h"

// The messages of LobbyMessages.h with a codec that was written by hand for them alone: the yardstick for the
// codec of the game.
namespace Samples {

void Write(PlainWriter<false>& output, Varnis::Object& message);
Varnis::Ref<Varnis::Object> Read(PlainReader<false>& input);

}  // namespace Samples
