#pragma once

#include <vector>

#include "framework/reflect/tree/UmlDocument.h"

namespace Varnis::UmlUtils {

// The top value node of a document and all nodes below it, each before its children.
std::vector<Ref<UmlNode>> ListElements(const UmlDocument& root);
// Appends the same nodes for any node.
void ListElements(const Ref<UmlNode>& data_element, std::vector<Ref<UmlNode>>& array);

// True if the nodes of both lists have the same kinds and names, and their values are held by the same
// fields. Values in collections only match where both lists contain the same node.
bool StructEquals(const std::vector<Ref<UmlNode>>& r0, const std::vector<Ref<UmlNode>>& r1);

// Gives two objects of one class the same shape: a part that one of them lacks is copied from the other. This
// applies to objects that are null, and to shorter lists and arrays, but not to single values, structures and
// entries of maps. True if anything has changed.
bool StructEquationBalancer(const Value& src, const Value& dst);

}  // namespace Varnis::UmlUtils
