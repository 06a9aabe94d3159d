#include "platform/engine/assets/Template.h"

#include "platform/engine/scene/GameObject.h"

namespace Engine {

Template::~Template() {
    if (root_) root_->Destroy();
}

}  // namespace Engine
