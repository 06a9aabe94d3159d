#pragma once

namespace Orbel::Data::Template {

class TemplateManager {
public:
    // Whether an editor runs, which wants to see the text of a terrain at any time.
    inline static bool IsEditor = false;
};

}  // namespace Orbel::Data::Template
