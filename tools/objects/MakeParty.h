#pragma once

#include "tools/objects/Party.schema.h"

// The objects that this tool writes and reads.
Varnis::Ref<Tools::Objects::Party> MakeParty();
