#include "framework/data/value/UnionValueSerializer.h"
