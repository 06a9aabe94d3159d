#pragma once

#include "tools/objects/Party.schema.h"

// The object graph that this tool sends around.
Varnis::Ref<Tools::Objects::Party> MakeParty();
