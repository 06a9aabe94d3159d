// Declares the names that the examples in the headers of the 2D runtime use.

#include "framework/engine/canvas/EngineCanvas.h"
#include "framework/gui/display/CountingGraphics.h"
#include "framework/gui/scenegraph/DisplayRoot.h"
#include "framework/gui/text/AttributedStringDecoder.h"
#include "framework/gui/text/RichTextLayer.h"

using namespace Varnis;
using namespace Varnis::GUI;
using Display::Color;

namespace Lists {
using Components::ChildList;
#include "framework/core/components/ChildList.h.example"
}  // namespace Lists

namespace Owners {
using Components::OwnedComponents;
class Node;
class NodeComponent;
#include "framework/core/components/OwnedComponents.h.example"
}  // namespace Owners

void GraphicsExample(Display::Graphics& g) {
#include "framework/gui/display/Graphics.h.example"
}

struct Hearer {
#include "framework/gui/display/CountingGraphics.h.example"
};

void DisplayNodeExample(SceneGraph::DisplayRoot& root) {
    using namespace SceneGraph;
#include "framework/gui/scenegraph/DisplayNode.h.example"
}

void CPJResourceExample(Display::Graphics& g) {
    using Cell::CPJResource;
#include "framework/gui/cell/CPJResource.h.example"
}

void RichTextLayerExample(Display::Graphics& g, RichText::AttributedStringDecoder& decoder) {
    using namespace RichText;
#include "framework/gui/text/RichTextLayer.h.example"
}

void EngineCanvasExample(Engine::Application& application) {
    using Engine3D::Canvas::EngineCanvas;
#include "framework/engine/canvas/EngineCanvas.h.example"
}
