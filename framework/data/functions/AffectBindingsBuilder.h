#pragma once

#include <functional>
#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/log/Logger.h"
#include "framework/data/functions/AffectBindings.schema.h"
#include "framework/data/functions/FuncDataTemplate.h"
#include "framework/data/functions/Functions.schema.h"

namespace Varnis {

// One function, and the templates that it changes, by their type and TemplateID. The maps below the types are
// shared with the bindings that this was made from, and with those that ToSave gives.
class AffectBindingTemplateBuilder {
public:
    using Templates = HashMap<Text, Ref<AffectFieldsUsage>>;

    explicit AffectBindingTemplateBuilder(Text funcID) : FuncID(std::move(funcID)) {}
    // Skips names that are no types of templates, with a warning in the log. Raises DuplicateKeyException for
    // two names of one type.
    AffectBindingTemplateBuilder(const AffectBindingTemplate& saved, Log::Logger& log);
    Ref<AffectBindingTemplate> ToSave() const;

    // Gives the entry of a template, and makes it if there is none. False, and null in `usage`, when `type`
    // is no type of templates.
    bool TryGetTemplateRootAffectFieldsUsage(const TypeInfo& type, const Text& templateID,
                                             Ref<AffectFieldsUsage>& usage);

    Text FuncID;
    HashMap<const TypeInfo*, Ref<Templates>> TypeTemplateIDAffects;
};

// The bindings of all functions, by FuncID.
class AffectBindingsBuilder {
public:
    AffectBindingsBuilder() = default;
    AffectBindingsBuilder(const AffectBindings& saved, Log::Logger& log);
    Ref<AffectBindings> ToSave() const;

    // Adds the functions that the template names, and those that the objects inside it name. `rowOf` gives
    // the row of a function, whose fields are then listed as well; it may answer null.
    using RowOf = std::function<Ref<const FuncDataTemplate>(std::string_view funcID)>;
    void AddTemplate(const Ref<IFuncTemplateData>& item, const RowOf& rowOf);

    HashMap<Text, Ref<AffectBindingTemplateBuilder>> FuncIDAffects;
};

}  // namespace Varnis
