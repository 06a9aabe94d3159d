#pragma once

#include <vector>

#include "framework/reflect/tree/UmlDocument.h"

namespace Varnis::UmlUtils {

// The top value node of a document and all below it, each before its children.
std::vector<Ref<UmlNode>> ListElements(const UmlDocument& root);
// Appends the same for any node.
void ListElements(const Ref<UmlNode>& data_element, std::vector<Ref<UmlNode>>& array);

// True when the nodes are of the same kinds and have the same names, and when their values are held by the
// same fields. Positions and keys are the same only where both lists have the same node.
bool StructEquals(const std::vector<Ref<UmlNode>>& r0, const std::vector<Ref<UmlNode>>& r1);

// Makes two objects of one class alike in shape: what one of them lacks becomes a copy of what the other one
// has. Objects that are null, longer lists and longer arrays count; single values, structures and the entries
// of maps do not. True when anything has changed.
bool StructEquationBalancer(const Value& src, const Value& dst);

}  // namespace Varnis::UmlUtils
