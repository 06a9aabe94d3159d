#pragma once

#include <functional>
#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/log/Logger.h"
#include "framework/data/functions/AffectBindings.schema.h"
#include "framework/data/functions/FuncDataTemplate.h"
#include "framework/data/functions/Functions.schema.h"

namespace Varnis {

// The templates that one function reaches, by their types. What it was made of, and what ToSave makes of it,
// shares the maps below the types.
class AffectBindingTemplateBuilder {
public:
    using Templates = HashMap<Text, Ref<AffectFieldsUsage>>;

    explicit AffectBindingTemplateBuilder(Text funcID) : FuncID(std::move(funcID)) {}
    // Leaves out names that are no types of templates, with a warning. Two names of one type raise
    // DuplicateKeyException.
    AffectBindingTemplateBuilder(const AffectBindingTemplate& saved, Log::Logger& log);
    Ref<AffectBindingTemplate> ToSave() const;

    // Finds or makes the entry of a template; false, and null, for a type that is none of templates.
    bool TryGetTemplateRootAffectFieldsUsage(const TypeInfo& type, const Text& templateID,
                                             Ref<AffectFieldsUsage>& usage);

    Text FuncID;
    HashMap<const TypeInfo*, Ref<Templates>> TypeTemplateIDAffects;
};

// The same for all functions, by FuncID.
class AffectBindingsBuilder {
public:
    AffectBindingsBuilder() = default;
    AffectBindingsBuilder(const AffectBindings& saved, Log::Logger& log);
    Ref<AffectBindings> ToSave() const;

    // Finds the functions in the template and in all that it holds. `rowOf` gives the row that tells their
    // fields; it may be null.
    using RowOf = std::function<Ref<const FuncDataTemplate>(std::string_view funcID)>;
    void AddTemplate(const Ref<IFuncTemplateData>& item, const RowOf& rowOf);

    HashMap<Text, Ref<AffectBindingTemplateBuilder>> FuncIDAffects;
};

}  // namespace Varnis
