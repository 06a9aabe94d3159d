#pragma once

#include "benchmarks/framework/io/PlainBytes.h"
#include "framework/core/types/TypeInfo.h"

// The messages of LobbyMessages.h as somebody writes their codec by hand who needs no others: the yardstick.
namespace Samples {

void Write(PlainWriter<false>& output, Varnis::Object& message);
Varnis::Ref<Varnis::Object> Read(PlainReader<false>& input);

}  // namespace Samples
