#pragma once

#include <string>

#include "app/core/figures/GraphEffect.h"
#include "app/ui/tips/FloatingPiece.h"

namespace Quen {

// Shows a component or an effect over the whole screen. If it cannot be loaded, it is left out, with an error
// in the log.
class CommonTipContainer : public FloatingPiece {
public:
    void LoadKuiComp(const std::string& package, const std::string& compName);
    Varnis::Task<> LoadEffect(std::string path, std::string name);

private:
    void Fill(const Kui::Ref<Kui::Node>& content);

    GraphEffect effect_;
};

}  // namespace Quen
